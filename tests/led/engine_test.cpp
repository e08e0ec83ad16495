// The words that go out for colours and effects, and what holds them back.
#include "devices/FirmwareCompatibility.h"
#include "led/engine/BoardButtonLedController.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedOutputBrightness.h"
#include "led/engine/LedRunningEffectInfo.h"
#include "led/engine/LedTool.h"
#include "led/LedTest.h"

namespace Zantor {
namespace {

using Addressing = LedAddressing;
using Owners = LedBoardOwners;
using EffectType = LedTransport::HardwareEffectType;
using LedType = LedTransport::HardwareLedType;
using Words32 = std::vector<std::uint32_t>;

Words32 Extra(const Protocol::EffectSpec& spec) {
    return {spec.extra().begin(), spec.extra().end()};
}

TEST(LedAddresses, LieOnARingAndInGroupsOfFive) {
    EXPECT_EQ(Addressing::NormalizeSquare(-1), 35);
    EXPECT_EQ(Addressing::NormalizeSquare(71), 35);
    EXPECT_EQ(Addressing::ClockwiseCountInclusive(35, 0), 2);
    EXPECT_EQ(Addressing::ClockwiseCountInclusive(0, 35), 36);
    EXPECT_EQ(Addressing::CounterClockwiseCountInclusive(0, 35), 2);
    EXPECT_EQ(Addressing::StepSquare(34, 3, true), 1);
    EXPECT_EQ(Addressing::StepSquare(1, 3, false), 34);
    EXPECT_EQ(Addressing::PropertyLevelLeds(0), (std::array{64, 65, 67, 68}));
    EXPECT_EQ(Addressing::PropertyOwnerLed(35), 241);
    EXPECT_EQ(Addressing::PropertyLevelLed(0, 5), -1);
    const std::map<int, LedLightKind> kinds = {
        {35, LedLightKind::Path},           {36, LedLightKind::Unknown},
        {66, LedLightKind::PropertyOwner},  {67, LedLightKind::PropertyLevel},
        {243, LedLightKind::PropertyLevel}, {244, LedLightKind::Unknown},
        {252, LedLightKind::BoardButton},   {253, LedLightKind::Unknown},
        {254, LedLightKind::Pcd},           {255, LedLightKind::All}};
    for (const auto& [led, kind] : kinds) EXPECT_EQ(Addressing::GetKind(led), kind) << led;
}

TEST(LedColors, AreScaledInSinglePrecisionAndRoundedToEven) {
    using Palette = LedColorPalette;
    EXPECT_EQ(Palette::Scale({138, 0, 0}, 0.35f), Palette::Path::MineIdleDarkRed);
    EXPECT_EQ(Palette::Scale({1, 3, 5}, 0.5f), (RGBColor{0, 2, 2}));
    EXPECT_EQ(Palette::Scale({9, 9, 9}, -1), Palette::Off);
    EXPECT_EQ(Palette::Lerp({0, 100, 0}, {255, 0, 0}, 2), (RGBColor{255, 0, 0}));
    // The colours of lasting states are given by value: they stand for these.
    using Runner = LedSequenceRunner;
    EXPECT_EQ(Palette::Scale(Palette::Path::DisabledGrayBlue, 0.62f), Runner::XieYeIdleColor);
    EXPECT_EQ(Palette::Scale(Palette::Path::DeepGold, 0.7f), Runner::StreetDoubleIdleColor);
    EXPECT_EQ(Palette::Scale(Palette::Path::ExplosionOrangeRed, 0.48f), Runner::TourismSeasonIdleColor);
    EXPECT_EQ(Palette::Scale(Palette::Path::IceBlue, 0.45f), Runner::TourismOffSeasonIdleColor);
    EXPECT_EQ(Palette::Scale(Palette::Path::IceBlue, 0.35f), Runner::FreezeBreathColor);
    EXPECT_EQ(Palette::Scale(Palette::Path::ElectronicBluePurple, 0.55f), Runner::RestRoundBreathColor);
}

TEST(LedColors, OfARoleThatDoesNotExistIsTheNeutralOne) {
    EXPECT_EQ(LedColorPalette::Player::ByRoleId(4), (RGBColor{13, 157, 219}));
    for (const int role : {-1, 0, 5})
        EXPECT_EQ(LedColorPalette::Player::ByRoleId(role), (RGBColor{74, 77, 255}));
}

TEST_F(LedTest, ColoursGoOutDimmedInRequestsOfTwenty) {
    lights.SetMany({{5, Path::Gold}, {66, Path::White}, {67, Path::White}});
    EXPECT_EQ(Words(), (Words32{0x05FFD24A, 0x422A2A2A, 0x43121212}));
    EXPECT_EQ(LedStateStore::Instance().GetColor(66), Path::White) << "known as it was chosen";

    for (const bool refresh : {true, false}) {
        LedTransport::SendPacked(Words32(45, 0x05FFFFFF), refresh);
        std::vector<int> sizes;
        for (const auto& request : Sent()) {
            EXPECT_EQ(request.cmd(), Protocol::LED_CTRL);
            EXPECT_TRUE(request.id() & Protocol::NO_RESPONSE);
            EXPECT_EQ(request.led_ctrl().refresh(), refresh);
            sizes.push_back(request.led_ctrl().leds_size());
        }
        EXPECT_EQ(sizes, (std::vector{20, 20, 5}));
    }
}

TEST_F(LedTest, AFrameIsShownWithItsLastRequest) {
    LedColors squares;
    for (int square = 0; square < 36; ++square) squares.emplace_back(square, Path::White);
    EXPECT_TRUE(LedTransport::TrySendBoardPathColorsTogether(squares));
    const auto sent = Sent();
    ASSERT_EQ(sent.size(), 2u);
    EXPECT_FALSE(sent[0].led_ctrl().refresh());
    EXPECT_TRUE(sent[1].led_ctrl().refresh());

    // Held back in part: the others go out, but it wasn't all.
    Owners::ChargeConvergenceActive = true;
    Owners::ChargeConvergenceSquares = {3};
    EXPECT_FALSE(LedTransport::TrySendBoardPathColorsTogether(squares));
    EXPECT_EQ(Words().size(), 35u);
    Owners::ChargeConvergenceActive = false;

    squares.emplace_back(Addressing::All, Path::White);
    EXPECT_THROW(LedTransport::SendBoardPathColorsTogether(squares), std::out_of_range);
    EXPECT_TRUE(Sent().empty());

    squares.pop_back();
    board.takes = false;
    ExpectLog("发送失败，停止本帧，offset=0，灯数=36");
    EXPECT_FALSE(LedTransport::TrySendBoardPathColorsTogether(squares));
}

TEST_F(LedTest, AButtonIsSentOnlyWhenItChanges) {
    const auto light = [&](const engine::Color& color) {
        BoardButtonLedController::SetLight(0, color);
        return Words();
    };
    const engine::Color green(0, 1, 0, 1);
    EXPECT_EQ(light(green), Words32{0xFA00FF00});
    EXPECT_TRUE(light(green).empty());
    LedTransport::InvalidateButtonColors();
    EXPECT_EQ(light(green).size(), 1u);
    LedTransport::AllOff();
    Sent();
    EXPECT_EQ(light(green).size(), 1u) << "everything was put out";
    LedTransport::SendPacked({0xFA00FF00}, false);
    EXPECT_EQ(Words().size(), 1u);
    EXPECT_EQ(light(green).size(), 1u) << "the board may never have shown it";
    board.takes = false;
    EXPECT_TRUE(light({1, 0, 0, 1}).empty());
    board.takes = true;
    EXPECT_EQ(light({1, 0, 0, 1}).size(), 1u) << "it was lost";
}

// Who owns which lights, and that he can write them himself.
TEST_F(LedTest, OwnersHoldTheirLights) {
    constexpr int Square7 = 7, Strip7 = 101, Strip8 = 106, Button = 250, Reader = 254;
    const std::vector<int> leds = {Square7, 8, Strip7, Strip8, Button, Reader, Addressing::All};
    const auto passing = [&] {
        LedTransport::InvalidateButtonColors();
        std::vector<int> passed;
        for (const int led : leds) LedTransport::SetLed(led, Path::White);
        for (const std::uint32_t word : Words()) passed.push_back(static_cast<int>(word >> 24));
        return passed;
    };
    using Leds = std::vector<int>;
    using Scope = void (*)(const LedTransport::Action&);
    const struct {
        const char* name;
        std::function<void(bool)> take;
        Leds passed;
        Scope scope;
    } cases[] = {
        {"freeze hail",
         [](bool on) { Owners::FreezeHailActive = on; },
         {Strip7, Strip8, Button, Reader},
         nullptr},
        {"mystery consortium",
         [](bool on) {
             Owners::MysteryConsortiumActive = on;
             Owners::MysteryConsortiumUpgradeSquares = {Square7};
         },
         {Strip7, Button, Reader},
         nullptr},
        {"the same, with the properties left",
         [](bool on) { Owners::MysteryConsortiumActive = Owners::MysteryConsortiumKeepPropertyLights = on; },
         {Strip7, Strip8, Button, Reader},
         nullptr},
        {"alien abduction",
         [](bool on) { Owners::AlienAbductionActive = on; },
         {Strip7, Strip8, Button, Reader},
         LedTransport::WriteAlienAbduction},
        {"sky deed",
         [](bool on) { Owners::SkyDeedActive = on; },
         {Strip7, Strip8, Button, Reader},
         LedTransport::WriteSkyDeed},
        {"charge convergence",
         [](bool on) {
             Owners::ChargeConvergenceActive = Owners::ChargeConvergenceIncludesProperties = on;
             Owners::ChargeConvergenceSquares = {Square7};
         },
         {8, Button, Reader},
         LedTransport::WriteChargeConvergence},
        {"wheel", [](bool on) { Owners::WheelFill.Active = on; }, {Strip7, Strip8, Button, Reader}, nullptr},
        {"adventure",
         [](bool on) { Owners::AdventureShow.Active = on; },
         {Strip7, Strip8, Button, Reader},
         nullptr},
        {"winner",
         [](bool on) { LedTransport::WinnerDisplayActive = on; },
         {Button, Reader},
         LedTransport::WriteWinner},
        {"light test", [](bool on) { LedTransport::DiagnosticMode = on; }, {}, LedTransport::DiagnosticWrite},
    };
    EXPECT_EQ(passing(), leds);
    for (const auto& c : cases) {
        c.take(true);
        EXPECT_EQ(passing(), c.passed) << c.name;
        if (c.scope) {
            c.scope([&] {
                c.scope([] {});
                EXPECT_EQ(passing(), leds) << c.name;
            });
            EXPECT_THROW(c.scope([] { throw std::runtime_error("in the scope"); }), std::runtime_error);
            EXPECT_EQ(passing(), c.passed) << c.name << " after an error in its scope";
        }
        c.take(false);
    }
    EXPECT_EQ(passing(), leds);
}

TEST_F(LedTest, WhatIsHeldBackIsKnownAllTheSame) {
    Owners::FreezeHailActive = true;
    lights.SetColor(7, Path::Gold);
    EXPECT_TRUE(Sent().empty());
    LedTransport::WriteFreezeHailFrame({{7, Path::IceBlue}});
    EXPECT_EQ(Words(), Words32{0x0766CCFF});
    Owners::FreezeHailActive = false;
    const int led = 7;
    lights.RestoreKnownColors({&led, 1});
    EXPECT_EQ(Words(), Words32{0x07FFD24A}) << "the game's colour, not the hail's";

    RuntimeShutdown::OnQuitting();
    lights.SetColor(7, Path::Red);
    EXPECT_EQ(LedStateStore::Instance().GetColor(7), Path::Red);
    EXPECT_TRUE(Sent().empty());
}

TEST_F(LedTest, EffectsArePackedForTheBoard) {
    const auto build = [](EffectType type, const LedTransport::EffectRange& range, int intervalMs,
                          const LedTransport::EffectValues& values = {}) {
        return Extra(LedTransport::BuildEffectSpec(type, 0, range, Path::White, intervalMs, values));
    };
    EXPECT_EQ(LedTransport::BuildParam1(3, {.ledStart = 5, .repeat = 2}), 0x30800045u);
    EXPECT_EQ(LedTransport::BuildParam1(9, {.ledStart = 10,
                                            .ledCount = 36,
                                            .ledType = LedType::PropertyOwner,
                                            .retain = true,
                                            .clockwise = false}),
              0x9005290Au);
    EXPECT_EQ(LedTransport::BuildParam1(0, {.ledCount = 0, .repeat = 100}), 63u << 22);
    EXPECT_EQ(LedTransport::BuildParam1(0, {.ledCount = 64, .repeat = -1}), 0u);

    EXPECT_EQ(build(EffectType::Breath, {}, 2600, {.minBrightness = 35}), (Words32{0x23FFFFFF, 2600}));
    EXPECT_EQ(build(EffectType::Breath, {.ledType = LedType::PropertyLevel}, 2600),
              (Words32{0x121212, 2600}));
    EXPECT_EQ(build(EffectType::Rainbow, {.ledType = LedType::PropertyOwner}, 70000), Words32{0x2A00FFFF});
    EXPECT_EQ(build(EffectType::Rainbow, {}, -5), Words32{0xFF000000});
    EXPECT_EQ(build(EffectType::Marquee, {}, 100, {.dutyPct = 3, .accelMs = -20}),
              (Words32{0x03FFFFFF, 0xFFEC0064}));
    EXPECT_EQ(build(EffectType::Expand, {}, 90, {.minBrightness = 8}), (Words32{0x08FFFFFF, 90}));
    EXPECT_EQ(build(EffectType::Blink, {}, 340, {.dutyPct = 53}), (Words32{0xFFFFFF, 340 | 53 << 16, 0}));
    EXPECT_EQ(build(EffectType::Blink, {.ledType = LedType::Property}, 340, {.color2 = Path::White}),
              (Words32{0x2A2A2A, 340 | 50 << 16, 0x2A2A2A}));
    EXPECT_EQ(build(EffectType::Fade, {}, 340, {.minBrightness = 1, .fadeMode = 2}),
              (Words32{0x01FFFFFF, 340 | 2 << 16}));
    EXPECT_EQ(build(EffectType::Burst, {}, 60, {.radius = 4}), (Words32{0x04FFFFFF, 60 | 400 << 16}));
    EXPECT_EQ(build(EffectType::Level, {.ledType = LedType::Property}, 0, {.fromLevel = 1, .toLevel = 3}),
              (Words32{0x121212, 1 | 3 << 8}));
    EXPECT_THROW(build(EffectType::Fill, {}, 100), std::invalid_argument);
    EXPECT_THROW(build(EffectType::Twinkle, {}, 100), std::invalid_argument);
}

TEST_F(LedTest, FillAndTwinkleRefuseWhatTheBoardWouldNotTake) {
    using Frames = std::vector<LedTransport::Keyframe>;
    const auto fill = [](int periodMs, const Frames& frames) {
        return Extra(LedTransport::BuildFillEffectSpec(0, {}, periodMs, frames, true, false));
    };
    const Frames good = {{0, Path::Red}, {128, Path::Blue}, {255, Path::White}};
    EXPECT_EQ(fill(1000, good), (Words32{1000 | 1 << 17, 0x00FF1E1E, 0x803366FF, 0xFFFFFFFF}));
    EXPECT_NO_THROW(fill(33, good));
    EXPECT_NO_THROW(fill(65535, good));
    EXPECT_THROW(fill(32, good), std::out_of_range);
    EXPECT_THROW(fill(65536, good), std::out_of_range);
    EXPECT_THROW(fill(1000, {}), std::invalid_argument);
    EXPECT_THROW(fill(1000, Frames(9)), std::invalid_argument);
    EXPECT_THROW(fill(1000, {{10, {}}, {5, {}}}), std::invalid_argument);
    EXPECT_THROW(fill(1000, {{0, {}}, {0, {}}}), std::invalid_argument);

    const std::vector<RGBColor> nine(9);
    EXPECT_THROW(effects.StartTwinkle(500, nine), std::invalid_argument);
    EXPECT_EQ(effects.StartTwinkle(500, std::span(nine).first(1)), 0) << "the refused one took no slot";
    EXPECT_TRUE(effects.IsLedAnimated(34));
    EXPECT_FALSE(effects.IsLedAnimated(35));

    FirmwareCompatibility::SetConnectedVersions("", "");
    EXPECT_EQ(effects.StartFill(0, 36, LedType::Square, 1000, good), -1);
    const auto spec = LedTransport::BuildFillEffectSpec(0, {}, 1000, good);
    Sent();
    ExpectLog("[LED] FILL unavailable for the connected firmware pair");
    EXPECT_EQ(LedTransport::StartEffect(spec), 0);
    EXPECT_TRUE(Sent().empty());
}

TEST_F(LedTest, SlotsGoRound) {
    const auto start = [&](int square) { return effects.StartBlink(square, Path::Red, Off, 500); };
    for (int slot = 0; slot < 10; ++slot) EXPECT_EQ(start(slot), slot);
    EXPECT_EQ(Sent().back().effect_start().effects(0).param1() >> 28, 9u);
    ExpectLog("[Lighting] No free LED hardware actor.");
    EXPECT_EQ(start(20), -1);

    const LedEffect eighth(8);
    effects.Stop(2);
    effects.Stop(8);
    EXPECT_FALSE(eighth.IsCurrent());
    EXPECT_EQ(effects.GetActorGeneration(8), -1);
    EXPECT_EQ(start(20), 2);
    EXPECT_EQ(start(21), 8);
    Sent();
    eighth.Stop();
    EXPECT_TRUE(Sent().empty()) << "a late stop hit the effect that has the slot now";
    EXPECT_TRUE(effects.IsLedAnimated(21));

    effects.StopAll();
    EXPECT_EQ(Sent().at(0).effect_stop().actor_ids_size(), 10);
    EXPECT_FALSE(effects.IsLedAnimated(21));
}

TEST_F(LedTest, AStopRestoresWhatTheEffectCovered) {
    lights.SetMany({{34, Path::Gold}, {35, Path::Red}});
    const int breath = effects.StartBreathPath(34, 3, Path::White, 1000);
    const int strip = effects.StartPropertyOwnerBlink(0, Path::Red, Off, 500);
    const int group = effects.StartPropertyGroupBlink(0, Path::Red, Off, 500);
    const int square = effects.StartBlink(0, Path::Red, Off, 500);
    effects.StopActorsAffectingLed(Addressing::PropertyOwnerLed(0));
    EXPECT_EQ(effects.GetActorGeneration(strip), -1);
    EXPECT_EQ(effects.GetActorGeneration(group), -1);
    EXPECT_GE(effects.GetActorGeneration(square), 0);
    Sent();
    effects.Stop(breath);
    EXPECT_EQ(Words(), (Words32{0x22FFD24A, 0x23FF1E1E, 0x00000000}));
}

// A slot whose effect never reached the board would keep its lights from being restored.
TEST_F(LedTest, AnEffectThatIsHeldBackTakesNoSlot) {
    Owners::WheelFill.Active = true;
    Owners::WheelFill.WriteDepth = 1;
    EXPECT_EQ(effects.StartBlink(3, Path::Red, Off, 500), -1);
    EXPECT_FALSE(effects.IsLedAnimated(3));
    EXPECT_GE(effects.StartPropertyOwnerBlink(3, Path::Red, Off, 500), 0);
    Owners::WheelFill = {};

    const std::pair<bool*, void (*)(const LedTransport::Action&)> owners[] = {
        {&Owners::FreezeHailActive, nullptr},
        {&Owners::MysteryConsortiumActive, nullptr},
        {&Owners::SkyDeedActive, LedTransport::WriteSkyDeed},
        {&LedTransport::WinnerDisplayActive, LedTransport::WriteWinner}};
    for (const auto& [active, scope] : owners) {
        *active = true;
        EXPECT_EQ(effects.StartBlink(3, Path::Red, Off, 500), -1);
        int own = -1;
        if (scope) scope([&] { own = effects.StartBlink(3, Path::Red, Off, 500); });
        EXPECT_EQ(own >= 0, scope != nullptr);
        *active = false;
    }

    board.takes = false;
    EXPECT_GE(effects.StartBlink(3, Path::Red, Off, 500), 0) << "lost on the way: it is started anew later";
}

TEST_F(LedTest, TheOldToolDimsAndAsksFewOwners) {
    LedTool::SendRequestLedCtrl(Words32(45, 0x42FFFFFF));
    auto sent = Sent();
    ASSERT_EQ(sent.size(), 3u);
    EXPECT_EQ(sent[0].led_ctrl().leds(0), 0x422A2A2Au);
    EXPECT_TRUE(sent[0].led_ctrl().refresh());

    LedTransport::DiagnosticMode = true;
    Owners::FreezeHailActive = true;
    LedTool::SendRequestLedCtrl({0x05FFFFFF, 0xFAFFFFFF});
    EXPECT_EQ(Words(), Words32{0xFAFFFFFF});
    LedTransport::DiagnosticMode = Owners::FreezeHailActive = false;

    LedTool::TestAllPropertyLeds(1, 1);
    const auto words = Words();
    ASSERT_EQ(words.size(), 180u);
    EXPECT_EQ(words[0], 0x4233DA00u);
    EXPECT_EQ(words[20], 0x56FFFFFFu) << "the fifth colour is white";
}

TEST(LedRunningEffects, AreReadBack) {
    using Info = LedRunningEffectInfo;
    const auto blink =
        Info::FromProtocol(EffectType::Blink, 0x30800045, true, {0xFF1E1E, 340 | 53 << 16, 0xFF});
    EXPECT_EQ(blink.ToLogString(),
              "ActorId=3, Type=Blink, LedType=Square, Start=5, Count=1, Direction=True, Repeat=2, "
              "Retain=False, Single=False");
    EXPECT_EQ(blink.FormatEffectParams(), "color1=#FF1E1E, period=340ms, duty=53%, color2=#0000FF");
    EXPECT_EQ(blink.FormatExtra(), "[0x00FF1E1E, 0x00350154, 0x000000FF]");
    EXPECT_FALSE(Info::FromProtocol(EffectType::Breath, 12u << 28, true, {}).HasValidActorId());

    const std::tuple<EffectType, Words32, const char*> cases[] = {
        {EffectType::Breath, {}, "N/A"},
        {EffectType::Breath, {0x23FFFFFF, 2600}, "min=35, color=#FFFFFF, period=2600ms"},
        {EffectType::Rainbow, {0x0000FFFF}, "period=65535ms, brightness=255"},
        {EffectType::Marquee, {0x03FFFFFF, 0xFFEC0064}, "duty=3, color=#FFFFFF, accel=-20ms, speed=100ms"},
        {EffectType::Expand, {0x08FFFFFF}, "min=8, color=#FFFFFF"},
        {EffectType::Burst, {0x04FFFFFF, 60 | 400 << 16}, "radius=4, color=#FFFFFF, fade=400ms, speed=60ms"},
        {EffectType::Level, {0x121212, 1 | 3 << 8}, "color=#121212, from=1, to=3"},
        {EffectType::Fill, {1000 | 1 << 17, 0, 0}, "period=1000ms, uniform=1, step=0, keyframes=2"},
        {EffectType::Twinkle, {500, 0}, "interval=500ms, colors=1, fixedSquares=20"},
    };
    for (const auto& [type, extra, text] : cases) {
        EXPECT_EQ(Info::FromProtocol(type, 0, true, extra).FormatEffectParams(), text);
    }
}

}  // namespace
}  // namespace Zantor
