// Lights and stars on a square's card that has risen. They lie on a child of the card.
#pragma once
#include "engine/scene/Component.h"

namespace Zantor {

class UIPlotUpgradeFx : public engine::Component {
public:
    static void Play(engine::SceneObject& card) {}
    static void Stop(engine::SceneObject& card) {}
};

}  // namespace Zantor
