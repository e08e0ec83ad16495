/*
 * Gathers the positions of a single touch from frame to frame and reports a circle once the path
 * is long enough and ends near its start. Lifting the finger, a second touch or a sharp turn
 * starts the path over.
 */
#include "diagnostics/CircleGesture.h"

#include <cmath>

#include "engine/ui/Input.h"

namespace Zantor {

using engine::Vector2;

bool CircleGesture::Update(const engine::Input& input, Vector2 screen) {
    const auto& touches = input.Touches();
    if (touches.size() != 1 || touches[0].phase == engine::TouchPhase::Ended ||
        touches[0].phase == engine::TouchPhase::Cancelled) {
        points_.clear();
        return false;
    }
    const Vector2 position = touches[0].position;
    if (!points_.empty() && glm::length(position - points_.back()) <= 10) return false;
    points_.push_back(position);
    if (points_.size() < 10) return false;

    Vector2 sum(0, 0), previous(0, 0);
    float length = 0;
    // The newest point is left out, so its step counts only once another point follows.
    for (std::size_t i = 1; i + 1 < points_.size(); ++i) {
        const Vector2 step = points_[i] - points_[i - 1];
        if (glm::dot(step, previous) < 0) {  // nobody draws a circle with sharp corners
            points_.clear();
            return false;
        }
        sum = sum + step;
        length += glm::length(step);
        previous = step;
    }
    const int around = static_cast<int>(screen.x) + static_cast<int>(screen.y);
    // On a 1920 by 1080 screen around is 3000: the path must be longer than 750, its ends less
    // than 375 apart.
    const int shortest = around / 4, widestGap = around / 8;
    if (length <= static_cast<float>(shortest) || glm::length(sum) >= static_cast<float>(widestGap))
        return false;
    points_.clear();
    return true;
}

}  // namespace Zantor
