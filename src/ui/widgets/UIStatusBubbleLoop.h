// Lets a bubble pop up, stay for a while, and go, again and again. It begins hidden whenever it is enabled.
#pragma once
#include "engine/core/Vectors.h"
#include "engine/scene/Component.h"

namespace Zantor {

class UIStatusBubbleLoop : public engine::Component {
public:
    static constexpr float InDuration = 0.42f, HoldDuration = 4, OutDuration = 0.28f, HiddenDuration = 2.5f;

    void OnEnabled() override;
    void OnUpdate() override;
    void OnDisabled() override;

private:
    static float ScaleAt(float time);

    engine::Vector3 restingScale{1, 1, 1};
    bool captured = false;
    float elapsed = 0;  // unscaled
};

}  // namespace Zantor
