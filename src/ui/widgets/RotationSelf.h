// Turns without end.
#pragma once
#include "engine/scene/Component.h"

namespace Zantor {

class RotationSelf : public engine::Component {
public:
    float rotationSpeed = -360;  // degrees a second; clockwise is negative
    bool useUnscaledTime = false;

    void SetRotationSpeed(float speed) { rotationSpeed = speed; }

    void Bind(engine::Binder& bind) override;
    void OnUpdate() override;
};

}  // namespace Zantor
