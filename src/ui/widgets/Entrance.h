// Lets something come in the way everything does here, whenever it is shown: it grows a little and fades in.
// Parts of a panel follow each other 0.06 s apart:
//
//     <Frame.Entrance look="panel" .../>  <Banner.Entrance delay="0.06" .../>
#pragma once
#include "engine/animation/Tween.h"
#include "engine/scene/Component.h"

namespace Zantor {

class Entrance : public engine::Component {
public:
    void Bind(engine::Binder& bind) override;
    void OnCreated() override { scale_ = GetTransform().LocalScale(); }
    void OnEnabled() override;
    void OnDisabled() override { Finish(); }

    void Finish();  // it is there at once

private:
    float delay = 0, duration = 0.35f, from = 0.9f;
    engine::Vector3 scale_{1, 1, 1};  // as it was drawn
    engine::Tween coming_;
};

}  // namespace Zantor
