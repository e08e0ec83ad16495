// Squares that rise, fall or change hands are shown, one card each.
#pragma once
#include <optional>

#include "ui/panels/ThinPanel.h"

namespace Zantor {

struct PlotData;

class UIPlotChange : public ThinPanel {
public:
    // For an opener that reveals the cards himself, in step with the board (manualPlotReveal). The square may
    // be a copy from before the change; onAppear runs when its card has come in.
    void AddManualPlotItem(const std::shared_ptr<PlotData>& plot, bool showOwnerAvatar,
                           std::optional<int> levelChange, const Action& onAppear) {
        if (onAppear) onAppear();
    }
    void CompleteManualPlotReveal() {}
};

}  // namespace Zantor
