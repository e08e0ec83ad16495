// The surface that a scene is shown on, in pixels, y up. It has a size without any window, so that everything
// can be laid out off-screen; a window that shows the scene keeps it up to date.
#pragma once
#include "engine/core/Vectors.h"

namespace engine {

class Scene;

class Screen {
public:
    static Screen& Of(const Scene& scene);
    static Screen& App();  // of the app's own scene

    Vector2 Size() const { return size_; }
    void SetSize(Vector2 size);  // canvases follow inside the call

    // What no notch or round corner covers; all of the screen while it is empty.
    Rect SafeArea() const;
    void SetSafeArea(const Rect& area) { safeArea_ = area; }

    explicit Screen(const Scene& scene) : scene_(scene) {}

private:
    const Scene& scene_;
    Vector2 size_{1920, 1080};
    Rect safeArea_;
};

}  // namespace engine
