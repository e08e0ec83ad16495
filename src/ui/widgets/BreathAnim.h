// Fades its object's picture and all texts below out and in again, without end. It goes on where it stopped
// when it is enabled again.
#pragma once
#include <vector>

#include "engine/scene/Component.h"

namespace engine {
class Graphic;
}

namespace Zantor {

class BreathAnim : public engine::Component {
public:
    void OnStarted() override;
    void OnUpdate() override;

private:
    struct Faded {
        engine::Ref<engine::Graphic> graphic;
        float alpha;  // at the start
    };
    std::vector<Faded> faded_;
    float elapsed_ = 0;
};

}  // namespace Zantor
