// Marks a card as the selected one: it floats up and down, and light sweeps over its picture.
//
// The picture may be another object's, whose UIImageSweepLight is the field "sweep" then.
//
// The floating is added after each frame's updates and taken off before those of the next one, so that the
// card's own place stays free for layouts and tweens. While a tween holds the card, it doesn't float.
#pragma once
#include "engine/core/Vectors.h"
#include "engine/scene/Component.h"

namespace Zantor {

class UIImageSweepLight;

class UIMainCardSelectedMotion : public engine::Component {
public:
    void SetSelected(bool value);
    void SetFloating(float newHeight, float newHalfSeconds) {
        height = newHeight;
        halfSeconds = newHalfSeconds;
    }
    void RemoveOffset();  // for whoever places the card in the middle of a frame

    void Bind(engine::Binder& bind) override;
    void OnEnabled() override;
    void OnEarlyUpdate() override { RemoveOffset(); }
    void OnLateUpdate() override;
    void OnDisabled() override;

private:
    void PlaySweep();
    void StopSweep();

    engine::Ref<UIImageSweepLight> sweep;
    bool selected = false;
    float height = 6, halfSeconds = 0.8f;  // from one end to the other
    float phase = 0;
    engine::Vector3 appliedOffset{0, 0, 0};
    float left_ = 0;  // its height when this left it: at another one a layout has placed it anew
};

}  // namespace Zantor
