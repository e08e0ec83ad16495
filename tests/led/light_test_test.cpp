// The developers' light test, through what people click and what the board gets.
#include "devices/FirmwareCompatibility.h"
#include "diagnostics/RuntimeLedDebugTool.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Input.h"
#include "engine/ui/Screen.h"
#include "led/LedTest.h"

namespace Zantor {
namespace {

using engine::Color;
using engine::Input;
using engine::KeyCode;
using engine::Vector2;
using Tool = RuntimeLedDebugTool;

constexpr Color Red = {1, 0, 0};

class LightTestTest : public LedTest {
protected:
    ~LightTestTest() override { FirmwareCompatibility::SetConnectedVersions("", ""); }

    void Press(KeyCode key) {
        Input::App().PressKey(key);
        Input::App().ReleaseKey(key);
        Step();
    }
    void Tap(Vector2 part) {
        Input::App().Press(Engine().Size() * part);
        Input::App().Release();
        StepFor(0.1);
    }
    static engine::Screen& Engine() { return engine::Screen::App(); }

    // On the panel's canvas.
    void Click(float x, float y) {
        const Vector2 screen = Engine().Size();
        const float scale = std::min(screen.x / 900, screen.y / 680);
        const Vector2 at(x * scale, screen.y - y * scale);
        Input::App().Move(at);
        StepFor(0.03);
        Input::App().Press(at);
        StepFor(0.03);
        Input::App().Release();
        StepFor(0.05);
    }
    void OpenPage(int page) {
        if (!tool.IsVisible()) tool.Toggle();
        StepFor(0.05);
        Click(100 + 218.0f * static_cast<float>(page), 80);
        Sent();
    }

    // The slots of all effects that were started or stopped since the last question, as "start 6 7 stop 9".
    std::string Slots() {
        std::string slots;
        for (const auto& request : Sent()) {
            if (request.cmd() == Protocol::EFFECT_START) {
                slots += "start ";
                for (const auto& effect : request.effect_start().effects())
                    slots += std::to_string(effect.param1() >> 28) + " ";
            }
            if (request.cmd() == Protocol::EFFECT_STOP) {
                slots += "stop ";
                for (const auto id : request.effect_stop().actor_ids()) slots += std::to_string(id) + " ";
            }
        }
        return slots;
    }

    Tool& tool = (Tool::Install(), *engine::Scene::App().FindComponent<Tool>());
};

TEST_F(LightTestTest, TheGameStandsStillMeanwhileAndGetsItsLightsBack) {
    engine::Clock::SetScale(0.5f);
    lights.SetColor(5, Path::Gold);
    const int breath = effects.StartBreath(7, Path::Red, 1000);
    Press(KeyCode::F10);
    EXPECT_TRUE(tool.IsVisible());
    EXPECT_EQ(engine::Clock::Scale(), 0);
    EXPECT_EQ(effects.GetActorGeneration(breath), -1);

    Sent();
    lights.SetColor(6, Path::Red);
    EXPECT_TRUE(Sent().empty());
    tool.SetColor(5, Red);
    EXPECT_EQ(Words().back(), LedTransport::Pack(5, {255, 0, 0}));

    Sent();
    Press(KeyCode::F10);
    EXPECT_FALSE(tool.IsVisible());
    EXPECT_EQ(engine::Clock::Scale(), 0.5f);
    std::map<int, std::uint32_t> shown;
    for (const std::uint32_t word : Words()) shown[static_cast<int>(word >> 24)] = word;
    EXPECT_EQ(shown.size(), 220u);
    EXPECT_EQ(shown[5], LedTransport::Pack(5, Path::Gold));
    EXPECT_EQ(shown[6], LedTransport::Pack(6, Path::Red));
    tool.Close();
    EXPECT_TRUE(Sent().empty());
}

TEST_F(LightTestTest, FiveQuickTapsInTheCornerOpenIt) {
    const auto tap = [&](int times, Vector2 part) {
        for (int i = 0; i < times; ++i) Tap(part);
    };
    const Vector2 corner(0.95f, 0.95f);
    tap(4, corner);
    tap(1, {0.5f, 0.95f});
    tap(4, corner);
    EXPECT_FALSE(tool.IsVisible());
    StepFor(2.1);
    tap(4, corner);
    EXPECT_FALSE(tool.IsVisible());
    tap(1, corner);
    EXPECT_TRUE(tool.IsVisible());
    tap(5, corner);
    EXPECT_TRUE(tool.IsVisible());
}

TEST_F(LightTestTest, ARangeHasBothEndsInEitherDirection) {
    struct Case {
        int from, to;
        bool forward;
        std::size_t lights;
    };
    for (const auto& [from, to, forward, count] :
         {Case{30, 3, true, 10}, Case{30, 3, false, 28}, Case{5, 5, true, 1}}) {
        tool.StopTest();
        Sent();
        tool.PlayRange(from, to, Red, Tool::RangeEffect::Fill, forward, 300, 1);
        const auto words = Words();
        EXPECT_EQ(std::ranges::count(words, 0xFF0000u, [](auto word) { return word & 0xFFFFFF; }), count)
            << from << " to " << to;
        tool.StopTest();
        EXPECT_EQ(Words().size(), count);
    }
}

TEST_F(LightTestTest, ABlinkIsSentOnlyWhenItChanges) {
    tool.Blink(254, Red, 1);
    Sent();
    StepFor(3);
    EXPECT_NEAR(static_cast<double>(Words().size()), 6, 1);
    tool.StopTest();
    Sent();
    StepFor(2);
    EXPECT_TRUE(Sent().empty());
}

TEST_F(LightTestTest, WhatIsRefusedLeavesTheRunningTestAlone) {
    tool.PlayRange(0, 8, Red, Tool::RangeEffect::Marquee, true, 300, 1);
    Sent();
    EXPECT_THROW(tool.SetColor(40, Red), std::out_of_range);
    EXPECT_THROW(tool.SetColor(255, Red), std::out_of_range);
    EXPECT_THROW(tool.PlayRange(0, 36, Red, Tool::RangeEffect::Fill, true, 300, 1), std::invalid_argument);
    OpenPage(1);
    Click(200, 575);  // the firmware isn't known to take the effect
    EXPECT_TRUE(tool.Message().starts_with("参数错误："));
    EXPECT_TRUE(Sent().empty());
}

TEST_F(LightTestTest, ColorsOfACycleAreChecked) {
    const Tool::Texts colors = {"#ff0000", " 00FF00", "0000FF", "0", "0", "0", "0", "0"};
    const auto cycle = [&](int count, int interval) {
        return Tool::BuildColorCycleSpec(3, Tool::LedType::Square, colors, count, interval);
    };
    EXPECT_EQ(cycle(3, 33).extra_size(), 4);
    EXPECT_EQ(cycle(3, 21845).extra(3) >> 24, 170u);
    EXPECT_THROW(cycle(3, 32), std::invalid_argument);
    EXPECT_THROW(cycle(3, 21846), std::invalid_argument);
    EXPECT_THROW(cycle(4, 500), std::invalid_argument);
    EXPECT_THROW(cycle(9, 500), std::invalid_argument);
    EXPECT_THROW(Tool::ParseFillKeyframes(colors, {"0", "0"}, 2), std::invalid_argument);
}

TEST_F(LightTestTest, RingsPlayOneByOneOrTogether) {
    OpenPage(2);
    Click(200, 604);
    EXPECT_EQ(Slots(), "stop 9 start 6 7 8 ");
    Click(375, 545);  // the middle one again
    EXPECT_EQ(Slots(), "stop 9 stop 7 start 7 ");
    Click(515, 545);
    EXPECT_EQ(Slots(), "stop 7 ");
    Click(655, 169);  // the last one shall expand, then fill, which this firmware doesn't know
    Click(655, 169);
    Click(200, 604);
    EXPECT_TRUE(tool.Message().starts_with("参数错误："));
    EXPECT_EQ(Slots(), "");
    tool.Close();
    EXPECT_EQ(Slots(), "stop 9 stop 6 stop 8 ");
}

TEST_F(LightTestTest, LimitsOfRings) {
    using Ring = Tool::RingEffect;
    EXPECT_NO_THROW(Tool::BuildGlobalRingSpec(2, {.start = 35, .repeat = 63, .width = 36}));
    EXPECT_NO_THROW(Tool::BuildGlobalRingSpec(0, {.type = Tool::EffectType::Expand, .width = 37}));
    for (const Ring& wrong : {Ring{.start = 36}, Ring{.milliseconds = 19}, Ring{.repeat = 64},
                              Ring{.width = 37}, Ring{.acceleration = 40000}, Ring{.minBrightness = 256}})
        EXPECT_THROW(Tool::BuildGlobalRingSpec(0, wrong), std::invalid_argument);
    EXPECT_THROW(Tool::BuildGlobalRingSpec(3, {}), std::out_of_range);
}

TEST_F(LightTestTest, TheWinnersLightsPlayWholeOrNotAtAll) {
    OpenPage(3);
    Click(200, 470);
    EXPECT_TRUE(tool.Message().starts_with("已发送胜利组合")) << tool.Message();
    EXPECT_TRUE(effects.IsLedAnimated(0));
    Click(600, 470);
    EXPECT_FALSE(effects.IsLedAnimated(0));

    LedBoardOwners::AdventureShow.Active = true;  // has the squares, so only the properties would shine
    Click(200, 470);
    LedBoardOwners::AdventureShow.Active = false;
    EXPECT_TRUE(tool.Message().starts_with("灯效未完整启动")) << tool.Message();
    EXPECT_FALSE(effects.IsLedAnimated(LedAddressing::PropertyOwnerLed(0)));
}

}  // namespace
}  // namespace Zantor
