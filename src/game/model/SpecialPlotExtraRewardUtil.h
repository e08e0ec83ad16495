// Each of the four special squares gives something extra when it is bought or raised. The extra is given at
// once, except for a level, which the panel that shows it applies.
#pragma once
#include <array>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "game/model/PanelRecords.h"

namespace Zantor {

struct SpecialPlotExtraPlotChange {
    std::string tips;
    std::vector<std::shared_ptr<PlotData>> plots;
};

// What is still to be shown.
struct SpecialPlotExtraRewardResult {
    int sourcePlotId = -1;
    std::shared_ptr<PlayerData> chargePlayer;  // whose charge rose
    int chargeBefore = 0, chargeAfter = 0, chargeLimit = 0;
    std::vector<SpecialPlotExtraPlotChange> plotChanges;
    std::vector<RewardData> rewards;
};

class SpecialPlotExtraRewardUtil {
public:
    using Result = std::shared_ptr<SpecialPlotExtraRewardResult>;

    static constexpr std::array<int, 4> SpecialPlotIds{7, 16, 25, 34};
    static constexpr int DreamFactoryExtraCash = 300;
    static constexpr float ExtraRoleChargePercent = 0.2f;

    static bool IsSpecialPlotId(int plotId) { return GetSpecialPlotIndex(plotId) >= 0; }
    static int GetSpecialPlotIndex(int plotId);  // in SpecialPlotIds; -1 for another square
    static std::string GetExtraDesc(int plotId);

    static Result ApplyExtraEffect(const std::shared_ptr<PlayerData>& actionPlayer, int actionPlotId,
                                   const std::string& logTag);
    // One panel after the other, then the callback. None, or what was shown before, only runs the callback.
    static void ShowResultPanels(const Result& result, Action onClose);
};

}  // namespace Zantor
