// The board plays ten effects by itself, each in a slot. This hands the slots out, remembers which lights
// each effect covers, and stops them.
//
// Whoever starts an effect gets its slot, or -1 when there is none for him: all are taken, somebody else owns
// the board, or it would not take the effect. A slot is in use until its effect is stopped here, also when
// that has long ended on the board, or the board is away. Slots are handed out again: a number means an
// effect only together with its generation. LedEffect holds both.
#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "foundation/Singleton.h"
#include "led/engine/LedTransport.h"

namespace Zantor {

class LedBoardEffectAdapter : public Singleton<LedBoardEffectAdapter> {
public:
    static constexpr int MaxActorCount = 10;
    using LedType = LedTransport::HardwareLedType;

    // --- Starts. Repeat 0 goes on until the effect is stopped. Breath, blink and burst cover one square.
    int StartBreath(int square, RGBColor color, int periodMs, int minBrightness = 0, bool retain = false) {
        return StartBreathWithRepeat(square, color, periodMs, 0, minBrightness, retain);
    }
    int StartBreathWithRepeat(int square, RGBColor color, int periodMs, int repeat, int minBrightness = 0,
                              bool retain = false);
    int StartBreathPath(int startSquare, int count, RGBColor color, int periodMs, int minBrightness = 0,
                        int repeat = 0, bool retain = false);
    int StartExpandPath(int startSquare, int count, RGBColor color, int speedMs, bool clockwise,
                        int repeat = 1, bool retain = false, int minBrightness = 30);
    int StartMarqueePath(int startSquare, int count, RGBColor color, int speedMs, int accelMs, int lightWidth,
                         bool clockwise, int repeat = 1, bool retain = false);
    int StartBlink(int square, RGBColor color1, RGBColor color2, int periodMs, int dutyPct = 50,
                   int repeat = 0, bool retain = false) {
        return StartBlinkByType(square, 1, LedType::Square, color1, color2, periodMs, dutyPct, repeat,
                                retain);
    }
    int StartPropertyOwnerBlink(int square, RGBColor color1, RGBColor color2, int periodMs, int dutyPct = 50,
                                int repeat = 0, bool retain = false) {
        return StartBlinkByType(square, 1, LedType::PropertyOwner, color1, color2, periodMs, dutyPct, repeat,
                                retain);
    }
    int StartPropertyGroupBlink(int square, RGBColor color1, RGBColor color2, int periodMs, int dutyPct = 50,
                                int repeat = 0, bool retain = false) {
        return StartBlinkByType(square, 1, LedType::Property, color1, color2, periodMs, dutyPct, repeat,
                                retain);
    }
    int StartBlinkByType(int startSquare, int count, LedType ledType, RGBColor color1, RGBColor color2,
                         int periodMs, int dutyPct, int repeat, bool retain);
    int StartRainbow(int startSquare, int count, LedType ledType, int periodMs, int repeat = 0,
                     bool retain = false, bool clockwise = true);
    int StartBurst(int square, RGBColor color, int radius, int speedMs, int fadeDurationMs);
    int StartPropertyLevel(int square, RGBColor color, int fromLevel, int toLevel, bool retain);
    int StartFill(int startSquare, int count, LedType ledType, int periodMs,
                  std::span<const LedTransport::Keyframe> keyframes, bool uniform = false, bool step = false,
                  int repeat = 0, bool retain = false, bool isSingle = false, bool clockwise = true);
    int StartTwinkle(int intervalMs, std::span<const RGBColor> colors, int repeat = 0, bool retain = false);

    // A square with a trap that stops pieces shows that and never breathes. Says whether this is one.
    static inline bool (*TryApplyStopTrapPriority)(int square) = nullptr;

    // --- Stops. With restore the lights get back the last colours that were chosen for them.
    void Stop(int actorId, bool restoreKnownColors = true);
    void StopAll(bool restoreKnownColors = false);
    void StopActorsAffectingLed(int led, bool restoreKnownColors = false);
    void StopBreathsAtSquare(int square);
    void ResetRuntimeState();  // forgets all but the winner's, and sends nothing
    void StartAgain();         // those without end, on a board that may have forgotten them

    // --- What runs
    bool IsLedAnimated(int led) const { return IsLedAnimatedExcept(led, -1); }
    bool IsLedAnimatedExcept(int led, int excludedActorId) const;
    bool IsCurrentActor(int actorId, std::int64_t generation) const {
        return generation >= 0 && GetActorGeneration(actorId) == generation;
    }
    std::int64_t GetActorGeneration(int actorId) const;  // -1 for a slot that is free

private:
    struct Slot {
        bool used = false;
        std::int64_t generation = 0;  // rises whenever the slot is handed out, as long as the app runs
        std::vector<int> leds;
        int breathSquare = -1;
        std::string info;
        std::shared_ptr<Protocol::EffectSpec> spec;

        void Free() { *this = {.generation = generation}; }
    };

    int Start(Protocol::EffectSpec spec, std::string info, int breathSquare = -1);
    int Allocate();
    std::string UsedActorIds() const;

    std::array<Slot, MaxActorCount> _slots;
    int _nextActorId = 0;
};

}  // namespace Zantor
