// The developers' light test plays any light on a real table. F10, or five quick taps in the upper right
// corner, open it over whatever the app does.
//
// While it is open the game stands still, nobody can touch the app, and the board takes lights from here
// alone. On closing every light gets back the last colour that the game chose for it; effects that the game
// had on the board stay off.
//
// Whatever is asked for is checked before the test that runs is stopped, and refused with an exception.
#pragma once
#include <array>
#include <set>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "led/engine/LedEffect.h"
#include "ui/widgets/InputBlocker.h"

namespace engine {
class Gui;
struct Color;
struct Rect;
}  // namespace engine

namespace Zantor {

class RuntimeLedDebugTool : public engine::Component {
public:
    using EffectType = LedTransport::HardwareEffectType;
    using LedType = LedTransport::HardwareLedType;
    using Keyframes = std::vector<LedTransport::Keyframe>;
    using Texts = std::array<std::string, 8>;

    // The board's effect slots that tests use; ring i has GlobalActorStart + i.
    static constexpr int TestActor = 9, GlobalActorStart = 6, RingCount = 3;

    static void Install();  // makes the one there is, which lives as long as the app

    bool IsVisible() const { return visible; }
    const std::string& Message() const { return message; }
    void Toggle();
    void Close();
    void StopTest();  // whatever runs; its lights get their colours back

    // --- One light, or a range of squares with both ends. They open the panel.
    enum class RangeEffect { Expand, Fill, Marquee };
    void SetColor(int ledId, const engine::Color& color);
    void Blink(int ledId, const engine::Color& color, double periodSeconds);
    void Breathe(int ledId, const engine::Color& color, double periodSeconds);
    void PlayRange(int from, int to, const engine::Color& color, RangeEffect effect, bool forward, int stepMs,
                   int lightWidth);

    static RGBColor ToRgb(const engine::Color& color);
    static Keyframes ParseFillKeyframes(const Texts& colors, const Texts& times, int count);
    static Protocol::EffectSpec BuildColorCycleSpec(int square, LedType ledType, const Texts& colors,
                                                    int count, int intervalMs);

    // --- The three rings: the squares, their owners' strips, their levels.
    struct RingEffect {
        EffectType type = EffectType::Marquee;
        int start = 0;
        RGBColor color;
        int milliseconds = 120;  // for each square; FILL: for the whole cycle
        int repeat = 0;
        bool clockwise = true, retain = false;
        int width = 4, acceleration = 0;  // of a running light
        int minBrightness = 35;
        Keyframes keyframes;  // of FILL, as the next two
        bool uniform = true, step = false;
    };
    static Protocol::EffectSpec BuildGlobalRingSpec(int ring, const RingEffect& effect);
    static std::vector<int> GetGlobalRingLedIds(int ring);

    void OnUpdate() override;
    void OnGui() override;
    void OnDisabled() override { Close(); }

private:
    // As typed.
    struct RingInput {
        explicit RingInput(const std::string& color)
            : colors{color, "FFFFFF", color, "000000", color, "FFFFFF", color, "000000"} {}

        int effect = 0, frameCount = 3;
        std::string start = "0", stepMs = "120", fillPeriodMs = "2400", repeat = "0", width = "4",
                    acceleration = "0", minBrightness = "35";
        bool clockwise = true, retain = false, uniform = true, step = false;
        Texts colors, times = {"0", "128", "255", "160", "190", "210", "230", "255"};
    };

    static void Write(const LedTransport::Action& action);
    void Open();
    void Attempt(const std::string& failure, const std::function<void()>& action);

    void StopVictory();
    void StopBasic();
    void StopRing(int ring);

    void BeginSingle(int ledId);
    void WriteSingle(int ledId, RGBColor color);
    void StartAnimation(int ledId, const engine::Color& color, double periodSeconds, bool breath);
    engine::Routine Animate(int ledId, engine::Color color, double periodSeconds, bool breath);

    void Run(int mode);
    void RunTimeline();
    RingEffect ReadRing(const RingInput& input) const;
    void RunGlobalRings(int first, int count);
    static void RedistributeFrameTimes(RingInput& input);
    void RunVictoryTest();

    void DrawBasic(engine::Gui& gui);
    void DrawTimeline(engine::Gui& gui);
    void DrawRings(engine::Gui& gui);
    void DrawRing(engine::Gui& gui, int ring);
    void DrawKeyframes(engine::Gui& gui, int ring);
    void DrawVictory(engine::Gui& gui);
    static void Field(engine::Gui& gui, const engine::Rect& place, std::string& text, int maxLength = 10);
    static void Row(engine::Gui& gui, float x, float y, const char* name, std::string& text);
    static void Swatch(engine::Gui& gui, const engine::Rect& place, const std::string& hex);

    bool visible = false;
    std::string message = "准备就绪";
    int page = 0;
    float previousTimeScale = 1;
    InputBlocker inputBlocker{"LED Test Input Blocker"};
    double firstTap = 0;
    int taps = 0;

    engine::RoutineHandle routine;
    std::set<int> touched;  // lights that the tests of pages 0 and 1 changed
    int lastLed = -1;
    RGBColor lastColor;
    std::array<bool, RingCount> ringActive{};
    std::vector<LedEffect> victoryActors;

    bool rawId = false, clockwise = true;
    std::string startId = "0", endId = "8", hex = "33DA00", period = "1500", speed = "300", width = "1";
    std::string colorInterval = "500";
    int timelineCount = 4, timelineGroup = 0;
    Texts timelineColors = {"FFBB00", "FFFFFF", "FF70A9", "FFBB00", "33DA00", "0D9DDB", "FFFFFF", "FFBB00"};

    std::array<RingInput, RingCount> ringInputs = {RingInput("33DA00"), RingInput("FFBB00"),
                                                   RingInput("FF70A9")};
    int editingFillRing = -1;
    int victoryRoleId = 1;
};

}  // namespace Zantor
