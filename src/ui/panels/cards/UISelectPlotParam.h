// The current player chooses one of several squares. Indexes are those of `plots`, which the panel may
// reorder.
#pragma once
#include <map>
#include <vector>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct CardItem;
struct PlotData;

struct UISelectPlotParam : ClosingParam {
    const CardItem* cardItem = nullptr;  // its tip is the title
    std::vector<std::shared_ptr<PlotData>> plots;
    std::vector<int> passiveWaPlotIds;  // squares that the frog's skill reaches
    std::map<int, int> passiveWaOffsets;
    int currentPlotId = -1;  // the squares are ordered from here; below 0: as they are
    bool sortClockwise = true;
    bool isMovementDestination = false;
    std::function<void(int index)> conformSelected;
    std::function<void(int index)> switchSelected;
    Action onShow;
    std::function<bool()> canConfirm;
    bool isQianFangUp = false;    // only squares that can rise
    bool isQianFangDown = false;  // only squares that can fall

    void Complete() override;

    // The number of steps from one square to another in a direction of the board.
    static int NormalizePlotId(int plotId);
    static int GetDirectionDistance(int current, int target, bool clockwise);
    static void SortPlotsByPhysicalDirection(std::vector<std::shared_ptr<PlotData>>& plots, int currentPlotId,
                                             bool clockwise);
    static void SortPlotsByPhysicalClockwise(std::vector<std::shared_ptr<PlotData>>& plots,
                                             int currentPlotId) {
        SortPlotsByPhysicalDirection(plots, currentPlotId, true);
    }
};

}  // namespace Zantor
