/*
 * Checks the masks that tell where a picture has water, from 0 on land to 1 in open water. A mask
 * is made of regions, some of them holes, and sampled at places from 0 to 1 counted from the lower
 * left. The first test builds one by hand, the second asks for those of known pictures.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "ui/effects/UIPlotWaterMask.h"

namespace Zantor {
namespace {

using engine::Vector2;
using Mask = UIPlotWaterMask;

Vector2 TexelAt(int column, int row) {
    return {(static_cast<float>(column) + 0.5f) / Mask::Width,
            (static_cast<float>(row) + 0.5f) / Mask::Height};
}

TEST(WaterMaskTest, WaterFadesInFromEveryShore) {
    // The lower half of the picture, with an island that lies in it.
    const Mask::Region water{{{0, 0}, {1, 0}, {1, 0.5f}, {0, 0.5f}}};
    const Mask::Region island{{{0.25f, 0.125f}, {0.5f, 0.125f}, {0.5f, 0.25f}, {0.25f, 0.25f}}, true};
    const Mask mask({water, island});
    // The fade lies on the water side and takes three texels. Row 287 is the last below the shore
    // and gives 39; row 288 is land and gives 0.
    const float steps[] = {255, 255, 215, 127, 39, 0, 0};
    for (int i = 0; i < 7; ++i) {
        EXPECT_NEAR(mask.Sample(TexelAt(900, 283 + i)) * 255, steps[i], 0.01f)
            << "from below to the shore, " << i;
        EXPECT_NEAR(mask.Sample(TexelAt(251 + i, 100)) * 255, steps[i], 0.01f) << "to the island, " << i;
    }
    EXPECT_EQ(mask.Bounds(), (engine::Rect{0, 0, 1, 0.5f}));
    // Beyond the picture it is dry, even right beside water at its edge.
    EXPECT_EQ(mask.Sample({-0.01f, 0.1f}), 0);
    EXPECT_EQ(mask.Sample({0.9f, 1.01f}), 0);
}

TEST(WaterMaskTest, KnowsTheWatersOfEachLook) {
    struct Case {
        const char* artwork;
        bool alternate;
        float water;  // at the lower left, -1 for a picture without any
    } const cases[] = {{"bg_daban", false, 1},   {"bg_qidian", false, 0}, {"bg_beijing", false, -1},
                       {"bg_daban", true, -1},   {"bg_manila", true, 0},  {"bg_manila", false, -1},
                       {"bg_mengmai", false, 1}, {"bg_maiami", true, 0}};
    for (const Case& c : cases) {
        const auto mask = Mask::Create(c.artwork, c.alternate);
        // -1 means that there is no mask; 0 means one that is dry at this place.
        EXPECT_EQ(mask ? mask->Sample({0.05f, 0.05f}) : -1, c.water) << c.artwork << ' ' << c.alternate;
    }
    const engine::Rect strip = Mask::Create("bg_qidian", false)->Bounds();
    EXPECT_FLOAT_EQ(strip.x, 1037 / 1672.0f);
    EXPECT_FLOAT_EQ(strip.Right(), 1334 / 1672.0f);
    // Regions are drawn in pixels from the top of a 1672 by 941 picture, so a lower edge at 648
    // lies at 1 - 648 / 941, about 0.31, from below.
    EXPECT_FLOAT_EQ(strip.y, 1 - 648 / 941.0f);
}

}  // namespace
}  // namespace Zantor
