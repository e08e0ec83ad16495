// One of a row of pictures that move past, place by place to the left, and begin again at the right.
#pragma once
#include "engine/scene/Component.h"

namespace Zantor {

class LotteryAnimItem : public engine::Component {
public:
    static constexpr float PlaceWidth = 172, SecondsPerPlace = 0.5f;

    float rightmostPosition = 1060, leftmostPosition = 200;  // anchored

    void Bind(engine::Binder& bind) override;
    void OnStarted() override { Step(); }
    void OnUpdate() override;

private:
    void Step();

    float targetX = 0;
    float fromX_ = 0, elapsed_ = 0;  // of this step
};

}  // namespace Zantor
