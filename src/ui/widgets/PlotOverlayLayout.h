// Where marks lie on the picture of a square. The squares are drawn in two styles: in the classic one
// ("plots") marks keep to the picture's own frame, in the other one they lie as their template has them.
#pragma once
#include <optional>
#include <string>

#include "engine/core/Vectors.h"
#include "engine/scene/Ref.h"

namespace engine {
class Sprite;
class Transform;
class SceneObject;
}  // namespace engine

namespace Zantor {

class PlotOverlayLayout {
public:
    engine::Vector2 anchor{0, 0}, pivot{0, 0}, sizeInCardWidths{0, 0};
    bool heightRelativeToCardHeight = false;

    PlotOverlayLayout(engine::Vector2 anchor, engine::Vector2 pivot, engine::Vector2 sizeInCardWidths,
                      bool heightRelativeToCardHeight = false);

    static bool IsPlotsPath(std::string path);

    // Lays the target out on its parent, the card; or gives it back the place that it had before.
    void Apply(engine::SceneObject* target, bool usePlots);

private:
    struct Place {
        engine::Vector2 anchorMin, anchorMax, pivot, position, size;
    };
    engine::Ref<engine::SceneObject> _target;
    Place _own;
    bool _usingPlots = false;
};

// Where the window of each square's picture ends, in parts of the picture: left and right from its left edge,
// bottom from its lower one.
struct PlotCardInnerFrames {
    struct Edges {
        float left, right, bottom;
    };
    static std::optional<Edges> TryGetBottomEdges(const engine::Sprite* picture);
};

}  // namespace Zantor
