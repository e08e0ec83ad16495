/*
 * Covers the app with one persistent canvas, made on the first Show and reached afterwards through
 * the static instance. Build must run before anything else uses the component, because Arrange and
 * OnUpdate dereference the children it creates. From then on each update places the children anew
 * and animates the dots until a failure is shown. Dismiss destroys the object, and OnDestroyed
 * then clears instance so that a later Show builds a new screen.
 */
#include "foundation/StartupLoadingScreen.h"

#include <cmath>

#include "engine/core/Clock.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Text.h"
#include "foundation/panels/Farewell.h"

namespace Zantor {
namespace {

constexpr int AboveAllPanels = 32760;

}  // namespace

void StartupLoadingScreen::LogEngineReady() {
    engine::LogInfo("[Startup] Before scene load t={0:F3}s", engine::Clock::RealTime());
    Show();
}

StartupLoadingScreen& StartupLoadingScreen::Show(std::shared_ptr<engine::Texture> artwork) {
    if (!instance) {
        engine::SceneObject& object = engine::Scene::App().CreateRect("StartupLoadingScreen");
        engine::Scene::App().KeepAlways(object);
        object.Add<engine::Canvas>().SetSortingOrder(AboveAllPanels);
        instance = &object.Add<StartupLoadingScreen>();
        instance->Build();
    }
    // Also runs for a screen that already exists; without artwork it returns at once, so an
    // earlier picture stays.
    instance->SetArtwork(std::move(artwork));
    return *instance;
}

void StartupLoadingScreen::Build() {
    shownAt = engine::Clock::RealTime();
    engine::LogInfo("[LoadingTiming.Startup] shownAt={0:F3}s", shownAt);

    background = &engine::Scene::App().CreateRect("Background", &Object());
    background->GetTransform().Stretch();
    background->Add<engine::Image>().SetColor({27 / 255.0f, 40 / 255.0f, 46 / 255.0f, 1});

    backdrop = &AddRect("LoadingBackdrop", {360, 120}).Add<engine::Image>();
    backdrop->SetColor({0, 0, 0, 0.72f});

    status = &AddRect("Label", {1000, 110}).Add<engine::Text>();
    status->SetText("Loading...");
    status->SetFontSize(32);
    status->SetColor({1, 1, 1, 1});
    status->SetTakesTouches(false);
    status->SetLayers({{.offset = {1, -1}, .color = {0, 0, 0, 0.5f}}});

    for (auto& dot : dots) dot = &AddRect("LoadingDot", {12, 12}).Add<engine::Image>();
    Arrange();
}

engine::SceneObject& StartupLoadingScreen::AddRect(const char* name, engine::Vector2 size) {
    engine::SceneObject& object = engine::Scene::App().CreateRect(name, &Object());
    object.GetTransform().SetSizeDelta(size);
    return object;
}

// On the display in the artwork, which covers the screen. Long screens end within the display: there all
// keeps to its upper edge, the words closer.
void StartupLoadingScreen::Arrange() {
    // The size relative to the reference, per axis. At 1 by 1.2, display and words are both -504,
    // so the label sits at -489 and the dots at -534. At 1.2 by 1, display is -490 but words is
    // -470: the extra width lowers the backdrop by 70 and the words by only 50.
    const engine::Vector2 larger = GetTransform().Size() / engine::Canvas::ReferenceSize;
    const float display = -420 * larger.y - 350 * (larger.x - 1), words = display + 100 * (larger.x - 1);
    backdrop->GetTransform().SetAnchoredPosition({0, display});
    status->GetTransform().SetAnchoredPosition({0, words + 15});
    for (int i = 0; i < 3; ++i) dots[i]->GetTransform().SetAnchoredPosition({28 * (i - 1), words - 30});
}

void StartupLoadingScreen::SetArtwork(std::shared_ptr<engine::Texture> artwork) {
    if (!artwork) return;
    if (!artworkImage) {
        // A child of the background, so that artwork made late doesn't become a sibling after the
        // backdrop, label and dots.
        engine::SceneObject& object = engine::Scene::App().CreateRect("Artwork", background);
        artworkImage = &object.Add<engine::RawImage>();
        artworkImage->SetTakesTouches(false);
        object.Add<engine::AspectFitter>();
    }
    // Set again for each artwork, as the next may have another shape, and before the move below,
    // which leaves the pointer empty.
    artworkImage->Object().Get<engine::AspectFitter>()->SetRatio(static_cast<float>(artwork->Width()) /
                                                                 static_cast<float>(artwork->Height()));
    artworkImage->SetTexture(std::move(artwork));
}

// Each dot swells and fades in 4/3 seconds, a sixth of a second behind the one before.
void StartupLoadingScreen::OnUpdate() {
    Arrange();  // the window may have changed
    if (failed) return;
    for (std::size_t i = 0; i < dots.size(); ++i) {
        // A triangle wave with period 2 in x. At x = 0 swell is 0 and alpha 0.3; at x = 1 swell is
        // 1 and alpha 1. The floor also handles the negative x of the later dots near time 0: x =
        // -0.25 gives swell 0.25.
        const double x = 1.5 * engine::Clock::UnscaledTime() - 0.25 * static_cast<double>(i);
        const double swell = 1 - std::abs(x - 2 * std::floor(x / 2) - 1);
        dots[i]->SetColor({0.65f, 0.87f, 0.38f, static_cast<float>(0.3 + 0.7 * swell)});
    }
}

// Setting failed stops the colour changes, so the dots keep their last alpha, while OnUpdate still
// arranges everything.
void StartupLoadingScreen::ShowFailure() {
    failed = true;
    engine::LogInfo("[LoadingTiming.Startup] failedAfter={0:F3}s", engine::Clock::RealTime() - shownAt);
    status->SetFontSize(28);
    status->SetText("Unable to start. Please restart the app.");
}

void StartupLoadingScreen::Dismiss() {
    engine::LogInfo("[LoadingTiming.Startup] visible={0:F3}s, failed={1}",
                    engine::Clock::RealTime() - shownAt, failed);
    // Needs the living object, so it comes before Destroy.
    Farewell::Show(Object());
    Object().Destroy();
}

void StartupLoadingScreen::OnDestroyed() {
    // Another component of this type going away must not clear the shared screen.
    if (instance == this) instance = nullptr;
}

}  // namespace Zantor
