// Lights and sparks that lie on cards and pictures.
#include "engine/animation/SkeletonGraphic.h"
#include "engine/assets/Catalogue.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "support/Harness.h"
#include "ui/effects/UIEventArtworkFx.h"
#include "ui/effects/UIHackerRabbitCardEffect.h"
#include "ui/effects/UIPlotUpgradeFx.h"
#include "ui/effects/UISelectGameArtworkFx.h"
#include "ui/effects/UIUltimateCardShadow.h"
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

    static std::shared_ptr<engine::Sprite> Card(const std::string& name) {
        return engine::Catalogue::Load<engine::Sprite>("Assets/Arts/UI/cards/" + name + ".png").Result();
    }
    static engine::Rect BoxOf(const engine::Mesh& mesh) {
        engine::Vector2 low(1e9f), high(-1e9f);
        for (const std::uint32_t corner : mesh.triangles) {
            low = glm::min(low, mesh.vertices[corner].position);
            high = glm::max(high, mesh.vertices[corner].position);
        }
        return {low.x, low.y, high.x - low.x, high.y - low.y};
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
        image.SetSprite(Card(name));
        UIUltimateCardSpine::Sync(&image);
        StepFor(0.2);
    };
    auto& image = card->Add<engine::Image>();
    card->GetTransform().SetSize({1000, 468});
    image.SetKeepAspect(true);
    show(image, "dache");
    EXPECT_TRUE(card->Children().empty());

    // As large as its picture, which keeps its ratio in a wide cell: 300 x 420, with some air around it.
    for (const char* name : {"card_superskip", "card_movezhadan", "card_laicai", "card_systembug"}) {
        show(image, name);
        auto* living = card->GetInChildren<engine::SkeletonGraphic>();
        ASSERT_TRUE(living) << name;
        EXPECT_TRUE(image.DrawnMesh().IsEmpty()) << name;
        const engine::Rect box = BoxOf(living->DrawnMesh());
        EXPECT_NEAR(box.x, -162, 12) << name;
        EXPECT_NEAR(box.Right(), 162, 12) << name;
        EXPECT_NEAR(box.y, -212, 2) << name;
        EXPECT_FALSE(card->GetInChildren<UIUltimateCardShadow>()->DrawnMesh().IsEmpty()) << name;
    }
    image.SetDrawnAlpha(0.5f);
    Step();
    EXPECT_EQ(card->GetInChildren<engine::SkeletonGraphic>()->Color().a, 0.5f);
    EXPECT_EQ(card->GetInChildren<UIUltimateCardShadow>()->Color().a, 0.5f);

    show(image, "dache");
    EXPECT_FALSE(card->GetInChildren<engine::SkeletonGraphic>());
    EXPECT_FALSE(card->GetInChildren<UIUltimateCardShadow>());
    EXPECT_EQ(image.DrawnMesh().VertexCount(), 4);
}

// The figure holds the card, shows it from both sides, and turns it.
TEST_F(CardLightTest, GreatCardsLiveInTheHandsOfFigures) {
    auto sprite = Card("card_laicai");
    const auto data = engine::SkeletonData::Parse(
        R"({"stands": [174, 468], "parts": [{"name": "card", "joint": [0, 468], "pictures": [
            {"name": "card", "box": [0, 0, 348, 468]}, {"name": "back", "box": [0, 0, 348, 468]}]}]})",
        [&](const std::string&) { return sprite; });
    auto& figure = card->Add<engine::SkeletonGraphic>();
    figure.SetFits(false);
    figure.SetData(data);
    UIUltimateCardSpine::SyncSpine(&figure, sprite);
    figure.Figure()->Change(0).turn = 90;
    Step();
    const auto* children = &card->Children();
    ASSERT_EQ(children->size(), 2u);
    auto& living = *children->at(1)->Get<engine::SkeletonGraphic>();
    EXPECT_TRUE(figure.DrawnMesh().IsEmpty());
    const engine::Rect box = BoxOf(living.DrawnMesh());
    EXPECT_NEAR(box.x, -174 - 456, 12);  // it lies on its side
    EXPECT_NEAR(box.Right(), -174 - 22, 2);
    EXPECT_NEAR(box.height, 324, 24);

    figure.Figure()->SetPicture("card", "back");
    Step();
    EXPECT_FALSE(living.Object().IsActiveSelf());
    EXPECT_EQ(figure.DrawnMesh().VertexCount(), 4);
    figure.Figure()->SetPicture("card", "card");
    Step();
    EXPECT_TRUE(living.Object().IsActiveSelf());
    EXPECT_TRUE(figure.DrawnMesh().IsEmpty());
    UIUltimateCardSpine::SyncSpine(&figure, Card("dache"));
    Step();
    EXPECT_FALSE(living.Object().IsActiveSelf());
    EXPECT_EQ(figure.DrawnMesh().VertexCount(), 4);
}

TEST_F(CardLightTest, GreatCardsCanBeLoadedAhead) {
    auto& owner = card->Add<engine::Image>();
    const auto loading = owner.StartRoutine(UIUltimateCardSpine::Prewarm(card));
    ASSERT_TRUE(StepUntil(10, [&] { return !loading.IsRunning(); }));
    const auto told = std::ranges::count_if(Logged(), [](const engine::LogLine& line) {
        return line.text.find("[LoadingTiming.UltimateCard]") != std::string::npos;
    });
    EXPECT_EQ(told, 4);
}

// In the game that card lives instead.
TEST_F(CardLightTest, OnlyDesignersSeeTheHackersCardGlow) {
    auto& image = card->Add<engine::Image>();
    image.SetSprite(Card("card_systembug"));
    const auto glows = [&] {
        UIHackerRabbitCardEffect::Sync(&image);
        Step();
        return !card->Children().empty();
    };
    EXPECT_FALSE(glows());
    UIHackerRabbitCardEffect::SetDesigning(true);
    EXPECT_TRUE(glows());
    image.SetSprite(Card("card_laicai"));
    EXPECT_FALSE(glows());
    image.SetSprite(Card("card_systembug"));
    EXPECT_TRUE(glows());
    UIHackerRabbitCardEffect::SetDesigning(false);
    EXPECT_FALSE(glows());
}

}  // namespace
}  // namespace Zantor
