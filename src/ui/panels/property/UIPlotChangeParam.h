// Squares that rise, fall or change hands, and how the panel shows it.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/Routine.h"
#include "foundation/panels/PanelParam.h"
#include "ui/panels/main_screen/UIPlotChangeType.h"

namespace Zantor {

struct PlotData;

// How the levels change, and what else does.
struct PlotChangeOptions {
    UIPlotChangeType changeType = UIPlotChangeType::Up;
    bool playLevelLedEffect = true;  // the board shows the new level with a light of its own
    bool refreshLevelLedWhenEffectDisabled = true;
    engine::RoutineHandle levelLights;          // while they run, they show the new level
    bool applyBuyOrUpgradeRoleProgress = true;  // the owner's role skill may react
};

struct UIPlotChangeParam : ClosingParam, PlotChangeOptions {
    std::string tips;
    std::vector<std::shared_ptr<PlotData>> plots;  // in the order of showing
    std::optional<bool> isPositiveEvent;           // none: as the type says
    Action onShow;                                 // when the panel has been set up
    std::function<bool()> canAutoClose;            // stays open while this is false
    float extraDisplaySeconds = 0;
    bool manualPlotReveal = false;  // the opener adds the cards one by one
    bool showOwnerAvatar = false;
    bool sequentialUpgradeReveal = false;  // one card after the other, each with its lights
    bool fastSequentialReveal = false;
    bool upgradeOneLevelAtATime = false;
    bool upgradeLevelsTogether = false;
    bool batchLightLevelTwo = false;
    bool batchLevelLightChanges = false;
    bool playStreetCompletionLedEffect = false;
    bool playStreetUpgradeLedEffect = false;
    std::vector<engine::RoutineHandle> streetCompletionLedCoroutines;  // light shows to wait for
    bool hasLevelChangeOverride = false;
    int levelChangeOverride = 0;
};

}  // namespace Zantor
