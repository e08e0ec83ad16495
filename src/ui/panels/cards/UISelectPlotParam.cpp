/*
 * Sorts squares by their distance along the ring from a given one, and can answer the question
 * without a panel. Complete reports one selectable square, if there is one, and then the close.
 */
#include "ui/panels/cards/UISelectPlotParam.h"

#include <algorithm>
#include <tuple>

#include "foundation/config/ConfigMgr.h"
#include "game/model/PlotData.h"
#include "game/model/Ring.h"
#include "ui/panels/cards/SelectPlotRules.h"

namespace Zantor {

void UISelectPlotParam::Complete() {
    const int first = SelectPlotRules::CheckCanSelect(*this, 0, true);
    // The index found may still be one that can't be chosen; then only the close is reported.
    if (SelectPlotRules::IsCanSelect(*this, first)) Run(conformSelected, first);
    Run(onClose);
}

int UISelectPlotParam::NormalizePlotId(int plotId) {
    return Ring::Wrap(plotId);
}

int UISelectPlotParam::GetDirectionDistance(int current, int target, bool clockwise) {
    return Ring::Distance(current, target, clockwise);
}

void UISelectPlotParam::SortPlotsByPhysicalDirection(std::vector<std::shared_ptr<PlotData>>& plots,
                                                     int currentPlotId, bool clockwise) {
    if (ConfigMgr::PlotCount < 1) return;
    const int current = NormalizePlotId(currentPlotId);
    auto place = [&](const std::shared_ptr<PlotData>& plot) {
        // A missing square sorts behind all others, and its id is never read.
        if (!plot) return std::tuple(1, 0, 0);
        // At equal distance the id decides: the lower first clockwise, the higher first the other
        // way.
        return std::tuple(0, GetDirectionDistance(current, plot->id, clockwise),
                          clockwise ? plot->id : -plot->id);
    };
    std::sort(plots.begin(), plots.end(), [&](auto& a, auto& b) { return place(a) < place(b); });
}

}  // namespace Zantor
