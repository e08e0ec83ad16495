#include "engine/animation/SkeletonGraphic.h"
#include "engine/core/Random.h"
#include "engine/platform/Window.h"
#include "engine/render/Font.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/DrawList.h"
#include "engine/ui/Image.h"
#include "engine/ui/MeshModifier.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/Screen.h"
#include "engine/ui/StencilMask.h"
#include "engine/ui/Text.h"
#include "support/Harness.h"

namespace engine {

void PrintTo(const Color32& color, std::ostream* out) {
    *out << int{color.r} << ' ' << int{color.g} << ' ' << int{color.b} << ' ' << int{color.a};
}

namespace {

const Color Red{1, 0, 0, 1}, Green{0, 1, 0, 1}, Blue{0, 0, 1, 1}, White{1, 1, 1, 1};

// A quarter of the reference size; places are given in canvas units from the lower left corner.
class RenderTest : public EngineTest {
protected:
    Window window{Scene::App(), "test", 480, 270, Window::Kind::Offscreen};
    SceneObject& root = AddCanvas(nullptr, 0);

    SceneObject& AddCanvas(SceneObject* parent, int order, bool overrides = false) {
        SceneObject& object = Scene::App().CreateRect("canvas", parent);
        object.GetTransform().Stretch();
        Canvas& canvas = object.Add<Canvas>();
        canvas.SetSortingOrder(order);
        canvas.SetOverrideSorting(overrides);
        return object;
    }
    Image& AddImage(SceneObject& parent, const Rect& place, const Color& color) {
        SceneObject& object = Scene::App().CreateRect("image", &parent);
        object.GetTransform().SetAnchors({0, 0}, {0, 0});
        object.GetTransform().SetOffsets({place.x, place.y}, {place.Right(), place.Top()});
        Image& image = object.Add<Image>();
        image.SetColor(color);
        return image;
    }
    Color32 PixelAt(float x, float y) {
        return window.Pixels()->PixelAt(static_cast<int>(x / 4), static_cast<int>(y / 4));
    }
};

TEST_F(RenderTest, CanvasesAreDrawnByOrderThenAsTheyStandInTheTree) {
    SceneObject& nested = AddCanvas(&root, 0);
    SceneObject& later = AddCanvas(nullptr, 0);
    AddImage(nested, {0, 0, 400, 400}, Red);
    AddImage(root, {0, 0, 400, 400}, Green);
    EXPECT_EQ(PixelAt(200, 200), Color32(Green));
    AddImage(later, {0, 0, 400, 400}, Blue);
    EXPECT_EQ(PixelAt(200, 200), Color32(Blue));

    nested.Get<Canvas>()->SetOverrideSorting(true);
    nested.Get<Canvas>()->SetSortingOrder(1);
    EXPECT_EQ(PixelAt(200, 200), Color32(Red));
    later.Get<Canvas>()->SetSortingOrder(2);
    EXPECT_EQ(PixelAt(200, 200), Color32(Blue));
    later.SetActive(false);
    EXPECT_EQ(PixelAt(200, 200), Color32(Red));
    nested.Get<Canvas>()->SetOverrideSorting(false);
    nested.SetAsLastSibling();
    EXPECT_EQ(PixelAt(200, 200), Color32(Red));
    nested.SetAsFirstSibling();
    EXPECT_EQ(PixelAt(200, 200), Color32(Green));
}

TEST_F(RenderTest, RootCanvasesKeepTheReferenceSizeInView) {
    struct Case {
        Vector2 screen, canvas;
    } const cases[] = {{{1920, 1080}, {1920, 1080}},
                       {{1280, 720}, {1920, 1080}},
                       {{2400, 1080}, {2400, 1080}},
                       {{960, 720}, {1920, 1440}}};
    for (const Case& c : cases) {
        Screen::App().SetSize(c.screen);
        EXPECT_EQ(root.GetTransform().Size(), c.canvas);
        EXPECT_EQ(Vector2(root.GetTransform().WorldCorners()[2]), c.screen);
    }
}

TEST_F(RenderTest, GroupsFadeWhatIsBelowButLeaveTouches) {
    SceneObject& inner = Scene::App().CreateRect("inner", &root);
    inner.GetTransform().Stretch();
    Image& image = AddImage(inner, {0, 0, 400, 400}, Color{1, 1, 1, 1});
    auto& above = root.Add<CanvasGroup>();
    auto& own = inner.Add<CanvasGroup>();
    above.SetAlpha(0.5f);
    own.SetAlpha(0.5f);
    EXPECT_NEAR(PixelAt(200, 200).r, 64, 2);
    own.SetIgnoreParents(true);
    EXPECT_NEAR(PixelAt(200, 200).r, 128, 2);
    own.SetAlpha(0);
    EXPECT_EQ(PixelAt(200, 200).r, 0);
    EXPECT_EQ(Canvas::GraphicsAt(Scene::App(), {50, 50}), std::vector<Graphic*>{&image});
    own.SetAlpha(1);
    EXPECT_EQ(PixelAt(200, 200).r, 255);
}

// A panel that closes has destroyed some of its parts before the screen below it is asked for.
TEST_F(RenderTest, ALikenessHasNothingOfWhatLayAbove) {
    SceneObject& panel = AddCanvas(nullptr, 5);
    AddImage(panel, {0, 0, 400, 400}, White);
    Image& part = AddImage(panel, {0, 0, 200, 200}, Red);
    window.Pixels();
    part.Object().Destroy();
    EXPECT_EQ(DrawList::Of(Scene::App()).LikenessBelow(1), nullptr);
}

// The old screen fades while the new one already needs more characters than there was room for.
TEST_F(RenderTest, ALikenessKeepsItsLettersWhenOthersCome) {
    const auto font = Font::FromFile(FontFile::Chinese(), "own");
    Text& text = Scene::App().CreateRect("text", &root).Add<Text>();
    text.SetFont(font);
    text.SetFontSize(400);
    text.SetText("国");
    const auto seen = window.Pixels();
    const auto likeness = DrawList::Of(Scene::App()).LikenessBelow(1);
    const unsigned generation = Font::Generation();
    for (char32_t other = U'一'; Font::Generation() == generation; ++other) font->Get(other);
    text.Object().SetActive(false);
    SceneObject& picture = Scene::App().CreateRect("picture", &root);
    picture.GetTransform().Stretch();
    picture.Add<RawImage>().SetTexture(likeness);
    const auto shown = window.Pixels();
    int inked = 0, different = 0;
    for (int y = 0; y < 270; ++y)
        for (int x = 0; x < 480; ++x) {
            inked += seen->PixelAt(x, y).r > 128;
            different += std::abs(seen->PixelAt(x, y).r - shown->PixelAt(x, y).r) > 8;
        }
    EXPECT_GT(inked, 1000);
    EXPECT_EQ(different, 0);
}

// Half faded is halfway between there and not there, at every pixel: nothing shines through what lies over
// it, and light stays light.
TEST_F(RenderTest, WhatFadesFadesAsOnePicture) {
    Shader::Add("Test/Light", R"(
        uniform float _SrcBlend = 1.0;
        uniform float _DstBlend = 1.0;
        vec4 Paint() { return vec4(color.rgb * color.a, color.a); }
    )");
    AddImage(root, {0, 0, 960, 1080}, {0.7f, 0.5f, 0.3f, 1});
    SceneObject& all = Scene::App().CreateRect("all", &root);
    all.GetTransform().Stretch();
    auto& group = all.Add<CanvasGroup>();
    AddImage(all, {100, 100, 1200, 800}, Red);
    AddImage(all, {200, 200, 1200, 300}, {0, 0, 1, 0.7f});
    Image& shape = AddImage(all, {300, 250, 500, 500}, Green);
    shape.GetTransform().SetLocalAngle(20);
    shape.Object().Add<StencilMask>();
    AddImage(shape.Object(), {0, 200, 900, 200}, White);
    Image& inner = AddImage(all, {900, 150, 700, 600}, Blue);
    inner.Object().Add<CanvasGroup>().SetAlpha(0.6f);
    inner.Object().Add<RectMask>();
    AddImage(inner.Object(), {100, 100, 900, 100}, White);
    AddImage(all, {50, 350, 1600, 100}, {0.2f, 0.3f, 0.1f, 0.8f}).SetMaterial(Material::Create("Test/Light"));

    const std::string parts = R"({"parts": [{"name": "body", "box": [0, 0, 300, 300]},
                                            {"name": "arm", "box": [100, 100, 300, 100], "color": "#FF8000"}]})";
    SceneObject& object = Scene::App().CreateRect("figure", &all);
    object.GetTransform().SetSize({300, 300});
    auto& figure = object.Add<SkeletonGraphic>();
    figure.SetData(
        SkeletonData::Parse(parts, [](const std::string&) { return Sprite::FromTexture(Texture::White()); }));

    auto check = [&](const std::string& what, const std::function<void(float)>& fade) {
        fade(1);
        const auto there = window.Pixels();
        fade(0);
        const auto gone = window.Pixels();
        for (const float alpha : {0.25f, 0.5f, 0.9f}) {
            fade(alpha);
            const auto faded = window.Pixels();
            int furthest = 0;
            for (std::size_t i = 0; i < faded->Pixels().size(); ++i) {
                const float mixed = glm::mix<float>(gone->Pixels()[i], there->Pixels()[i], alpha);
                furthest = std::max(furthest, std::abs(faded->Pixels()[i] - static_cast<int>(mixed)));
            }
            EXPECT_LE(furthest, 3) << what << " at " << alpha;
        }
        fade(1);
    };
    check("all", [&](float alpha) { group.SetAlpha(alpha); });
    check("the figure", [&](float alpha) { figure.SetAlpha(alpha); });
    check("the figure as it is drawn", [&](float alpha) { figure.SetDrawnAlpha(alpha); });
    group.SetAlpha(0.5f);
    check("the figure on what fades", [&](float alpha) { figure.SetAlpha(alpha); });
}

TEST_F(RenderTest, NothingIsSeenBetweenTwoPicturesOfAFigure) {
    const std::string parts = R"({"parts": [{"name": "upper", "box": [0, 0, 90, 90]},
                                            {"name": "lower", "box": [0, 90, 90, 90]}]})";
    SceneObject& object = Scene::App().CreateRect("figure", &root);
    object.GetTransform().SetSize({148, 296});
    object.GetTransform().SetAnchoredPosition({0, 2});  // they meet in the middle of a pixel
    object.Add<SkeletonGraphic>().SetData(SkeletonData::Parse(parts, [](const std::string&) {
        const std::vector<std::uint8_t> white(90 * 90 * 4, 255);
        return Sprite::FromTexture(Texture::FromPixels(90, 90, white));
    }));
    for (float y = 420; y < 660; y += 4) EXPECT_EQ(PixelAt(960, y), Color32(White)) << y;
}

TEST_F(RenderTest, MasksCutDrawingAndTouches) {
    SceneObject& view = Scene::App().CreateRect("view", &root);
    view.GetTransform().SetAnchors({0, 0}, {0, 0});
    view.GetTransform().SetOffsets({100, 100}, {300, 300});
    auto& mask = view.Add<RectMask>();
    Image& image = AddImage(view, {-100, -100, 1000, 1000}, Red);
    auto seen = [&](float x, float y) {
        bool drawn = PixelAt(x, y) == Color32(Red);
        EXPECT_EQ(drawn, !Canvas::GraphicsAt(Scene::App(), {x / 4, y / 4}).empty());
        return drawn;
    };
    EXPECT_TRUE(seen(200, 200));
    EXPECT_FALSE(seen(350, 200));
    mask.SetPadding({0, 0, -100, 0});
    EXPECT_TRUE(seen(350, 200));
    EXPECT_FALSE(seen(50, 200));
    image.SetMaskable(false);
    EXPECT_TRUE(seen(50, 200));
}

// A picture of 4 x 4 pixels whose edge is one pixel wide: red, green in the corners, blue inside.
std::shared_ptr<Sprite> Frame4() {
    std::vector<std::uint8_t> pixels;
    for (int i = 0; i < 16; ++i) {
        bool side = i % 4 == 0 || i % 4 == 3, end = i / 4 == 0 || i / 4 == 3;
        Color32 color = side && end ? Green : side || end ? Red : Blue;
        pixels.insert(pixels.end(), {color.r, color.g, color.b, color.a});
    }
    Sprite::Parts parts;
    parts.texture = Texture::FromPixels(4, 4, pixels);
    parts.border = {1, 1, 1, 1};
    return Sprite::Create(std::move(parts));
}

TEST_F(RenderTest, SlicedPicturesKeepTheirBorders) {
    Image& image = AddImage(root, {0, 0, 800, 400}, {1, 1, 1, 1});
    image.SetSprite(Frame4());
    image.SetType(ImageType::Sliced);
    image.SetPixelsPerUnit(1.0f / 40);
    EXPECT_EQ(PixelAt(10, 10), Color32(Green));
    EXPECT_EQ(PixelAt(790, 390), Color32(Green));
    EXPECT_EQ(PixelAt(400, 10), Color32(Red));
    EXPECT_EQ(PixelAt(10, 200), Color32(Red));
    EXPECT_EQ(PixelAt(400, 200), Color32(Blue));
    EXPECT_EQ(image.BorderScale(), 40);
    image.GetTransform().SetSize({800, 20});
    EXPECT_EQ(image.BorderScale(), 10);
}

TEST_F(RenderTest, FilledPicturesShowTheirPart) {
    Image& image = AddImage(root, {0, 0, 400, 400}, Red);
    image.SetType(ImageType::Filled);
    // Which quarters are seen: lower left, upper left, upper right, lower right.
    auto quarters = [&] {
        std::string seen;
        for (Vector2 at : {Vector2(120, 80), {120, 320}, {280, 320}, {280, 80}})
            seen += PixelAt(at.x, at.y) == Color32(Red) ? '1' : '0';
        return seen;
    };
    image.SetFillAmount(0.5f);
    EXPECT_EQ(quarters(), "1100");
    image.SetFill(FillMethod::Horizontal, true);
    EXPECT_EQ(quarters(), "0011");
    image.SetFill(FillMethod::Vertical);
    EXPECT_EQ(quarters(), "1001");
    image.SetFill(FillMethod::Radial);
    EXPECT_EQ(quarters(), "0011");
    image.SetFillAmount(0.75f);
    EXPECT_EQ(quarters(), "1011");
    image.SetFillAmount(0);
    EXPECT_EQ(quarters(), "0000");
}

TEST_F(RenderTest, TrimmedPicturesStandWhereTheWholeOneWould) {
    Sprite::Parts parts;
    parts.texture = Texture::FromPixels(1, 1, std::array<std::uint8_t, 4>{255, 0, 0, 255});
    parts.trimmed = {2, 1, 1, 2};
    Image& image = AddImage(root, {0, 0, 400, 400}, {1, 1, 1, 1});
    image.SetSprite(Sprite::Create(std::move(parts)));
    EXPECT_EQ(PixelAt(250, 150), Color32(Red));
    EXPECT_NE(PixelAt(150, 150), Color32(Red));
    EXPECT_NE(PixelAt(250, 250), Color32(Red));
}

// One that took only some of the texels would flicker as it moves.
TEST_F(RenderTest, SmallPicturesMixAllTheirTexels) {
    constexpr int Side = 64;
    std::vector<std::uint8_t> pixels;
    for (int i = 0; i < Side * Side; ++i) {
        const std::uint8_t light = (i % Side / 2 + i / Side / 2) % 2 ? 255 : 0;
        pixels.insert(pixels.end(), {light, light, light, 255});
    }
    Image& image = AddImage(root, {0, 0, 52, 52}, White);
    image.SetSprite(Sprite::FromTexture(Texture::FromPixels(Side, Side, pixels)));
    for (float x = 8; x < 44; x += 4) EXPECT_NEAR(PixelAt(x, 20).r, 128, 32) << x;
}

// Also where their sides can't be halved: what is the same from both ends stays so.
TEST_F(RenderTest, SmallPicturesKeepTheirParts) {
    constexpr int Side = 51, Shown = 25;
    std::vector<std::uint8_t> pixels;
    for (int i = 0; i < Side * Side; ++i) {
        const int x = std::min(i % Side, Side - 1 - i % Side), y = std::min(i / Side, Side - 1 - i / Side);
        const std::uint8_t light = std::min(x, y) / 3 % 2 ? 255 : 0;
        pixels.insert(pixels.end(), {light, light, light, 255});
    }
    AddImage(root, {0, 0, 4 * Shown, 4 * Shown}, White)
        .SetSprite(Sprite::FromTexture(Texture::FromPixels(Side, Side, pixels)));
    const auto seen = window.Pixels();
    for (int i = 0; i < Shown; ++i) {
        EXPECT_NEAR(seen->PixelAt(i, 12).r, seen->PixelAt(Shown - 1 - i, 12).r, 12) << i;
        EXPECT_NEAR(seen->PixelAt(12, i).r, seen->PixelAt(12, Shown - 1 - i).r, 12) << i;
    }
}

struct Halves : MeshModifier {
    float keep = 0.5f;
    void ModifyMesh(Mesh& mesh) override {
        for (Vertex& vertex : mesh.vertices) {
            vertex.position.x *= keep;
            vertex.uv.z = 1;
        }
    }
};

TEST_F(RenderTest, ModifiersAndShadersWorkTogether) {
    Shader::Add("Test/Marked", R"(
        uniform vec4 _Tint[2] = vec4(0, 1, 0, 1);
        uniform float _Share = 1.0;
        vec4 Paint() { return uv.z > 0.5 ? mix(_Tint[0], _Tint[1], _Share) : vec4(1.0); }
    )");
    Image& image = AddImage(root, {0, 0, 400, 400}, Red);
    auto material = Material::Create("Test/Marked");
    image.SetMaterial(material);
    EXPECT_TRUE(material->Has("_Tint"));
    EXPECT_FALSE(material->Has("_Saturation"));
    EXPECT_EQ(PixelAt(20, 200), Color32(255, 255, 255));

    auto& halves = image.Object().Add<Halves>();
    EXPECT_EQ(PixelAt(200, 200), Color32(Green));
    EXPECT_EQ(PixelAt(20, 200), Color32(0, 0, 0));
    material->SetVectors("_Tint", {{1, 0, 0, 1}, {0, 0, 1, 1}});
    EXPECT_EQ(PixelAt(200, 200), Color32(Blue));
    halves.SetEnabled(false);
    EXPECT_EQ(PixelAt(20, 200), Color32(255, 255, 255));
    image.SetMaterial(nullptr);
    EXPECT_EQ(PixelAt(20, 200), Color32(Red));
}

TEST_F(RenderTest, GreyPicturesStayInTheBatch) {
    AddImage(root, {0, 0, 400, 400}, Red);
    Image& grey = AddImage(root, {400, 0, 400, 400}, Red);
    auto material = Material::Default()->Clone();
    material->SetFloat("_Saturation", 0);
    grey.SetMaterial(material);
    EXPECT_EQ(PixelAt(600, 200), Color32(76, 76, 76));
    EXPECT_EQ(PixelAt(200, 200), Color32(Red));
    material->SetFloat("_Saturation", 1);
    EXPECT_EQ(PixelAt(600, 200), Color32(Red));
}

struct Bars : Graphic {
    int count = 1;
    void BuildMesh(Mesh& mesh) override {
        for (int i = 0; i < count; ++i)
            mesh.AddQuad({static_cast<float>(i * 20 - 200), -200, 10, 400}, {0, 0, 1, 1}, color_);
    }
};

// Whatever was drawn just before it.
TEST_F(RenderTest, EachGraphicIsDrawnInItsOwnWay) {
    auto sprite = [](std::uint8_t alpha) {
        std::vector<std::uint8_t> pixels;
        for (int i = 0; i < 16 * 16; ++i) pixels.insert(pixels.end(), {200, 100, 50, alpha});
        return Sprite::Create({.texture = Texture::FromPixels(16, 16, pixels)});
    };
    const auto solid = sprite(255), glass = sprite(128);
    const struct {
        std::shared_ptr<Sprite> sprite;
        Color color;
        Color32 seen;
    } looks[] = {{solid, White, {200, 100, 50}},
                 {glass, White, {100, 50, 152}},
                 {solid, {1, 1, 1, 0.5f}, {100, 50, 152}},
                 {solid, {0.5f, 1, 1, 1}, {100, 100, 50}},
                 {nullptr, {1, 0, 0, 0.5f}, {128, 0, 127}}};
    AddImage(root, {0, 0, 1920, 1080}, Blue);
    std::vector<Image*> images;
    for (const auto& look : looks) {
        const auto left = 100.0f * static_cast<float>(images.size());
        images.push_back(&AddImage(root, {left, 0, 80, 80}, look.color));
        images.back()->SetSprite(look.sprite);
    }
    std::vector<std::size_t> order{0, 1, 2, 3, 4};
    do {
        for (std::size_t number : order) images[number]->Object().SetAsLastSibling();
        const auto pixels = window.Pixels();
        for (std::size_t number : order) {
            const Color32 seen = pixels->PixelAt(static_cast<int>(number) * 25 + 10, 10);
            for (auto part : {&Color32::r, &Color32::g, &Color32::b})
                ASSERT_NEAR(seen.*part, looks[number].seen.*part, 2)
                    << number << " in " << order[0] << order[1] << order[2] << order[3] << order[4];
        }
    } while (std::ranges::next_permutation(order).found);
}

TEST_F(RenderTest, AGraphicThatGrowsMovesTheOthersAlong) {
    AddImage(root, {0, 0, 400, 400}, Red);
    SceneObject& object = Scene::App().CreateRect("bars", &root);
    object.GetTransform().SetAnchors({0, 0}, {0, 0});
    object.GetTransform().SetOffsets({400, 0}, {800, 400});
    Bars& bars = object.Add<Bars>();
    bars.SetColor(Green);
    Image& last = AddImage(root, {800, 0, 400, 400}, Blue);
    for (bool followed : {true, false}) {
        last.Object().SetActive(followed);
        for (int count : {1, 16, 3, 17, 19}) {
            bars.count = count;
            bars.MarkVerticesDirty();
            EXPECT_EQ(PixelAt(200, 200), Color32(Red));
            EXPECT_EQ(PixelAt(400 + static_cast<float>(count) * 20 - 16, 200), Color32(Green)) << count;
            EXPECT_EQ(PixelAt(400 + static_cast<float>(count) * 20 + 4, 200), Color32(0, 0, 0)) << count;
            EXPECT_EQ(PixelAt(1000, 200), followed ? Color32(Blue) : Color32(0, 0, 0));
        }
    }
}

TEST_F(RenderTest, DrawsOnlyWhatChanged) {
    AddImage(root, {0, 0, 1920, 1080}, Red);
    Image& image = AddImage(root, {400, 400, 80, 80}, Blue);
    Image& far = AddImage(root, {1600, 800, 80, 80}, Green);
    auto drawn = [&] {
        window.Pixels();
        return window.PixelsDrawn();
    };
    EXPECT_EQ(drawn(), 480 * 270);
    EXPECT_EQ(drawn(), 0);
    image.MarkVerticesDirty();
    Scene::App().CreateRect("nothing to see", &root);
    EXPECT_EQ(drawn(), 0);
    image.SetColor(Green);
    far.SetColor(Blue);
    EXPECT_EQ(drawn(), 2 * 20 * 20);
    image.GetTransform().SetAnchoredPosition(image.GetTransform().AnchoredPosition() + Vector2(40, 0));
    EXPECT_EQ(drawn(), 30 * 20);
    image.Object().SetActive(false);
    EXPECT_EQ(drawn(), 20 * 20);
    image.Object().SetActive(true);
    EXPECT_EQ(drawn(), 20 * 20);
    image.Object().SetAsLastSibling();
    EXPECT_EQ(drawn(), 20 * 20);
    EXPECT_EQ(drawn(), 0);
}

TEST_F(RenderTest, WhatLiesBehindASolidPictureCostsNothing) {
    Image& behind = AddImage(root, {400, 400, 80, 80}, Blue);
    Image& cover = AddImage(root, {300, 300, 400, 400}, Red);
    auto drawnAfter = [&](const Color& color) {
        behind.SetColor(color);
        window.Pixels();
        return window.PixelsDrawn();
    };
    drawnAfter(Blue);
    drawnAfter(Blue);  // how solid a texture is becomes known with the first picture
    EXPECT_EQ(drawnAfter(Green), 0);
    cover.SetAlpha(0.9f);
    drawnAfter(Green);
    EXPECT_EQ(drawnAfter(Blue), 20 * 20);
    cover.SetAlpha(1);
    cover.GetTransform().SetLocalAngle(5);
    drawnAfter(Blue);
    EXPECT_EQ(drawnAfter(Green), 20 * 20);
}

// What a solid picture hid is seen as soon as it turns to glass, and whatever changes next is seen, too.
TEST_F(RenderTest, PicturesTurnToGlass) {
    auto filled = [](const Color32& color) {
        std::vector<std::uint8_t> pixels;
        for (int i = 0; i < 64; ++i) pixels.insert(pixels.end(), {color.r, color.g, color.b, color.a});
        return pixels;
    };
    std::vector<std::shared_ptr<Texture>> textures;
    AddImage(root, {0, 0, 400, 400}, White);
    for (int i = 0; i < 3; ++i) {
        textures.push_back(Texture::FromPixels(8, 8, filled(Red)));
        AddImage(root, {400.0f * i, 0, 400, 400}, White).SetSprite(Sprite::FromTexture(textures.back()));
    }
    for (int i = 0; i < 2; ++i) EXPECT_EQ(PixelAt(200, 200), Color32(Red));
    // Only when they are drawn do these turn out to be glass.
    for (int i = 0; i < 2; ++i) textures[i]->SetPixelsLater(0, 0, 8, 8, [&] { return filled({0, 0, 0, 0}); });
    window.Pixels();
    textures[2]->SetPixels(filled(Green));
    EXPECT_EQ(PixelAt(1000, 200), Color32(Green));
    EXPECT_EQ(PixelAt(200, 200), Color32(White));
    textures[0]->SetPixels(filled(Blue));
    textures[2]->SetPixels(filled({0, 0, 0, 0}));
    EXPECT_EQ(PixelAt(200, 200), Color32(Blue));
    EXPECT_EQ(PixelAt(1000, 200), Color32(0, 0, 0));
}

// A picture that the card has yet to make cuts others though it isn't shown itself.
TEST_F(RenderTest, HiddenShapesMayBePicturesOfMaterials) {
    Shader::Add("Test/Full", "vec4 Paint() { return vec4(1.0); }");
    Image& shape = AddImage(root, {0, 0, 400, 400}, White);
    shape.SetSprite(Sprite::FromTexture(Texture::FromMaterial(100, 100, Material::Create("Test/Full"))));
    shape.Object().Add<StencilMask>().SetShowGraphic(false);
    AddImage(shape.Object(), {0, 0, 800, 400}, Red);
    EXPECT_EQ(PixelAt(200, 200), Color32(Red));
    EXPECT_EQ(PixelAt(600, 200), Color32(0, 0, 0));
}

// Whatever changes, the picture is the one that is drawn whole.
TEST_F(RenderTest, PartsMakeTheWholePicture) {
    std::vector<Graphic*> graphics;
    std::vector<SceneObject*> groups;
    for (int i = 0; i < 4; ++i) {
        groups.push_back(
            &AddImage(root, {200.0f * i, 100.0f * i, 700, 600}, {0.2f * i, 0.5f, 1, 0.5f}).Object());
        groups.back()->Add<CanvasGroup>();
    }
    groups[1]->Add<RectMask>();
    groups[2]->Add<StencilMask>();
    for (int i = 0; i < 12; ++i) {
        SceneObject& group = *groups[i % groups.size()];
        graphics.push_back(&AddImage(group, {30.0f * i, 40.0f * i, 160, 90}, {1, 0.08f * i, 0, 0.7f}));
    }
    graphics[0]->SetMaterial(Material::Default()->Clone());
    auto texture = Texture::FromPixels(1, 1, std::array<std::uint8_t, 4>{9, 99, 199, 255});
    static_cast<Image*>(graphics[1])->SetSprite(Sprite::FromTexture(texture));

    Image* passing = &AddImage(root, {600, 300, 200, 200}, White);
    std::vector<std::shared_ptr<Sprite>> sprites;  // as large, so that only the texture tells them apart
    for (const std::uint8_t red : {0, 100, 200})
        sprites.push_back(
            Sprite::FromTexture(Texture::FromPixels(1, 1, std::array<std::uint8_t, 4>{red, 50, 50, 255})));

    auto random = [](int count) { return Random::Range(0, count); };
    auto change = [&](int what) {
        Graphic& graphic = *graphics[random(12)];
        SceneObject& object = graphic.Object();
        SceneObject& group = *groups[random(4)];
        const auto share = static_cast<float>(random(101)) / 100;
        if (what == 0) object.GetTransform().SetAnchoredPosition({share * 900, 500 - share * 300});
        if (what == 1) graphic.SetColor({share, 1 - share, 0.5f, share});
        if (what == 2) object.SetActive(!object.IsActiveSelf());
        if (what == 3) object.SetSiblingIndex(random(4));
        if (what == 4) object.SetParent(&group);
        if (what == 5) group.SetSiblingIndex(random(4));
        if (what == 6) group.Get<CanvasGroup>()->SetAlpha(share);
        if (what == 7) group.GetTransform().SetSize({300 + 600 * share, 300 + 300 * share});
        if (what == 8) object.GetTransform().SetLocalAngle(360 * share);
        if (what == 9) graphics[0]->Material()->SetFloat("_Saturation", share);
        if (what == 10)
            texture->SetPixels(
                std::array<std::uint8_t, 4>{static_cast<std::uint8_t>(random(255)), 0, 9, 200});
        if (what == 11) groups[2]->Get<StencilMask>()->SetEnabled(share < 0.5f);
        if (what == 12) groups[2]->Get<StencilMask>()->SetShowGraphic(share < 0.5f);
        if (what == 13) object.GetTransform().SetLocalScale({2 * share - 1, 1, 1});
        if (what == 14) graphic.SetDrawnAlpha(share);
        if (what == 15) {  // may come to lie at the same address
            const Vector2 place = passing->GetTransform().AnchoredPosition();
            passing->Object().Destroy();
            Scene::FreeDestroyed();
            passing = &AddImage(root, {600, 300, 200, 200}, {share, 0, 1, 1});
            passing->GetTransform().SetAnchoredPosition(place);
        }
        if (what == 16) static_cast<Image*>(graphics[2])->SetSprite(sprites[random(3)]);
        if (what == 17) {  // always the same one becomes another in all respects
            graphics[3]->GetTransform().SetSize({100 + 100 * share, 90});
            graphics[3]->SetColor({1 - share, share, 0, 0.7f});
        }
    };
    constexpr int Changes = 18;
    for (int round = 0; round < 12 * Changes; ++round) {
        const int what = round % Changes;
        change(what);
        if (round % 2) change(random(Changes));
        const auto parts = window.Pixels();
        window.SetBackground({0, 0, 0, 1});
        const auto whole = window.Pixels();
        ASSERT_TRUE(std::ranges::equal(parts->Pixels(), whole->Pixels())) << "after change " << what;
    }
}

TEST_F(RenderTest, ShapesCutWhatLiesBelow) {
    // A picture of which the left half is there, and below it one that covers more than that.
    Image& shape = AddImage(root, {400, 400, 400, 400}, {1, 1, 1, 1});
    shape.SetSprite(Sprite::FromTexture(
        Texture::FromPixels(2, 1, std::array<std::uint8_t, 8>{255, 255, 255, 255, 255, 255, 255, 0})));
    auto& mask = shape.Object().Add<StencilMask>();
    Image& image = AddImage(shape.Object(), {-100, -100, 600, 600}, Red);
    const Color32 red(Red), nothing(0, 0, 0);
    auto seen = [&](float x, float y) { return PixelAt(x, y) == red; };
    EXPECT_TRUE(seen(450, 600));
    EXPECT_FALSE(seen(750, 600));
    EXPECT_FALSE(seen(350, 600));
    EXPECT_TRUE(Canvas::GraphicsAt(Scene::App(), {350 / 4, 600 / 4}).empty());

    // Without its own picture and faded as a group it is the same shape.
    mask.SetShowGraphic(false);
    shape.Object().Add<CanvasGroup>().SetAlpha(0.5f);
    EXPECT_NEAR(PixelAt(450, 600).r, 128, 2);
    EXPECT_EQ(PixelAt(750, 600), nothing);
    shape.Object().Get<CanvasGroup>()->SetAlpha(1);

    // One inside cuts further, and who does not want to be cut is not.
    image.Object().Add<StencilMask>();
    image.GetTransform().SetSize({600, 300});
    Image& inner = AddImage(image.Object(), {0, 0, 600, 600}, Blue);
    EXPECT_EQ(PixelAt(450, 600), Color32(Blue));
    EXPECT_EQ(PixelAt(450, 780), nothing);
    EXPECT_EQ(PixelAt(750, 600), nothing);
    inner.SetMaskable(false);
    EXPECT_EQ(PixelAt(750, 700), Color32(Blue));
}

TEST_F(RenderTest, EachWindowShowsItsOwnScene) {
    Scene table("table");
    Window second(table, "table", 100, 50, Window::Kind::Offscreen);
    SceneObject& canvas = table.Create("canvas");
    canvas.Add<Canvas>();
    SceneObject& cover = table.CreateRect("cover", &canvas);
    cover.GetTransform().Stretch();
    cover.Add<Image>().SetColor(Blue);
    AddImage(root, {0, 0, 1920, 1080}, Red);
    EXPECT_EQ(PixelAt(1000, 500), Color32(Red));
    auto picture = second.Pixels();
    EXPECT_EQ(Vector2(picture->Width(), picture->Height()), Vector2(100, 50));
    EXPECT_EQ(picture->PixelAt(99, 49), Color32(Blue));
}

TEST_F(RenderTest, PicturesSurviveThePng) {
    std::vector<std::uint8_t> pixels{255, 0, 0, 255, 0, 255, 0, 128, 0, 0, 255, 0, 9, 9, 9, 255};
    auto file = Texture::FromPixels(1, 4, pixels)->ToPng();
    auto again = Texture::FromPng(file, "picture");
    ASSERT_TRUE(again);
    EXPECT_TRUE(std::ranges::equal(again->Pixels(), pixels));
    file.resize(file.size() / 2);
    ExpectLog("the picture broken can't be read");
    EXPECT_FALSE(Texture::FromPng(file, "broken"));
}

// Pictures that can be read again are kept by neither side for long, and nobody who sees them notices.
TEST_F(RenderTest, LargePicturesLeaveTheCardForOthersAndComeBack) {
    constexpr int Pictures = 6, Width = 4096, Height = 2048;
    std::vector<int> reads(Pictures);
    std::vector<std::shared_ptr<Sprite>> sprites;
    for (int i = 0; i < Pictures; ++i)
        sprites.push_back(Sprite::FromTexture(Texture::FromSource(Width, Height, [&reads, i] {
            ++reads[i];
            return std::vector<std::uint8_t>(std::size_t{Width} * Height * 4, i % 2 ? 255 : 0);
        })));
    Image& image = AddImage(root, {0, 0, 1920, 1080}, White);
    AddImage(root, {0, 0, 960, 1080}, Red).Object().SetAsFirstSibling();
    const auto show = [&](int which) {
        image.SetSprite(sprites[which]);
        for (int frame = 0; frame < 5; ++frame) window.Pixels();
        EXPECT_EQ(PixelAt(200, 200), Color32(which % 2 ? White : Red)) << which;
    };
    for (int i = 0; i < Pictures; ++i) show(i);
    EXPECT_EQ(reads, std::vector<int>(Pictures, 1));
    show(Pictures - 2);
    EXPECT_EQ(reads[Pictures - 2], 1) << "the last ones are still there";
    show(0);
    EXPECT_EQ(reads[0], 2);

    Texture& texture = *sprites[1]->GetTexture();
    EXPECT_EQ(texture.PixelAt(5, 5), Color32(White));
    texture.SetPixels(0, 0, 1, 1, std::vector<std::uint8_t>(4, 7));
    texture.LetGo();
    EXPECT_EQ(texture.PixelAt(0, 0), (Color32{7, 7, 7, 7})) << "a changed picture is kept";
}

}  // namespace
}  // namespace engine
