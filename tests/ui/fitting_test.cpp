// Screens of any shape, languages, masks and effects of texts.
#include "engine/assets/Catalogue.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Input.h"
#include "engine/ui/Screen.h"
#include "engine/ui/StencilMask.h"
#include "engine/ui/Text.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "support/ModelTest.h"
#include "ui/widgets/LocalizedImage.h"
#include "ui/widgets/SwipeDownMenuGesture.h"
#include "ui/widgets/TMPDoubleColorOutline.h"
#include "ui/widgets/TMPOuterOutline.h"
#include "ui/widgets/TMPProjectionShadow.h"
#include "ui/widgets/TMPTextSaturation.h"
#include "ui/widgets/UIBackgroundCover.h"
#include "ui/widgets/UIBgWave.h"
#include "ui/widgets/UIImageCover.h"
#include "ui/widgets/UIMenuBackgroundFit.h"
#include "ui/widgets/UIRolePanelMask.h"
#include "ui/widgets/UISafeAreaAnchor.h"

namespace Zantor {
namespace {

using engine::Vector2;

class FittingTest : public ModelTest {
protected:
    FittingTest() { canvas.Add<engine::Canvas>(); }

    static std::shared_ptr<engine::Sprite> Picture(int width, int height, const char* name = "picture") {
        return engine::Sprite::FromTexture(engine::Texture::Create(width, height), name);
    }
    engine::SceneObject& Add(const char* name, engine::SceneObject* parent = nullptr) {
        return scene.CreateRect(name, parent ? parent : &canvas);
    }

    engine::Scene& scene = engine::Scene::App();
    engine::SceneObject& canvas = scene.CreateRect("canvas");
};

TEST_F(FittingTest, AnchorsInTheSafeArea) {
    engine::SceneObject& object = Add("title");
    engine::Transform& transform = object.GetTransform();
    auto& anchor = object.Add<UISafeAreaAnchor>();
    anchor.designAnchorMin = anchor.designAnchorMax = {0.5f, 1};
    anchor.constrainTextWidth = true;
    anchor.designWidth = 1700;
    engine::Screen::App().SetSafeArea({160, 0, 1600, 1000});
    Step();
    EXPECT_NEAR(transform.AnchorMin().x, 960 / 1920.0, 0.001);
    EXPECT_NEAR(transform.AnchorMin().y, 1000 / 1080.0, 0.001);
    EXPECT_NEAR(transform.SizeDelta().x, 1600, 0.1);
    anchor.SetEnabled(false);
    EXPECT_EQ(transform.AnchorMin(), Vector2(0.5f, 1));
    EXPECT_EQ(transform.SizeDelta().x, 1700);

    engine::Screen::App().SetSafeArea({3000, 0, 100, 100});
    anchor.designAnchorMin.x = 0.2f;
    anchor.SetEnabled(true);
    EXPECT_EQ(transform.AnchorMin(), Vector2(0.2f, 1));
    EXPECT_EQ(transform.SizeDelta().x, 1700) << "a stretched one follows its anchors";
}

TEST_F(FittingTest, MenuHoversAndItsButtonsStandStill) {
    engine::SceneObject& menu = Add("menu");
    engine::SceneObject& buttons = Add("btns", &menu);
    menu.Add<UIMenuBackgroundFit>();
    const float fitting = 1920 / 2244.0f * 1.08f;
    EXPECT_NEAR(menu.GetTransform().LocalScale().x, fitting, 0.001);
    const engine::Vector3 place = buttons.GetTransform().Position();
    StepFor(1);
    EXPECT_GT(glm::length(menu.GetTransform().AnchoredPosition()), 2);
    EXPECT_LT(glm::distance(buttons.GetTransform().Position(), place), 0.01f);

    menu.Get<UIMenuBackgroundFit>()->Destroy();
    EXPECT_LT(glm::length(menu.GetTransform().AnchoredPosition()), 0.001f);
    buttons.Add<engine::Button>();
    buttons.GetTransform().SetAnchoredPosition({1072, 0});
    menu.Add<UIMenuBackgroundFit>();
    const auto corners = buttons.GetTransform().WorldCorners();
    EXPECT_NEAR(corners[2].x, 1920 - 12, 0.5) << "no button leaves the screen";
}

TEST_F(FittingTest, CoversWhereNothingElseDoes) {
    auto& image = Add("background").Add<engine::Image>();  // 100 x 100
    image.SetSprite(Picture(4, 2));
    const auto shown = [&] {
        const auto& vertices = image.DrawnMesh().vertices;
        const auto [left, right] =
            std::ranges::minmax(vertices, {}, [](auto& vertex) { return vertex.uv.x; });
        return right.uv.x - left.uv.x;
    };
    image.Object().Add<UIBackgroundCover>();
    EXPECT_FLOAT_EQ(shown(), 0.5f);
    UIImageCover::Apply(&image);
    EXPECT_FLOAT_EQ(shown(), 0.5f) << "once, not twice";
    image.Object().Get<UIImageCover>()->Destroy();
    image.SetKeepAspect(true);
    EXPECT_FLOAT_EQ(shown(), 1);
}

TEST_F(FittingTest, RowsMoveDownAndBeginAgain) {
    engine::SceneObject& ground = Add("ground");
    std::vector<engine::Transform*> tiles;
    for (int i = 0; i < 9; ++i) {
        tiles.push_back(&Add("tile", &ground).GetTransform());
        tiles[i]->SetAnchoredPosition({i % 4 * 100, i / 4 * -186});
        tiles[i]->Object().Add<engine::Image>();
    }
    auto& wave = ground.Add<UIBgWave>();
    wave.moveSpeed = 186;
    Step(1);
    EXPECT_NEAR(tiles[0]->AnchoredPosition().y, -186, 0.01);
    EXPECT_NEAR(tiles[8]->AnchoredPosition().y, 0, 0.01);
    Step(2.5);
    EXPECT_NEAR(tiles[0]->AnchoredPosition().y, -93, 0.01);
    engine::Catalogue::Add("Assets/Arts/UI/common/sand.png", Picture(1, 1, "sand"));
    wave.SetWaveSprite("sand");
    EXPECT_EQ(tiles[5]->Object().Get<engine::Image>()->GetSprite()->Name(), "sand");
}

TEST_F(FittingTest, PictureFollowsTheLanguage) {
    auto& image = Add("picture").Add<engine::Image>();
    auto& localized = image.Object().Add<LocalizedImage>();
    const auto shown = [&] { return image.GetSprite() ? image.GetSprite()->Name() : ""; };
    localized.SetSprites(Picture(1, 1, "chinese"), Picture(1, 1, "english"));
    EXPECT_EQ(shown(), "chinese");
    Localization::SetLanguage(TextLanguage::EN);
    EXPECT_EQ(shown(), "english");

    engine::Catalogue::Add("Assets/Arts/UI/guide/step.png", Picture(1, 1, "step"));
    engine::Catalogue::Add("Assets/Arts/UI/guide/EN/step.png", Picture(1, 1, "step in English"));
    localized.SetPath(" Assets\\Arts/UI/guide/step.png ", Picture(1, 1, "fallback"));
    EXPECT_EQ(shown(), "fallback");
    Localization::SetLanguage(TextLanguage::CN);
    StepFor(0.1);
    EXPECT_EQ(shown(), "fallback") << "the English one comes too late";
    Localization::SetLanguage(TextLanguage::EN);
    StepFor(0.1);
    EXPECT_EQ(shown(), "step in English");
    Localization::SetLanguage(TextLanguage::CN);
    Localization::SetLanguage(TextLanguage::EN);
    EXPECT_EQ(shown(), "step in English") << "without loading it again";
}

TEST_F(FittingTest, SwipeFromTheTopOpensTheSettings) {
    UIPanelMgr::Instance();
    auto& gesture = Add("gesture").Add<SwipeDownMenuGesture>();
    Step();
    const auto opens = [&](float from, float to, bool cancel = false) {
        engine::Input::App().Press({500, from});
        engine::Input::App().Move({900, to});
        cancel ? engine::Input::App().Cancel() : engine::Input::App().Release();
        StepFor(0.2);
        const bool opened = GameUIMgr::Instance()->IsActive("UISetting");
        GameUIMgr::Instance()->ClosePanel("UISetting");
        return opened;
    };
    EXPECT_FALSE(opens(900, 500));
    EXPECT_FALSE(opens(1000, 951));
    EXPECT_TRUE(opens(1000, 950));
    EXPECT_TRUE(opens(1000, 500, true));
    control.SetMainProcedure(GameMainProcedure::BindPiece);
    EXPECT_FALSE(opens(1000, 500));
    gesture.onlyInPlayGame = false;
    EXPECT_TRUE(opens(1000, 500));
}

TEST_F(FittingTest, RingIsCutToThePanelsShape) {
    engine::SceneObject& panel = Add("panel");
    panel.Add<engine::Image>();
    auto& stencil = panel.Add<engine::StencilMask>();
    auto& ring = Add("quan", &panel).Add<engine::Image>();
    auto& mask = panel.Add<UIRolePanelMask>();
    mask.inset = -3;
    mask.feather = 0;
    Step();
    ASSERT_TRUE(ring.Material());
    EXPECT_FALSE(stencil.IsEnabled());
    EXPECT_EQ(ring.Material()->GetVector("_MaskRect"), engine::Vector4(-50, -50, 100, 100));
    EXPECT_EQ(ring.Material()->GetVector("_MaskUV"), engine::Vector4(0, 0, 1, 1));
    EXPECT_EQ(ring.Material()->GetFloat("_Inset"), 0);
    EXPECT_EQ(ring.Material()->GetFloat("_Feather"), 0.1f);
    mask.SetEnabled(false);
    EXPECT_EQ(ring.Material(), nullptr);
    EXPECT_TRUE(stencil.IsEnabled());
}

TEST_F(FittingTest, TextsGetLayersForAsLongAsTheEffectLasts) {
    auto& text = Add("title").Add<engine::Text>();
    text.SetText("A");
    text.SetFontSize(50);
    const std::vector<engine::Text::Layer> own{{{1, 2}, {1, 1, 1, 1}}};
    text.SetLayers(own);

    auto& block = text.Object().Add<TMPDoubleColorOutline>();
    ASSERT_EQ(text.Layers().size(), 4u);
    EXPECT_FLOAT_EQ(text.Layers()[1].offset.y, -5.685f);
    EXPECT_FLOAT_EQ(text.Layers()[2].offset.y, -3.835f);
    block.borderWidth = 1.5f;
    text.SetFontSize(100);
    engine::Canvas::UpdateNow();
    EXPECT_FLOAT_EQ(text.Layers()[3].grown, 10);
    block.SetEnabled(false);
    EXPECT_EQ(text.Layers(), own);

    auto& outline = text.Object().Add<TMPOuterOutline>();
    outline.SetOutlineWidth(3);
    engine::Canvas::UpdateNow();
    EXPECT_FLOAT_EQ(text.Layers()[0].grown, 10);
    outline.Destroy();
    EXPECT_EQ(text.Layers(), own);
}

TEST_F(FittingTest, ShadowFollowsItsText) {
    engine::SceneObject& object = Add("title");
    auto& text = object.Add<engine::Text>();
    text.SetText("A");
    text.SetFontSize(100);
    auto& shadow = object.Add<TMPProjectionShadow>();
    engine::Canvas::UpdateNow();
    ASSERT_EQ(canvas.Children().size(), 2u);
    const engine::SceneObject* copy = canvas.Children()[0];
    EXPECT_NE(copy, &object);
    EXPECT_NEAR(copy->GetTransform().AnchoredPosition().x, 5.657, 0.001);
    EXPECT_NEAR(copy->GetTransform().AnchoredPosition().y, -5.657, 0.001);
    text.SetText("B");
    engine::Canvas::UpdateNow();
    EXPECT_EQ(copy->Get<engine::Text>()->GetText(), "B");
    shadow.SetEnabled(false);
    EXPECT_EQ(canvas.Children().size(), 1u);
}

TEST_F(FittingTest, GreysTexts) {
    auto& text = Add("name").Add<engine::Text>();
    text.SetText("A");
    text.SetColor({1, 0, 0, 1});
    auto& saturation = text.Object().Add<TMPTextSaturation>();
    const std::tuple<float, float, engine::Color32> cases[] = {
        {0, 0, {76, 76, 76}}, {0.5f, 0.5f, {166, 38, 38}}, {1.3f, 1, {255, 0, 0}}};
    for (auto& [asked, stored, color] : cases) {
        saturation.SetSaturation(asked);
        EXPECT_EQ(saturation.Saturation(), stored);
        EXPECT_EQ(text.DrawnMesh().vertices[0].color, color);
    }
}

}  // namespace
}  // namespace Zantor
