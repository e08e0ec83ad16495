#include <gtest/gtest.h>

#include "engine/render/Sprite.h"
#include "ui/widgets/PlotCardInnerFrames.h"

namespace Zantor {
namespace {

TEST(CardFramesTest, GivesEdgesInShareOfTheCard) {
    const auto sprite = [](const char* name) {
        return engine::Sprite::FromTexture(engine::Texture::White(), name);
    };
    engine::Vector3 edges(9);
    EXPECT_TRUE(PlotCardInnerFrames::TryGetBottomEdges(sprite("plot_lundun").get(), edges));
    EXPECT_FLOAT_EQ(edges.x, 63 / 981.0f);
    EXPECT_FLOAT_EQ(edges.y, 918 / 981.0f);
    EXPECT_FLOAT_EQ(edges.z, 1 - 1539 / 1604.0f);
    EXPECT_FALSE(PlotCardInnerFrames::TryGetBottomEdges(sprite("bg_lundun").get(), edges));
    EXPECT_EQ(edges, engine::Vector3(0));
    EXPECT_FALSE(PlotCardInnerFrames::TryGetBottomEdges(nullptr, edges));
}

}  // namespace
}  // namespace Zantor
