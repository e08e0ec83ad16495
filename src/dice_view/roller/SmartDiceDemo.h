// Tries a die by hand, without a board: R for a whole throw, M it is moved, T it is thrown, 1 to 6 the
// result.
#pragma once
#include <string>

#include "engine/scene/Component.h"

namespace Zantor {

class SmartDiceRoller;

class SmartDiceDemo : public engine::Component {
public:
    engine::Ref<SmartDiceRoller> roller;  // without it the first one of the scene
    float bleLatency = 0.3f;              // seconds that a real result takes to arrive
    std::string status = "R = 模拟一轮   M/T/1-6 = 手动发送 运动/扔出/点数";

    engine::Routine Round();

    void Bind(engine::Binder& bind) override;
    void OnStarted() override;
    void OnUpdate() override;
    void OnGui() override;
};

}  // namespace Zantor
