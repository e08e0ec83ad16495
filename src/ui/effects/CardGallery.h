// The page Examples/CardGlow: great cards as they live in the game, and the glow on the hacker rabbit's.
#pragma once
#include <vector>

#include "engine/scene/Component.h"

namespace engine {
class Graphic;
}

namespace Zantor {

class CardGallery : public engine::Component {
public:
    void Bind(engine::Binder& bind) override;
    void OnStarted() override;
    void OnDisabled() override;

private:
    std::vector<engine::Ref<engine::Graphic>> living, glowing;  // images, and figures that hold a card
};

}  // namespace Zantor
