// How a template was drawn: where each object stands, how large, turned, coloured and visible it is.
//
// Code that moves, fades and hides what it likes goes back to that with one call, and has to remember
// nothing. Texts, pictures and sizes stay as they are, and so does what was made after Remember.
#pragma once
#include <vector>

#include "engine/core/Vectors.h"
#include "engine/scene/SceneObject.h"

namespace engine {

class AsDrawn {
public:
    void Remember(SceneObject& root);
    // The tweens that move any of it end, but for those that belong to somebody. The root stays where it is,
    // as large and as active: it may have been drawn before it was hung up.
    void Restore();

private:
    struct Item {
        Ref<SceneObject> object;
        bool active;
        bool hasPlace;  // else a layout group places it, or whoever has the template
        Vector3 position;
        Quaternion rotation;
        Vector3 scale;
        Color color;  // of its graphic
        float alpha;  // of its canvas group
    };

    Ref<SceneObject> root_;
    std::vector<Item> items_;
};

}  // namespace engine
