// Where marks lie on the picture of a square. The squares are drawn in two styles: in the classic one
// ("plots") marks keep to the picture's own frame, in the other one they lie as their template has them.
#pragma once
#include <string>

#include "engine/core/Vectors.h"
#include "engine/scene/Ref.h"

namespace engine {
class Transform;
class SceneObject;
}  // namespace engine

namespace Zantor {

class PlotOverlayLayout {
public:
    engine::Vector2 anchor{0, 0}, pivot{0, 0}, sizeInCardWidths{0, 0};

    PlotOverlayLayout(engine::Vector2 anchor, engine::Vector2 pivot, engine::Vector2 sizeInCardWidths)
        : anchor(anchor), pivot(pivot), sizeInCardWidths(sizeInCardWidths) {}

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

}  // namespace Zantor
