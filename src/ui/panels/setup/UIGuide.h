// The tutorial, over the screen that it explains.
#pragma once
#include "ui/panels/ThinPanel.h"

namespace Zantor {

class UIGuide : public ThinPanel {
public:
    bool IsWaitingForFirstDiceThrow() const { return false; }
    bool IsWaitingForFirstCardUse() const { return false; }
    void RefreshCardGuideButtons() {}  // the hand has changed, or whether it can be used
    // False when the step is not the one that is waited for.
    bool TryCompleteGuide(int guideId) { return false; }
    bool TryCompleteAndConsumeBoardButton(int buttonMask) { return false; }
};

}  // namespace Zantor
