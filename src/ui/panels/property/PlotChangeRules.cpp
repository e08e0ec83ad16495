#include "ui/panels/property/PlotChangeRules.h"

#include <algorithm>

#include "foundation/CoroutineCaller.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

void PlotChangeRules::PrepareParam(UIPlotChangeParam& param) {
    const bool batch =
        IsLevelChangeType(param.changeType) && (param.batchLightLevelTwo || param.batchLevelLightChanges);
    if (param.sequentialUpgradeReveal || param.playStreetUpgradeLedEffect || batch)
        param.playLevelLedEffect = param.refreshLevelLedWhenEffectDisabled = false;
    if (param.playStreetCompletionLedEffect) {
        param.showOwnerAvatar = true;
        param.applyBuyOrUpgradeRoleProgress = false;
    }
}

bool PlotChangeRules::IsLevelChangeType(UIPlotChangeType type) {
    return type == UIPlotChangeType::Up || type == UIPlotChangeType::Down ||
           type == UIPlotChangeType::DownToZero;
}

int PlotChangeRules::GetChangeLevel(const std::shared_ptr<PlotData>& plot, UIPlotChangeType type) {
    switch (type) {
        case UIPlotChangeType::Up:
            return 1;
        case UIPlotChangeType::Down:
            return -1;
        case UIPlotChangeType::DownToZero:
            return plot ? -plot->level : 0;
        default:
            return 0;
    }
}

int PlotChangeRules::GetChangeLevel(const std::shared_ptr<PlotData>& plot, const UIPlotChangeParam& param) {
    return param.hasLevelChangeOverride ? param.levelChangeOverride : GetChangeLevel(plot, param.changeType);
}

bool PlotChangeRules::ChangeLevel(const std::shared_ptr<PlotData>& plot, int changeLevel,
                                  const PlotChangeOptions& options) {
    const int level = plot->level;
    const bool owned = plot->owner >= 1;
    if ((!owned && options.changeType != UIPlotChangeType::DownToZero) || changeLevel == 0 ||
        (changeLevel > 0 ? level >= PlotData::MaxLevel : level <= 0))
        return false;

    auto light = [](engine::Routine sequence) { CoroutineCaller::Instance()->Call(std::move(sequence)); };
    if (options.playLevelLedEffect && owned && changeLevel < 0)
        light(LedSequenceRunner::PropertyDowngrade(plot->id, plot->owner, level));
    plot->level = std::clamp(level + changeLevel, 0, PlotData::MaxLevel);
    if (owned && changeLevel > 0)
        GameControlMgr::Instance()->PlotMgr().ApplyBuyOrUpgradeRoleProgress(
            plot, options.applyBuyOrUpgradeRoleProgress);
    if (!owned || (!options.playLevelLedEffect && options.refreshLevelLedWhenEffectDisabled &&
                   !options.levelLights.IsRunning()))
        LedSequenceRunner::RefreshPlotAndPropertyStates({plot});
    else if (options.playLevelLedEffect && changeLevel > 0)
        light(LedSequenceRunner::PropertyBuyOrUpgrade(plot->id, plot->owner, plot->level, false));
    return true;
}

void PlotChangeRules::RefreshItems(const UIPlotChangeParam& param,
                                   const std::vector<std::shared_ptr<PlotData>>& plots) {
    for (auto& plot : plots)
        if (plot) ChangeLevel(plot, GetChangeLevel(plot, param), param);
    if (!param.playLevelLedEffect && !param.levelLights.IsRunning())
        LedSequenceRunner::RefreshPlotAndPropertyStates(plots);
}

}  // namespace Zantor
