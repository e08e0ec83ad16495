#include "ui/panels/cards/SelectPlotRules.h"

#include "game/model/PlotData.h"

namespace Zantor {

bool SelectPlotRules::IsCanSelect(const UISelectPlotParam& param, int index) {
    if (index < 0 || static_cast<std::size_t>(index) >= param.plots.size()) return false;
    if (!param.isQianFangUp && !param.isQianFangDown) return true;
    auto& plot = *param.plots[static_cast<std::size_t>(index)];
    return plot.CanUpOrDownType() && plot.owner != 0 &&
           (param.isQianFangUp ? plot.level < PlotData::MaxLevel : plot.level > 0);
}

int SelectPlotRules::CheckCanSelect(const UISelectPlotParam& param, int index, bool forward) {
    const int count = static_cast<int>(param.plots.size());
    for (int i = 0; i < count; ++i) {
        const int candidate = ((forward ? index + i : index - i) % count + count) % count;
        if (IsCanSelect(param, candidate)) return candidate;
    }
    return index;
}

}  // namespace Zantor
