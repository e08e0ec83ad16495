#include "engine/scene/Scene.h"
#include "engine/ui/Image.h"
#include "engine/ui/Screen.h"
#include "engine/ui/Text.h"
#include "foundation/StartupLoadingScreen.h"
#include "foundation/UICameraAdpterUtil.h"
#include "support/Harness.h"

namespace Zantor {
namespace {

class StartupScreen : public engine::EngineTest {
protected:
    static std::vector<float> Dots(StartupLoadingScreen& screen) {
        std::vector<float> alphas;
        for (auto* image : screen.Object().GetAllInChildren<engine::Image>())
            if (image->Object().Name() == "LoadingDot") alphas.push_back(image->Color().a);
        return alphas;
    }
};

TEST_F(StartupScreen, PulsesUntilItFails) {
    auto& screen = StartupLoadingScreen::Show();
    StepFor(1);
    // Each dot is a sixth of a second behind the one before it.
    const auto before = Dots(screen);
    ASSERT_EQ(before.size(), 3u);
    StepFor(1.0 / 6, 1.0 / 60);
    EXPECT_NEAR(Dots(screen)[1], before[0], 0.05);
    EXPECT_NEAR(Dots(screen)[2], before[1], 0.05);
    EXPECT_GT(std::abs(before[0] - before[1]), 0.1);

    screen.ShowFailure();
    const auto still = Dots(screen);
    StepFor(0.3);
    EXPECT_EQ(Dots(screen), still);
    EXPECT_EQ(screen.Object().Find("Label")->Get<engine::Text>()->GetText(),
              "Unable to start. Please restart the app.");
}

TEST_F(StartupScreen, IsOneAndSurvivesItsScene) {
    auto& screen = StartupLoadingScreen::Show();
    EXPECT_EQ(screen.Object().FindBelow("Artwork"), nullptr);
    const std::vector<std::uint8_t> pixels(2 * 1 * 4, 255);
    EXPECT_EQ(&StartupLoadingScreen::Show(engine::Texture::FromPixels(2, 1, pixels)), &screen);
    engine::Scene::App().Clear();
    Step();
    ASSERT_TRUE(screen.IsAlive());
    // The picture covers the screen.
    EXPECT_EQ(screen.Object().FindBelow("Artwork")->GetTransform().Size(), engine::Vector2(2160, 1080));

    screen.Dismiss();
    auto& second = StartupLoadingScreen::Show();
    EXPECT_NE(&second, &screen);
}

TEST_F(StartupScreen, StandsOnTheDisplayInItsArtwork) {
    auto& screen = StartupLoadingScreen::Show();
    for (const engine::Vector2 size :
         {engine::Vector2{1600, 1200}, {1920, 1080}, {2400, 1080}, {2520, 1080}}) {
        engine::Screen::App().SetSize(size);
        StepFor(0.1);
        const engine::Vector2 shown = screen.GetTransform().Size();
        const float artwork = std::max(shown.x / 1920, shown.y / 1080);
        const float top = -350 * artwork, bottom = std::max(-490 * artwork, -shown.y / 2);
        const auto keepsWithin = [&](const char* name, float height) {
            const float middle = screen.Object().Find(name)->GetTransform().AnchoredPosition().y;
            EXPECT_LT(middle + height / 2, top) << name << " on " << size.x;
            EXPECT_GT(middle - height / 2, bottom) << name << " on " << size.x;
        };
        keepsWithin("Label", 30);
        keepsWithin("LoadingDot", 12);
    }
}

TEST_F(StartupScreen, ComparesTheShapeOfTheScreen) {
    struct {
        engine::Vector2 screen;
        bool larger;
        float pad, width;
    } cases[] = {
        {{1920, 1080}, false, 1, 1920},
        {{2400, 1080}, false, 1.25f, 2400},
        {{1440, 1080}, true, 0.75f, 1920},
    };
    for (auto& [screen, larger, pad, width] : cases) {
        engine::Screen::App().SetSize(screen);
        EXPECT_EQ(UICameraAdpterUtil::IsLargerThenStandard(), larger);
        EXPECT_NEAR(UICameraAdpterUtil::GetPadScale(), pad, 1e-4);
        EXPECT_NEAR(UICameraAdpterUtil::GetFullScale(), 1 / pad, 1e-4);
        EXPECT_NEAR(UICameraAdpterUtil::GetRealWidthPx(), width, 0.1);
    }
}

}  // namespace
}  // namespace Zantor
