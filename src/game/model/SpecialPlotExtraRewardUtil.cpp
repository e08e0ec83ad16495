/*
 * Gives the extra that belongs to a special square and then shows it. ApplyExtraEffect looks up
 * the square's place in SpecialPlotIds and runs the entry of Extras at that place, which fills a
 * shared result. ShowResultPanels takes that result apart, one step a call: first the charge
 * animation, then the changed squares one by one, then the rewards together. Each step passes a
 * call of the same method as its close action, and onClose runs when nothing is left.
 */
#include "game/model/SpecialPlotExtraRewardUtil.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Cards.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlotMgr.h"
#include "game/model/RoleChargeUtil.h"
#include "ui/panels/main_screen/UIMainUI.h"
#include "ui/panels/property/UIPlotChangeParam.h"

namespace Zantor {
namespace {

using Result = SpecialPlotExtraRewardResult;
using Player = std::shared_ptr<PlayerData>;

void QueueLevel(Result& result, const Player& player, const std::string& logTag) {
    constexpr const char* reason = "special_plot_extra_current";
    const int plotId = result.sourcePlotId;
    const auto plot = GameControlMgr::Instance()->PlotMgr().GetPlotData(plotId);
    // The square must still belong to the player and have a level to go; otherwise the result
    // stays empty and no panel comes up for it.
    if (!plot || !player || plot->owner != player->roleId || plot->level >= PlotData::MaxLevel) {
        engine::LogInfo("[{0}] Extra upgrade skipped. reason={1}, plotId={2}, roleId={3}", logTag, reason,
                        plotId, player ? std::to_string(player->roleId) : "");
        return;
    }
    // The level is not raised here. The square is put down for the change panel with its
    // description, and the log shows the level before any change.
    result.plotChanges.push_back({SpecialPlotExtraRewardUtil::GetExtraDesc(plotId), {plot}});
    engine::LogInfo("[{0}] Extra upgrade queued. reason={1}, plotId={2}, level={3}", logTag, reason, plotId,
                    plot->level);
}

void GiveCard(Result& result, const Player& player, const std::string& logTag) {
    const CardItem* card =
        player ? GameUtil::RandomGetOneCardForPlayer(GetCardType::PlotReward, player) : nullptr;
    if (!card) {
        engine::LogWarning("[{0}] Extra card failed: no available card in plot reward pool.", logTag);
        return;
    }
    // A card is listed even when cardFull is set, so the player gets to see what he drew.
    result.rewards.push_back(RewardData::GiveCard(player, card->id));
    engine::LogInfo(result.rewards.back().cardFull
                        ? "[{0}] Extra card shown as full. roleId={1}, cardId={2}, cardName={3}"
                        : "[{0}] Extra card. roleId={1}, cardId={2}, cardName={3}",
                    logTag, player->roleId, card->id, card->name);
}

void GiveCash(Result& result, const Player& player, const std::string& logTag) {
    if (!player) return;
    constexpr int cash = SpecialPlotExtraRewardUtil::DreamFactoryExtraCash;
    result.rewards.push_back(RewardData::GiveCash(player, cash));
    engine::LogInfo("[{0}] Extra cash +{1}. roleId={2}", logTag, cash, player->roleId);
}

void GiveCharge(Result& result, const Player& player, const std::string& logTag) {
    if (!player || !player->RoleConfig()) return;
    constexpr float percent = SpecialPlotExtraRewardUtil::ExtraRoleChargePercent;
    result.chargePlayer = player;
    // These figures are for the animation and must be read before AddChargePercent, which may
    // convert the charge at once and so lower the progress and change the limit. At 0.2, a
    // progress of 9 with a limit of 10 is shown going to 11, though 1 may be all that is left by
    // then.
    result.chargeBefore = player->roleChargeProgress;
    result.chargeLimit = RoleChargeUtil::GetChargeLimit(player);
    // The same rounding up as in AddChargePercent; the two must stay alike, or the animation ends
    // on a wrong value.
    result.chargeAfter =
        engine::ClampToInt(std::int64_t{result.chargeBefore} +
                           static_cast<int>(std::ceil(static_cast<float>(result.chargeLimit) * percent)));
    RoleChargeUtil::AddChargePercent(player, percent);
    engine::LogInfo("[{0}] Extra charge +{1:P0}. roleId={2}", logTag, percent, player->roleId);
}

// By the place in SpecialPlotIds.
constexpr struct {
    const char* descKey;
    // Fills the result with what is to be shown; an entry may also leave it empty.
    void (*give)(Result& result, const Player& player, const std::string& logTag);
} Extras[] = {
    {"SpecialPlotExtraRewardUtil.extra01", QueueLevel},
    {"SpecialPlotExtraRewardUtil.extra02", GiveCard},
    {"SpecialPlotExtraRewardUtil.extra03", GiveCash},
    {"SpecialPlotExtraRewardUtil.extra04", GiveCharge},
};

}  // namespace

int SpecialPlotExtraRewardUtil::GetSpecialPlotIndex(int plotId) {
    const auto found = std::find(SpecialPlotIds.begin(), SpecialPlotIds.end(), plotId);
    // The place found here is also the index into Extras, so both lists must keep the same order
    // and length. For an ordinary square it is -1, which callers test before indexing.
    return found == SpecialPlotIds.end() ? -1 : static_cast<int>(found - SpecialPlotIds.begin());
}

std::string SpecialPlotExtraRewardUtil::GetExtraDesc(int plotId) {
    const int index = GetSpecialPlotIndex(plotId);
    // The cash amount is handed to whichever text is chosen, not just to the one about cash.
    return index < 0 ? "" : Localization::GetText(Extras[index].descKey, DreamFactoryExtraCash);
}

SpecialPlotExtraRewardUtil::Result SpecialPlotExtraRewardUtil::ApplyExtraEffect(
    const std::shared_ptr<PlayerData>& actionPlayer, int actionPlotId, const std::string& logTag) {
    // Never null: an ordinary square gives a result with nothing in it, and ShowResultPanels then
    // goes straight to onClose.
    auto result = std::make_shared<SpecialPlotExtraRewardResult>();
    result->sourcePlotId = actionPlotId;
    const int index = GetSpecialPlotIndex(actionPlotId);
    if (index >= 0) Extras[index].give(*result, actionPlayer, logTag);
    return result;
}

void SpecialPlotExtraRewardUtil::ShowResultPanels(const Result& result, Action onClose) {
    // Holds the result by value, which keeps it alive from panel to panel.
    auto next = [result, onClose] { ShowResultPanels(result, onClose); };
    if (!result) {
        if (onClose) onClose();
        return;
    }
    // Taken out before anything is shown, so the next call does not play it again. If the main
    // screen is not up, the animation is dropped and the panels follow in this same call.
    if (const auto player = std::exchange(result->chargePlayer, nullptr)) {
        auto& panels = *GameUIMgr::Instance();
        auto* screen = panels.GetPanel<UIMainUI>();
        if (screen && panels.IsActive("UIMainUI")) {
            screen->PlaySkillChargeRewardAnim(player, result->chargeBefore, result->chargeAfter,
                                              result->chargeLimit, next);
            return;
        }
    }
    const PlotItem* source = ConfigMgr::Instance()->GetPlotItem(result->sourcePlotId);
    const std::string title =
        source ? Localization::GetText("SpecialPlotExtraRewardUtil.text01", source->LocalizedName()) : "";
    if (!result->plotChanges.empty()) {
        // Copied, because the erase below destroys the entry. It is removed before the panel
        // opens, or closing the panel would bring the same one up again.
        const auto change = result->plotChanges.front();
        result->plotChanges.erase(result->plotChanges.begin());
        auto param = std::make_shared<UIPlotChangeParam>();
        param->tips = source ? title : change.tips;
        param->plots = change.plots;
        param->onClose = next;
        UIPanelMgr::ShowPlotsChangePanel(param);
    } else if (!result->rewards.empty()) {
        // Emptied in the same step, so the call after this panel finds nothing and ends with
        // onClose.
        UIPanelMgr::ShowRewardPanle(std::exchange(result->rewards, {}), next, -1, title);
    } else if (onClose) {
        onClose();
    }
}

}  // namespace Zantor
