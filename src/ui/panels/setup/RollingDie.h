// A large die that rolls to the right over the ground, beneath the middle of its rectangle.
#pragma once
#include <memory>

#include "engine/render/Stage.h"
#include "engine/scene/SceneObject.h"

namespace Zantor {

class RollingDie : public engine::Component {
public:
    float speed = 0;  // edges in a second

    void Bind(engine::Binder& bind) override;
    void OnCreated() override;
    void OnLateUpdate() override;
    void OnDestroyed() override;

private:
    engine::Ref<engine::SceneObject> rig_;
    std::unique_ptr<engine::Stage> stage_;
    float angle_ = 0;
};

}  // namespace Zantor
