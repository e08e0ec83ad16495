// White strokes behind the dice of the main screen, as long as this is active.
#pragma once
#include <array>
#include <deque>

#include "engine/ui/MeshGraphic.h"

namespace Zantor {

class MainUIDice3DView;

class DiceTrails : public engine::MeshGraphic {
public:
    void Follow(MainUIDice3DView& view) { dice = &view; }

    void OnLateUpdate() override;
    void OnDisabled() override;
    void BuildMesh(engine::Mesh& mesh) override;

private:
    struct Moment {
        double time;
        engine::Vector2 place;  // in the space of this rectangle
        float size;             // of the die
    };

    engine::Ref<MainUIDice3DView> dice;
    std::array<std::deque<Moment>, 2> ways;  // the latest moment first
};

}  // namespace Zantor
