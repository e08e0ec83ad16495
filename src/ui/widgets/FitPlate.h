// Makes the plate on which words stand as wide as their longest line: one line as long as they fit, then as
// many as they need. What the template leaves free around the words stays free.
#pragma once
#include <algorithm>
#include <cmath>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Text.h"

namespace Zantor {

inline void FitPlate(engine::Text& words, float widest, float lowest) {
    engine::Transform& plate = words.Object().Parent()->GetTransform();
    const engine::Vector2 free = plate.Size() - words.GetTransform().Size();
    const auto fit = [&](float width) {
        const float height = std::ceil(words.PreferredHeight(width));
        plate.SetSizeDelta({width + free.x, std::max(height + free.y, lowest)});
        float left = widest, right = -widest;
        for (auto& letter : words.Characters()) {
            left = std::min(left, letter.place.x);
            right = std::max(right, letter.place.Right());
        }
        return std::ceil(right - left) + 1;
    };
    // In less room they may break elsewhere.
    float width = std::min(std::ceil(words.PreferredWidth()) + 1, widest);
    for (float longest = fit(width); longest > 0 && longest < width; longest = fit(width)) width = longest;
}

}  // namespace Zantor
