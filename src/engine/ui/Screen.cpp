/*
 * Keeps a size and a safe area for each scene. A new size fits the scene's canvases at once; a
 * reset goes back to the reference size and an empty safe area.
 */
#include "engine/ui/Screen.h"

#include "engine/core/Reset.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"

namespace engine {
namespace {
const bool resets = Reset::Also([] {
    for (Scene* scene : Scene::All()) {
        Screen::Of(*scene).SetSize(Canvas::ReferenceSize);
        Screen::Of(*scene).SetSafeArea({});
    }
});
}  // namespace

Screen& Screen::Of(const Scene& scene) {
    return scene.Part<Screen>();
}

Screen& Screen::App() {
    return Of(Scene::App());
}

void Screen::SetSize(Vector2 size) {
    // A size without width or height is ignored, and the last one stays.
    if (size == size_ || size.x <= 0 || size.y <= 0) return;
    size_ = size;
    for (Canvas* canvas : scene_.FindComponents<Canvas>(true)) canvas->FitScreen();
}

Rect Screen::SafeArea() const {
    return safeArea_ == Rect{} ? Rect{0, 0, size_.x, size_.y} : safeArea_;
}

}  // namespace engine
