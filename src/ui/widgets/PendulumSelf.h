// Swings about its pivot, 20 degrees to each side, half a second each way.
#pragma once
#include "engine/scene/Component.h"

namespace Zantor {

class PendulumSelf : public engine::Component {
public:
    void OnUpdate() override;

private:
    float elapsed_ = 0;
};

}  // namespace Zantor
