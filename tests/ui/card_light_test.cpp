// Lights and sparks that lie on cards and pictures.
#include "engine/animation/SkeletonGraphic.h"
#include "engine/assets/Catalogue.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "support/Harness.h"
#include "ui/effects/UIEventArtworkFx.h"
#include "ui/effects/UIPlotUpgradeFx.h"
#include "ui/effects/UISelectGameArtworkFx.h"
#include "ui/effects/UIUltimateCardSpine.h"

namespace Zantor {
namespace {

class CardLightTest : public engine::EngineTest {
protected:
    CardLightTest() {
        engine::SceneObject& canvas = engine::Scene::App().CreateRect("canvas");
        canvas.Add<engine::Canvas>();
        card = &engine::Scene::App().CreateRect("card", &canvas);
        card->GetTransform().SetSize({300, 500});
    }

    engine::SceneObject* card;
};

TEST_F(CardLightTest, ARisenCardFlaresUpOnceHoweverOftenItRises) {
    UIPlotUpgradeFx::Stop(*card);
    UIPlotUpgradeFx::Play(*card);
    StepFor(0.6);
    UIPlotUpgradeFx::Play(*card);
    ASSERT_EQ(card->Children().size(), 1u);
    auto& flash = *card->GetInChildren<UIPlotUpgradeFx>();
    StepFor(0.6);
    EXPECT_TRUE(flash.Object().IsActiveSelf());
    EXPECT_GT(flash.DrawnMesh().VertexCount(), 26);  // there are stars beside the foot's glow
    StepFor(0.4);
    EXPECT_FALSE(flash.Object().IsActiveSelf());
}

TEST_F(CardLightTest, LightStaysOnThePictureAndEndsSoftly) {
    UISelectGameArtworkFx::Attach(*card, 0, {0, 0.5f}, {1, 1});
    UISelectGameArtworkFx::Attach(*card, 2);
    ASSERT_EQ(card->Children().size(), 1u);
    StepFor(0.5);
    auto& light = *card->GetInChildren<UISelectGameArtworkFx>();
    const engine::Rect rect = light.GetTransform().LocalRect();
    EXPECT_EQ(rect.height, 250);
    int bright = 0;
    for (const engine::Vertex& vertex : light.DrawnMesh().vertices) {
        const bool inside = vertex.position.x > rect.x && vertex.position.x < rect.Right() &&
                            vertex.position.y > rect.y && vertex.position.y < rect.Top();
        if (!inside) EXPECT_EQ(vertex.color.a, 0);
        bright += vertex.color.a > 60;
    }
    EXPECT_GT(bright, 100);
}

TEST_F(CardLightTest, EventsSparkleOnlyWhereTheirPictureIs) {
    auto& image = card->Add<engine::Image>();
    // 100 x 100 of which only the right half is there, in the middle of a high card.
    image.SetSprite(
        engine::Sprite::Create({.texture = engine::Texture::Create(50, 100), .trimmed = {50, 0, 0, 0}}));
    image.SetKeepAspect(true);
    auto& effect = engine::Scene::App().CreateRect("effect", card).Add<UIEventArtworkFx>();
    effect.GetTransform().Stretch();
    effect.Play(0.8);
    StepFor(0.7);
    EXPECT_TRUE(effect.DrawnMesh().IsEmpty());
    int corners = 0;
    for (int i = 0; i < 20; ++i) {
        StepFor(0.1);
        for (const engine::Vertex& vertex : effect.DrawnMesh().vertices) {
            ++corners;
            EXPECT_GE(vertex.position.x, -1);
            EXPECT_LE(std::abs(vertex.position.y), 150);
        }
    }
    EXPECT_GT(corners, 500);
    image.SetEnabled(false);
    StepFor(0.1);
    EXPECT_TRUE(effect.DrawnMesh().IsEmpty());
}

TEST_F(CardLightTest, GreatCardsLiveOnTheirPicture) {
    const auto show = [&](engine::Image& image, const std::string& name) {
        image.SetSprite(
            engine::Catalogue::Load<engine::Sprite>("Assets/Arts/UI/cards/" + name + ".png").Result());
        UIUltimateCardSpine::Sync(&image);
        StepFor(0.2);
    };
    auto& image = card->Add<engine::Image>();
    card->GetTransform().SetSize({1000, 468});
    image.SetKeepAspect(true);
    show(image, "dache");
    EXPECT_TRUE(card->Children().empty());

    for (const char* name : {"card_superskip", "card_movezhadan", "card_laicai", "card_systembug"}) {
        show(image, name);
        auto* living = card->GetInChildren<engine::SkeletonGraphic>();
        ASSERT_TRUE(living) << name;
        EXPECT_EQ(living->GetTransform().Size(), engine::Vector2(348, 468)) << name;
        // What is left of the picture is black.
        for (std::uint32_t corner : image.DrawnMesh().triangles)
            EXPECT_EQ(image.DrawnMesh().vertices[corner].color.r, 0) << name;
    }
    show(image, "dache");
    EXPECT_FALSE(card->GetInChildren<engine::SkeletonGraphic>());
    EXPECT_EQ(image.DrawnMesh().VertexCount(), 4);
}

}  // namespace
}  // namespace Zantor
