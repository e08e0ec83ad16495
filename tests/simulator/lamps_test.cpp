// The board's lamps: what is written, and how long the effects last.
#include "simulator/Lamps.h"

#include "simulator/Table.h"

using namespace Zantor::Protocol;
using simulator::Lamps;
using simulator::Rgb;

namespace {

constexpr Rgb Red{255, 0, 0}, Blue{0, 0, 255}, Dark{};

std::uint32_t Param(int slot, int start, int count, int repeat, int group = 0, bool clockwise = true) {
    return static_cast<std::uint32_t>(slot << 28 | repeat << 22 | !clockwise << 16 | group << 12 |
                                      count << 6 | start);
}

EffectSpec Spec(EffectSpec::EffectType type, std::uint32_t param,
                std::initializer_list<std::uint32_t> words) {
    EffectSpec spec;
    spec.set_type(type);
    spec.set_param1(param);
    for (std::uint32_t word : words) spec.add_extra(word);
    return spec;
}

void Write(Lamps& lamps, std::initializer_list<std::uint32_t> words, bool refresh = true) {
    LedCtrlRequest request;
    for (std::uint32_t word : words) request.add_leds(word);
    lamps.Write(request.leds(), refresh);
}

TEST(Lamps, WaitForTheRefresh) {
    Lamps lamps;
    Write(lamps, {0x05FF0000, 0x060000FF}, false);
    EXPECT_EQ(lamps.Colors(0)[5], Dark);
    Write(lamps, {0x050000FF});
    EXPECT_EQ(lamps.Colors(0)[5], Blue);
    EXPECT_EQ(lamps.Colors(0)[6], Blue);
    Write(lamps, {0xFFFF0000});
    EXPECT_EQ(lamps.Colors(0)[254], Red);
}

// The app waits for an effect by reckoning how long it lasts, with a little to spare: it must be over by
// then, and not long before.
TEST(Lamps, EffectsLastAsLongAsTheAppReckons) {
    struct {
        EffectSpec spec;
        double estimate, margin;
    } cases[] = {
        {Spec(EffectSpec::BLINK, Param(0, 3, 1, 2), {0xFF0000, 340 | 53 << 16, 0}), 0.86, 0.18},
        {Spec(EffectSpec::EXPAND, Param(0, 3, 7, 1), {0xFF0000, 129}), 1.083, 0.18},
        {Spec(EffectSpec::EXPAND, Param(0, 3, 4, 2), {0xFF0000, 5}), 0.34, 0.18},
        {Spec(EffectSpec::MARQUEE, Param(0, 3, 3, 1), {0x03FF0000, 100}), 0.55, 0.25},
        {Spec(EffectSpec::MARQUEE, Param(0, 3, 3, 1), {0x03FF0000, 30}), 0.35, 0.25},
        {Spec(EffectSpec::MARQUEE, Param(0, 3, 3, 1), {0x03FF0000, 100 | 0xFFECu << 16}), 0.49, 0.25},
        {Spec(EffectSpec::BURST, Param(0, 3, 1, 1), {0x04FF0000, 60 | 400 << 16}), 0.84, 0.2},
    };
    for (auto& c : cases) {
        simulator::Effect effect(c.spec, 10);
        EXPECT_NEAR(effect.EndsAt() - 10, c.estimate - c.margin, 0.011) << c.spec.ShortDebugString();
    }
    EXPECT_GT(simulator::Effect(Spec(EffectSpec::BREATH, Param(0, 3, 1, 0), {0xFF0000, 900}), 0).EndsAt(),
              1e9);
}

TEST(Lamps, EffectsOnTheirWay) {
    struct {
        const char* what;
        EffectSpec spec;
        double time;
        std::map<int, Rgb> shows;
    } cases[] = {
        {"blink, first",
         Spec(EffectSpec::BLINK, Param(0, 3, 1, 0), {0xFF0000, 1000 | 50 << 16, 0xFF}),
         0.4,
         {{3, Red}}},
        {"blink, second",
         Spec(EffectSpec::BLINK, Param(0, 3, 1, 0), {0xFF0000, 1000 | 50 << 16, 0xFF}),
         0.6,
         {{3, Blue}}},
        {"breath at its top",
         Spec(EffectSpec::BREATH, Param(0, 3, 1, 0), {0x33FF0000, 1000}),
         0.5,
         {{3, Red}}},
        {"breath at its bottom",
         Spec(EffectSpec::BREATH, Param(0, 3, 1, 0), {0x33FF0000, 1000}),
         1.0,
         {{3, {51, 0, 0}}}},
        {"expand over the start",
         Spec(EffectSpec::EXPAND, Param(0, 35, 3, 1), {0xFF0000, 100}),
         0.15,
         {{35, Red}, {0, Red}, {1, Dark}}},
        {"the other way",
         Spec(EffectSpec::EXPAND, Param(0, 0, 3, 1, 0, false), {0xFF0000, 100}),
         0.15,
         {{0, Red}, {35, Red}, {34, Dark}}},
        {"running light",
         Spec(EffectSpec::MARQUEE, Param(0, 10, 6, 1), {0x01FF0000, 100}),
         0.25,
         {{11, Dark}, {12, Red}, {13, Dark}}},
        {"owner strip only",
         Spec(EffectSpec::BLINK, Param(0, 1, 1, 0, 2), {0xFF0000, 1000 | 50 << 16, 0}),
         0.1,
         {{69, Dark}, {71, Red}, {1, Dark}}},
        {"levels only",
         Spec(EffectSpec::BLINK, Param(0, 1, 1, 0, 3), {0xFF0000, 1000 | 50 << 16, 0}),
         0.1,
         {{69, Red}, {71, Dark}, {73, Red}}},
        {"three stars",
         Spec(EffectSpec::LEVEL, Param(0, 1, 1, 1, 1), {0xFF0000, 1 | 3 << 8}),
         5,
         {{69, Red}, {70, Red}, {72, Red}, {73, Dark}}},
        {"keyframes in steps",
         Spec(EffectSpec::FILL, Param(0, 4, 1, 0), {1000 | 3 << 16, 0x00FF0000, 0x800000FF}),
         0.7,
         {{4, Blue}}},
        {"keyframes blended",
         Spec(EffectSpec::FILL, Param(0, 4, 1, 0), {1000 | 2 << 16, 0x00FF0000, 0x800000FF}),
         0.25,
         {{4, {128, 0, 128}}}},
        {"burst",
         Spec(EffectSpec::BURST, Param(0, 0, 1, 1), {0x02FF0000, 100 | 400 << 16}),
         0.15,
         {{35, Red}, {1, Red}, {2, Dark}}},
        {"burst at its end",
         Spec(EffectSpec::BURST, Param(0, 0, 1, 1), {0x02FF0000, 100 | 400 << 16}),
         9,
         {{35, Dark}, {0, Dark}}},
        {"twinkle", Spec(EffectSpec::TWINKLE, 0, {200, 0xFF0000}), 1, {{0, Red}, {34, Red}, {1, Dark}}},
        {"twinkle for a day", Spec(EffectSpec::TWINKLE, 0, {200, 0xFF0000}), 86400, {{0, Red}, {1, Dark}}},
    };
    for (auto& c : cases) {
        Lamps lamps;
        ASSERT_TRUE(lamps.Start(c.spec, 0));
        for (auto& [address, color] : c.shows)
            EXPECT_EQ(lamps.Colors(c.time)[address], color) << c.what << ' ' << address;
    }
}

// Nobody cleans up behind an effect: a restore that the app forgets is seen.
TEST(Lamps, WhatAnEffectShowedLastStays) {
    Lamps lamps;
    Write(lamps, {0x030000FF});
    lamps.Start(Spec(EffectSpec::EXPAND, Param(4, 2, 3, 1), {0xFF0000, 100}), 0);
    EXPECT_TRUE(lamps.StopEnded(0.29).empty());
    EXPECT_EQ(lamps.StopEnded(0.31), std::vector<int>{4});
    EXPECT_EQ(lamps.Colors(5)[3], Red);
    Write(lamps, {0x030000FF});
    EXPECT_EQ(lamps.Colors(5)[3], Blue);
    EXPECT_FALSE(lamps.Start(Spec(EffectSpec::BREATH, 0xA0000043, {}), 0)) << "there is no slot 10";
}

// An effect over a whole property is dimmed like its owner strip, which is too little for the stars.
TEST(Lamps, AreSeenInTheirHue) {
    simulator::TableView table;
    const int star = simulator::PropertyBegin, strip = star + simulator::OwnerStrip;
    for (const int lamp : {star, strip}) table.lamps[static_cast<std::size_t>(lamp)] = {42, 21, 0};
    EXPECT_EQ(table.Seen(star), (Rgb{255, 128, 0}));
    EXPECT_EQ(table.Seen(strip), (Rgb{252, 126, 0}));
}

TEST(Lamps, AreToldInWords) {
    Lamps lamps;
    Write(lamps, {0x030000FF, 0x040000FF});
    lamps.Start(Spec(EffectSpec::BLINK, Param(0, 8, 1, 0), {0xFF0000, 1000 | 50 << 16, 0}), 0);
    lamps.Start(Spec(EffectSpec::FILL, Param(1, 10, 2, 0), {1000 | 2 << 16, 0x00FF0000, 0x800000FF}), 0);
    lamps.Start(Spec(EffectSpec::TWINKLE, Param(2, 0, 36, 0), {200, 0x0000FF}), 0);
    lamps.Start(Spec(EffectSpec::RAINBOW, Param(3, 20, 3, 0), {1000 | 255u << 24}), 0);
    EXPECT_EQ(lamps.Describe(),
              "blink 8 FF0000; fill 10-11 FF0000; twinkle 0-35 0000FF; rainbow 20-22; 3-4 0000FF");
}

}  // namespace
