// The lights of the board as a whole, and one by one.
#pragma once
#include <memory>

#include "foundation/SingletonMono.h"
#include "game/GameTypes.h"

namespace Zantor {

struct PlotData;

class BoardLedController {
public:
    // The square shows its round effect, and the views hear of it.
    void SetPlotTrapColor(const std::shared_ptr<PlotData>& plot);
    void SetLightColor(int plot, RGBColor color, bool isPrevious) {}

    // Only while pieces are being bound.
    static bool CanPlayBindingBoardTwinkle() { return false; }
    void PlayBoardTwinkle_FourColor(float interval) {}
    void PlayPlotTwinkle_FourColor(int plot, float interval) {}
    void StopGlobalAnimation() {}
    void StopPlotAnim(int plot) {}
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
