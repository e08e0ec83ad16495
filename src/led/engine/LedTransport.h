// Sends lights to the board: fixed colours, and the effects that the board plays by itself.
//
// Nothing goes out while the app quits. What somebody else owns is left out of everything that is sent; the
// owner writes inside its scope, which may be nested. What doesn't reach the board is lost here: whoever
// wants it remembered writes through LedAppEffectRunner.
#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "game/GameTypes.h"

namespace Zantor {

namespace Protocol {
class EffectSpec;
class Request;
}  // namespace Protocol

using LedColors = std::vector<std::pair<int, RGBColor>>;  // light and colour, written in this order

class LedTransport {
public:
    using Action = std::function<void()>;
    using Words = std::vector<std::uint32_t>;  // light, red, green, blue from the highest byte down

    // --- Who may write.
    static inline bool DiagnosticMode = false;       // the developers' light test has the board
    static inline bool WinnerDisplayActive = false;  // the winner's lights have the squares and properties

    static void WriteWinner(const Action& action) { Inside(winnerWriteDepth, action); }
    static void DiagnosticWrite(const Action& action) { Inside(diagnosticWriteDepth, action); }
    static void WriteAlienAbduction(const Action& action) { Inside(alienAbductionWriteDepth, action); }
    static void WriteSkyDeed(const Action& action) { Inside(skyDeedWriteDepth, action); }
    static void WriteChargeConvergence(const Action& action) { Inside(chargeConvergenceWriteDepth, action); }
    static void WriteFreezeHailFrame(const LedColors& colors);
    static void WriteMysteryConsortiumFrame(const LedColors& colors);
    static void WriteMysteryConsortiumPathFrameTogether(const LedColors& colors);

    static bool WritesBlocked();
    static bool WinnerWriteBlocked() { return WinnerDisplayActive && winnerWriteDepth == 0; }
    static bool IsWinnerProtectedLed(int led);
    static bool AlienAbductionWriteAllowed() { return alienAbductionWriteDepth > 0; }
    static bool SkyDeedWriteAllowed() { return skyDeedWriteDepth > 0; }
    static bool ChargeConvergenceWriteAllowed() { return chargeConvergenceWriteDepth > 0; }

    // --- Fixed colours. The board shows nothing before a write that refreshes.
    static std::uint32_t Pack(int led, RGBColor color);
    static void SetLed(int led, RGBColor color);
    static void SendColors(const LedColors& colors, bool refresh = true);
    static void SendPacked(const Words& words, bool refresh);
    static void AllOff();
    static void SendAgain();   // all that stands, to a board that may have forgotten it
    static void ForgetAll() {  // as if nothing had been sent yet
        SentButtonColors.clear();
        Picture.clear();
    }

    // One picture, which the board takes at once. Throws for lights that are neither squares nor, unless they
    // are excluded, properties. Tells when the whole of it was sent.
    static void SendBoardColorsTogether(const LedColors& colors, bool includePropertyLights = true,
                                        const Action& onSubmitted = nullptr);
    static void SendBoardPathColorsTogether(const LedColors& colors) {
        SendBoardColorsTogether(colors, false);
    }
    static bool TrySendBoardPathColorsTogether(const LedColors& colors);

    // The colour that a button has already isn't sent again, until the board may have forgotten it.
    static bool IsButtonLed(int led);
    static void InvalidateButtonColors() { SentButtonColors.clear(); }

    // --- Effects. The range counts squares, also where it runs over their properties.
    enum class HardwareEffectType {
        Breath,
        Rainbow,
        Marquee,
        Expand,
        Blink,
        Fade,
        Burst,
        Level,
        Fill,
        Twinkle
    };
    enum class HardwareLedType { Square, Property, PropertyOwner, PropertyLevel };

    struct EffectRange {
        int ledStart = 0, ledCount = 1;
        HardwareLedType ledType = HardwareLedType::Square;
        int repeat = 0;  // 0 or less: without end; 63 at most
        bool retain = false, isSingle = false, clockwise = true;
    };
    struct EffectValues {
        int minBrightness = 0;
        int dutyPct = 50;  // of a running light: its width in squares
        std::optional<RGBColor> color2;
        int radius = 1;
        int fadeDurationMs = 400, fadeMode = 0;
        int fromLevel = 0, toLevel = 0;
        int accelMs = 0;
    };
    struct Keyframe {
        std::uint8_t time = 0;
        RGBColor color;
    };

    static std::uint32_t BuildParam1(int actorId, const EffectRange& range);
    static std::uint32_t BuildRgb(RGBColor color);
    static std::uint32_t BuildColorWithMinBrightness(int minBrightness, RGBColor color);
    // The builders throw for what the board would not take.
    static Protocol::EffectSpec BuildEffectSpec(HardwareEffectType effectType, int actorId,
                                                const EffectRange& range, RGBColor color, int intervalMs,
                                                const EffectValues& values);
    static Protocol::EffectSpec BuildFillEffectSpec(int actorId, const EffectRange& range, int periodMs,
                                                    std::span<const Keyframe> keyframes, bool uniform = false,
                                                    bool step = false);
    static Protocol::EffectSpec BuildTwinkleEffectSpec(int actorId, int intervalMs,
                                                       std::span<const RGBColor> colors, int repeat = 0,
                                                       bool retain = false);

    // Both give the number of effects that no owner held back and the board can play; they may be lost on the
    // way still.
    static int StartEffect(const Protocol::EffectSpec& spec);
    static int StartEffects(std::span<const Protocol::EffectSpec> specs);
    static void StopEffects(std::span<const int> actorIds);

    // One request of at most so many words, past every gate. False when it can't be sent.
    static constexpr std::size_t MaxWordsPerRequest = 20;
    static bool SubmitLedCtrl(std::span<const std::uint32_t> words, bool refresh);

private:
    static bool Submit(const std::shared_ptr<Protocol::Request>& request);
    static void Inside(int& depth, const Action& action);
    static bool IsHeldByOwner(int led);
    static void Remember(const Words& words);
    static bool SubmitTogether(const Words& words);

    static inline int winnerWriteDepth = 0, diagnosticWriteDepth = 0, freezeHailWriteDepth = 0;
    static inline int mysteryConsortiumWriteDepth = 0, alienAbductionWriteDepth = 0, skyDeedWriteDepth = 0;
    static inline int chargeConvergenceWriteDepth = 0;
    static inline std::map<int, std::uint32_t> SentButtonColors;
    static inline std::map<int, std::uint32_t> Picture;  // the last word for each light, sent or lost
};

}  // namespace Zantor
