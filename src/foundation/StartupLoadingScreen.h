// Covers the screen while the app starts, before anything is loaded, and says so when the start fails.
#pragma once
#include <array>
#include <memory>
#include <string>

#include "engine/render/Texture.h"
#include "engine/scene/Scene.h"

namespace engine {
class Image;
class RawImage;
class Text;
}  // namespace engine

namespace Zantor {

class StartupLoadingScreen : public engine::Component {
public:
    // The engine is ready, and there is no scene yet.
    static void LogEngineReady();

    // There is one screen: showing it again gives it the artwork. None is allowed.
    static StartupLoadingScreen& Show(std::shared_ptr<engine::Texture> artwork = nullptr);
    void SetArtwork(std::shared_ptr<engine::Texture> artwork);
    void ShowFailure();
    void Dismiss();

    void OnUpdate() override;
    void OnDestroyed() override;

private:
    void Build();
    engine::SceneObject& AddRect(const char* name, engine::Vector2 size);
    void Arrange();

    static inline engine::Ref<StartupLoadingScreen> instance;

    engine::SceneObject* background = nullptr;
    engine::RawImage* artworkImage = nullptr;  // made for the first artwork
    engine::Image* backdrop = nullptr;
    engine::Text* status = nullptr;
    std::array<engine::Image*, 3> dots{};
    bool failed = false;
    double shownAt = 0;  // seconds of real time
};

}  // namespace Zantor
