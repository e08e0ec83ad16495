// Presses a panel's button on the screen when its twin on the board is pressed.
#pragma once

namespace Zantor {

class UIPanelBase;

class UIBoardButtonFeedback {
public:
    // Drops a press that is still being shown, so that its action does not run.
    static void Cancel(UIPanelBase* panel) {}
};

}  // namespace Zantor
