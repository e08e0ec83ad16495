// The part of a parent's rectangle that no notch or round corner of the device covers.
#pragma once
#include <optional>

#include "engine/core/Vectors.h"

namespace engine {
class Transform;
}

namespace Zantor {

class SafeArea {
public:
    // In the parent's own space. None when nothing of it is safe, or it lies on no canvas.
    static std::optional<engine::Rect> In(const engine::Transform& parent);
};

}  // namespace Zantor
