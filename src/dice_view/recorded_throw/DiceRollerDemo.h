// Tries a DiceRoller by hand: 1 to 6 throws that face, Space any, C goes through all recordings in turn.
#pragma once
#include <string>

#include "engine/scene/Component.h"

namespace Zantor {

class DiceRoller;

class DiceRollerDemo : public engine::Component {
public:
    engine::Ref<DiceRoller> roller;  // without it the first one of the scene
    bool cycleClips = false;
    int clip = -1;
    std::string status = "1-6 / Space / C";

    void Roll(int result);

    void Bind(engine::Binder& bind) override;
    void OnStarted() override;
    void OnUpdate() override;
    void OnGui() override;
};

}  // namespace Zantor
