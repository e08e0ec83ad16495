// The lights of the board.
#pragma once
#include <memory>

#include "foundation/SingletonMono.h"

namespace Zantor {

struct PlotData;

class BoardLedController {
public:
    // The square shows its round effect, and the views hear of it.
    void SetPlotTrapColor(const std::shared_ptr<PlotData>& plot);

    void StopGlobalAnimation() {}
    void StopPlotAnim(int plot) {}
    void PlayBoardTwinkle_FourColor(float interval) {}
};

// The lights of the three buttons.
class BoardButtonLedController {
public:
    static void TurnOffAll() {}
};

class LedMgr : public SingletonMono<LedMgr> {
public:
    Zantor::BoardLedController& BoardLedController() { return boardLedController_; }

    void ExtinguishAllLights(bool stopHardwareActors) {}
    void ResetGameLighting(bool stopHardwareActors) {}

private:
    Zantor::BoardLedController boardLedController_;
};

}  // namespace Zantor
