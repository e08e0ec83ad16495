// The board plays ten effects by itself, each in a slot. Whoever starts one gets its slot, or -1 when there
// is none; a slot is handed out again after its effect has been stopped, so it counts only together with its
// generation.
#pragma once
#include <cstdint>

#include "foundation/Singleton.h"
#include "led/engine/LedTransport.h"

namespace Zantor {

class LedBoardEffectAdapter : public Singleton<LedBoardEffectAdapter> {
public:
    // Repeat 0 goes on until the effect is stopped.
    int StartBreath(int square, RGBColor color, int periodMs, int minBrightness = 0, bool retain = false) {
        return -1;
    }
    int StartBreathPath(int startSquare, int count, RGBColor color, int periodMs, int minBrightness = 0,
                        int repeat = 0, bool retain = false) {
        return -1;
    }
    int StartExpandPath(int startSquare, int count, RGBColor color, int speedMs, bool clockwise,
                        int repeat = 1, bool retain = false, int minBrightness = 30) {
        return -1;
    }
    int StartMarqueePath(int startSquare, int count, RGBColor color, int speedMs, int accelMs, int lightWidth,
                         bool clockwise, int repeat = 1, bool retain = false) {
        return -1;
    }
    int StartBlink(int square, RGBColor color1, RGBColor color2, int periodMs, int dutyPct = 50,
                   int repeat = 0, bool retain = false) {
        return -1;
    }
    int StartRainbow(int startSquare, int count, LedTransport::HardwareLedType ledType, int periodMs,
                     int repeat = 0, bool retain = false, bool clockwise = true) {
        return -1;
    }

    void Stop(int actorId, bool restoreKnownColors = true) {}
    void StopAll(bool restoreKnownColors = false) {}
    void StopActorsAffectingLed(int led, bool restoreKnownColors = false) {}

    std::int64_t GetActorGeneration(int actorId) const { return -1; }
    bool IsCurrentActor(int actorId, std::int64_t generation) const { return false; }
};

}  // namespace Zantor
