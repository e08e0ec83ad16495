// Stands in for the panels that are not built yet, so that the game can be played without them: an empty one,
// which closes in the next frame and answers its opener. Those that the game closes itself stay open.
//
// A panel's own class replaces it by its name alone. A class that derives from this one has what others call
// already, and nothing to show yet; what it does for others by opening and closing stands in ThinAnswers.
#pragma once
#include <string>
#include <vector>

#include "foundation/panels/UIPanelBase.h"

namespace Zantor {

class ThinPanel : public UIPanelBase {
public:
    // Puts this panel in the place of every other, built or not: the game's rules and flow are tested and
    // measured so, whatever the panels have become.
    static void StandInForAll(bool all = true) { StandInForAllBut({}, all); }
    static void StandInForAllBut(std::vector<std::string> shown, bool all = true);

    // Whether the panel has neither a class nor a template of its own, or is not to be used.
    static bool StandsInFor(const std::string& panel);
    static engine::SceneObject& CreateObject(const std::string& panel);

    void OnShow(std::shared_ptr<PanelParam> uiParams) override;
    void OnClose() override;
};

}  // namespace Zantor
