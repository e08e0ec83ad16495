// The dice are charged, and then tried with a throw that says who begins.
#pragma once
#include "ui/panels/ThinPanel.h"

namespace Zantor {

class UIBindDice : public ThinPanel {
public:
    // Which dice have been seen moving; one may have come to rest too soon.
    void ShowBindingMotionProgress(bool firstRolling, bool secondRolling, bool stoppedEarly) {}
    void CheckTwoDiceRolling() {}
    void OnThrowDiceResult(int dice1, int dice2) {}
};

}  // namespace Zantor
