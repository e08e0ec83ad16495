// Shows a button going down under a finger: another picture, and its label a little lower. A tap too short to
// be seen is shown for a moment.
#pragma once
#include <memory>

#include "engine/scene/Component.h"
#include "engine/ui/Pointer.h"

namespace engine {

class Image;
class SceneObject;
class Sprite;

class PressedLook : public Component, public PressReceiver {
public:
    static constexpr float ShortestTime = 0.24f;  // seconds

    void Tap();  // as a short tap would

    void Bind(Binder& bind) override;
    void OnPress(const PointerEvent& event) override;
    void OnRelease(const PointerEvent& event) override { held_ = false; }
    void OnUpdate() override;
    void OnDisabled() override;

private:
    void Show(bool down);

    Ref<Image> face_;
    Ref<SceneObject> label_;
    std::shared_ptr<Sprite> pressed_;
    float depth_ = 8;
    bool held_ = false, down_ = false;
    double since_ = 0;
    Vector2 rest_{0, 0};  // of the label, while it is down
};

}  // namespace engine
