// The weather over the squares' pictures, as it is set up and as it is seen.
#include "engine/assets/Catalogue.h"
#include "engine/platform/Window.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/DrawList.h"
#include "engine/ui/Image.h"
#include "game/GameUtil_Art.h"
#include "support/Harness.h"
#include "ui/effects/EffectLayer.h"
#include "ui/effects/PlotSunlightSettings.h"
#include "ui/effects/UIPlotSunlight.h"
#include "ui/effects/UIPlotWaterMask.h"
#include "ui/effects/UIPlotWeather.h"
#include "ui/effects/UIRoleTurnEffect.h"
#include "ui/effects/UISelectGameArtworkFx.h"
#include "ui/effects/UIWheelBackgroundFx.h"
#include "ui/widgets/UIImageCover.h"

namespace Zantor {
namespace {

using engine::Vector2;
using enum PlotWeatherSettings::Weather;

// Gives each test one bare picture on a canvas. The weather is not there yet: UIImageCover::Apply
// adds it below the picture's object, and Weather() dereferences what it finds unchecked, so Apply
// has to come first.
class PlotWeatherTest : public engine::EngineTest {
protected:
    PlotWeatherTest() {
        engine::SceneObject& canvas = engine::Scene::App().CreateRect("canvas");
        canvas.Add<engine::Canvas>();
        image = &engine::Scene::App().CreateRect("picture", &canvas).Add<engine::Image>();
    }
    // The look is a global preference; left on, it would pass into the tests that run afterwards.
    ~PlotWeatherTest() override { GameUtil::SetAlternatePlotBackground(false); }

    static std::shared_ptr<engine::Sprite> Picture(const std::string& name, const std::string& look) {
        return engine::Catalogue::Load<engine::Sprite>("Assets/Arts/UI/" + look + "/" + name + ".png")
            .Result();
    }
    UIPlotWeather& Weather() const { return *image->Object().GetInChildren<UIPlotWeather>(); }

    engine::Image* image;
};

// The weather is a set of flags compared as a whole, so a flag too many fails as surely as a
// missing one. Pictures without weather still get a sunlight number: 0.65 for bg_jianyu2, 0.55 for
// bg_nowhere in the alternate look.
TEST_F(PlotWeatherTest, KnowsWhatEachPictureShows) {
    struct Case {
        const char* name;
        bool alternate;
        int weather;
        float sunlight;
    } const cases[] = {
        {"bg_chezhan", false, Dust | Water, 0.65f},  // the sun is not featured there
        {"bg_dibai", false, Dust | Water | Sun, 1},
        {"bg_dongjing", true, Cloud | Rain, 0.55f},
        {"bg_bali", true, Petals | Water | Sun, 0.95f},
        {"bg_boshidun", true, Leaves | Cloud | Fog | Rain, 0.78f},
        {"bg_jianyu2", false, None, 0.65f},
        {"bg_nowhere", true, None, 0.55f},
    };
    for (const Case& c : cases) {
        const auto settings = PlotWeatherSettings::Of(c.name, c.alternate);
        EXPECT_EQ(settings.weather, c.weather) << c.name;
        EXPECT_EQ(settings.sunlight, c.sunlight) << c.name;
    }
    // At night Miami keeps the warm light of its day.
    EXPECT_EQ(PlotWeatherSettings::Configure("bg_maiami").sunnyLightColor,
              (engine::Color{1, 0.95f, 0.78f, 1}));
}

TEST_F(PlotWeatherTest, FollowsThePictureAndTheLook) {
    UIImageCover::Apply(image);
    // The second call must find the weather of the first and add no other.
    UIImageCover::Apply(image);
    ASSERT_EQ(image->Object().GetAllInChildren<UIPlotWeather>(true).size(), 1u);

    struct Case {
        const char* name;
        bool preference, alternate;
        bool sunlight, waves;
    } const cases[] = {{"bg_bali", false, false, true, true},     {"bg_bali", true, true, false, false},
                       {"bg_jianyu2", false, true, false, false}, {"bg_wutai", true, false, false, false},
                       {"bg_taibei", true, true, true, false},    {"bg_lundun", false, false, false, true}};
    // One picture goes through the rows in turn, so nothing of the row before may stay behind.
    // What is shown need not follow the preference: bg_jianyu2 counts as alternate with it off,
    // bg_wutai as ordinary with it on.
    for (const Case& c : cases) {
        GameUtil::SetAlternatePlotBackground(c.preference);
        image->SetSprite(engine::Sprite::FromTexture(engine::Texture::Create(16, 9), c.name));
        Step();
        const auto* sunlight = image->Object().GetInChildren<UIPlotSunlight>();
        EXPECT_EQ(Weather().Artwork().name, c.name);
        EXPECT_EQ(Weather().Artwork().alternate, c.alternate) << c.name;
        // A missing component and a disabled one both count as no sunlight. A material on the
        // weather stands for waves, and the Water flag alone does not bring them: alternate Bali
        // has the flag but no waves.
        EXPECT_EQ(sunlight && sunlight->IsActiveAndEnabled(), c.sunlight) << c.name;
        EXPECT_EQ(Weather().Material() != nullptr, c.waves) << c.name;
    }
}

// A lamp's light would miss its lamp.
TEST_F(PlotWeatherTest, LiesOnThePictureHoweverThatIsCut) {
    image->SetSprite(engine::Sprite::FromTexture(engine::Texture::Create(16, 9), "bg_bali"));
    UIImageCover::Apply(image);
    // The picture is 16:9. At 160 by 90 it fits; at 300 by 90 covering the width takes a height of
    // 168.75, so it is cut above and below; at 90 by 160 it is cut at the sides.
    for (const Vector2 size : {Vector2(160, 90), Vector2(300, 90), Vector2(90, 160)}) {
        image->GetTransform().SetSize(size);
        Step();
        engine::Mesh mesh;
        const engine::Rect area = Weather().GetTransform().LocalRect();
        const PlotWeatherPainter painter(mesh, area, Weather().Artwork(), 0);
        // A drawn vertex tells which point of the picture (uv) lands where (position). The
        // painter, made here just for its mapping, must send that uv to the same place.
        for (const engine::Vertex& corner : image->DrawnMesh().vertices) {
            const Vector2 place = painter.ArtworkPoint(corner.uv);
            EXPECT_NEAR(glm::distance(place, corner.position), 0, 0.01f) << size.x;
        }
    }
}

TEST_F(PlotWeatherTest, MovesWaterOnlyWhereWaterIs) {
    engine::Window window(engine::Scene::App(), "test", 480, 270, engine::Window::Kind::Offscreen);
    // The count below takes a pixel's place in the window as its place in the picture, so the
    // picture has to fill the window.
    image->GetTransform().Stretch();
    image->SetSprite(Picture("bg_chezhan", "plotBg"));
    const auto plain = window.Pixels();
    UIImageCover::Apply(image);
    EXPECT_TRUE(std::ranges::equal(window.Pixels()->Pixels(), plain->Pixels())) << "it fades in";
    StepFor(1);
    const auto shown = window.Pixels();
    StepFor(1);
    const auto later = window.Pixels();

    const auto mask = UIPlotWaterMask::Create("bg_chezhan", false);
    int pixels[2]{}, moved[2]{};  // on land, in the water
    for (int y = 0; y < 270; ++y)
        for (int x = 0; x < 480; ++x) {
            const float water =
                mask->Sample({(static_cast<float>(x) + 0.5f) / 480, (static_cast<float>(y) + 0.5f) / 270});
            // The shore, where the mask lies between 0 and 1, belongs to neither count.
            if (water > 0 && water < 1) continue;
            ++pixels[water > 0];
            moved[water > 0] += shown->PixelAt(x, y) != later->PixelAt(x, y);
        }
    EXPECT_GT(moved[1], pixels[1] / 2);
    EXPECT_LT(moved[0], pixels[0] / 50) << "a little dust";
}

// Making a mask takes longer than a frame has time for.
TEST_F(PlotWeatherTest, KeepsTheWaterOfAPanelThatOpensAgain) {
    image->SetSprite(Picture("bg_bali", "plotBg"));
    UIImageCover::Apply(image);
    const UIPlotWaterMask* water = Weather().Artwork().water;
    ASSERT_TRUE(water);
    const auto reopen = [&] {
        image->Object().SetActive(false);
        StepFor(1);
        image->Object().SetActive(true);
        Step();
        return Weather().Artwork().water;
    };
    EXPECT_EQ(reopen(), water);
    // The kept mask must not outlive a change of look: alternate Bali has no water, so the pointer
    // has to become null.
    GameUtil::SetAlternatePlotBackground(true);
    EXPECT_FALSE(reopen());
}

TEST_F(PlotWeatherTest, SunlightFollowsItsSettings) {
    image->SetSprite(Picture("bg_bali", "plotBg"));
    UIImageCover::Apply(image);
    auto& sunlight = *image->Object().GetInChildren<UIPlotSunlight>();
    const auto settings = std::make_shared<PlotSunlightSettings>();
    // The settings are shared and changed after they are handed over, so the weather has to read
    // them again as it steps.
    Weather().SetSunlightSettings(settings);
    const auto intensity = [&](float value) {
        settings->intensity = value;
        Step();
        return sunlight.IsEnabled() ? sunlight.Material()->GetFloat("_Intensity") : -1;
    };
    EXPECT_EQ(intensity(0.5f), 0.5f);
    // 5 is held down to 3, 0 switches the component off (told as -1), and the 1 after it shows
    // that it comes back on.
    EXPECT_EQ(intensity(5), 3);
    EXPECT_EQ(intensity(0), -1);
    EXPECT_EQ(intensity(1), 1);
}

// As do the other effects that move all the time.
TEST_F(PlotWeatherTest, RestsWhileItIsCovered) {
    engine::Window window(engine::Scene::App(), "test", 160, 90, engine::Window::Kind::Offscreen);
    image->GetTransform().Stretch();  // some of them reach beyond the screen
    image->SetSprite(Picture("bg_dongjing", "plotBg"));
    UIImageCover::Apply(image);
    UISelectGameArtworkFx::Attach(image->Object(), 0);
    AddEffectLayer<UIWheelBackgroundFx>(image->Object(), "air");
    auto& turn = AddEffectLayer<UIRoleTurnEffect>(image->Object(), "turn");
    turn.ConfigureForRole(1);
    turn.SetCurrentTurn(true);
    engine::SceneObject& cover = engine::Scene::App().CreateRect("cover", image->Object().Parent());
    cover.GetTransform().Stretch();
    cover.Add<engine::Image>().SetSprite(Picture("bg_beijing", "plotBg"));
    // Tells whether the drawn looks change from one frame to the next. Each reading steps and
    // draws before it asks for the version, so that the version speaks of that frame.
    const auto moves = [&] {
        const auto version = [&] {
            Step(0.1);
            window.Pixels();
            return engine::DrawList::Of(engine::Scene::App()).Result().looksVersion;
        };
        const unsigned before = version();
        return version() != before;
    };
    moves();  // the card learns that the cover is solid
    EXPECT_FALSE(moves());
    cover.SetActive(false);
    // Uncovering is itself a change, so one round passes before the one that counts.
    moves();
    EXPECT_TRUE(moves());
}

// Whatever way of blending is chosen: no light changes nothing, and half of it is between nothing and all.
TEST_F(PlotWeatherTest, BlendsSunlightWithThePicture) {
    engine::Window window(engine::Scene::App(), "test", 16, 9, engine::Window::Kind::Offscreen);
    image->GetTransform().Stretch();
    image->SetColor({0.4f, 0.4f, 0.4f, 1});
    engine::SceneObject& object = engine::Scene::App().CreateRect("light", &image->Object());
    object.GetTransform().Stretch();
    auto& light = object.Add<engine::Image>();
    light.SetMaterial(engine::Material::Create("UIEffects/PlotSunlight"));
    using enum PlotSunlightBlendMode;
    // Light of 0.9 falls on a picture of 0.4; the numbers are for half and full alpha. Multiply
    // gives 0.4 * 0.9 = 0.36, Screen 1 - 0.6 * 0.1 = 0.94. Lighten takes the larger of 0.4 and 0.9
    // * alpha, so half is 0.45 and not the midpoint. Additive reaches 0.4 + 0.45 = 0.85, and its
    // 1.3 is cut to 1.
    const std::tuple<PlotSunlightBlendMode, float, float> cases[] = {{Normal, 0.65f, 0.9f},
                                                                     {Multiply, 0.38f, 0.36f},
                                                                     {Screen, 0.67f, 0.94f},
                                                                     {Lighten, 0.45f, 0.9f},
                                                                     {Additive, 0.85f, 1.0f}};
    for (const auto& [mode, half, all] : cases) {
        UIPlotSunlight::ApplySettings(*light.Material(), {.blendMode = mode, .intensity = 1});
        for (const auto& [alpha, expected] : {std::pair(0.0f, 0.4f), {0.5f, half}, {1.0f, all}}) {
            light.SetColor({0.9f, 0.9f, 0.9f, alpha});
            EXPECT_NEAR(window.Pixels()->PixelAt(8, 4).r, expected * 255, 2)
                << "way " << static_cast<int>(mode) << ", light " << alpha;
        }
    }
}

// Snow would jump when a gust begins or ends.
TEST_F(PlotWeatherTest, GustsBlowAsFarAsTheyAreStrong) {
    // Seconds, hiding the fixture's Step(): no frames are needed, as both functions take the time
    // they are asked about.
    constexpr float Step = 0.01f;
    float way = 0;
    for (int i = 0; i < 3300; ++i) {
        const float time = static_cast<float>(i) * Step;
        // The distance must equal the strength summed up to this moment. Checking before adding
        // makes it start at 0.
        ASSERT_NEAR(PlotWeatherPainter::MoscowGustDistance(time), way, 0.01f) << time;
        way += PlotWeatherPainter::MoscowGust(time + Step / 2) * Step;
    }
    // In 33 seconds the gusts carry 6 in total, so a wind that stays at zero would not pass.
    EXPECT_NEAR(way, 6, 0.01f);
}

}  // namespace
}  // namespace Zantor
