// Stands in for panels, so that the game's rules and flow are tested and measured whatever the panels have
// become: an empty one, which closes in the next frame and answers its opener as ThinAnswers says. Those that
// the game closes itself stay open.
#pragma once
#include <string>
#include <vector>

#include "foundation/panels/UIPanelBase.h"

namespace Zantor {

class ThinPanel : public UIPanelBase {
public:
    static void StandInForAll(bool all = true) { StandInForAllBut({}, all); }
    static void StandInForAllBut(std::vector<std::string> shown, bool all = true);
    // Real is what asks bots something: their answers decide matches.
    static void StandInWhereNothingIsAsked();
    static void StandInForFilms();  // they take most of the time of a match that nobody watches

    void OnShow(std::shared_ptr<PanelParam> uiParams) override;
    void OnClose() override;
};

}  // namespace Zantor
