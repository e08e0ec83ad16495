// Notices a circle that is drawn on the screen with one finger or the mouse.
#pragma once
#include <vector>

#include "engine/core/Vectors.h"

namespace engine {
class Input;
}

namespace Zantor {

class CircleGesture {
public:
    // Asked once a frame; true when the circle is closed.
    bool Update(const engine::Input& input, engine::Vector2 screen);

private:
    std::vector<engine::Vector2> points_;
};

}  // namespace Zantor
