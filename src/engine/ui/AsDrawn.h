// How a template was drawn: where each object stands, how large, turned, coloured and visible it is.
//
// Code that moves, fades and hides what it likes goes back to that with one call, and has to remember
// nothing. Texts, pictures and sizes stay as they are, and so does what was made after Remember.
#pragma once
#include <vector>

#include "engine/core/Vectors.h"
#include "engine/scene/SceneObject.h"

namespace engine {

class CanvasGroup;
class Graphic;

class AsDrawn {
public:
    void Remember(SceneObject& root);
    // Ends all tweens below, too. The root itself stays as active as it is.
    void Restore();

private:
    struct Item {
        Ref<SceneObject> object;
        Ref<Graphic> graphic;
        Ref<CanvasGroup> group;
        bool active;
        bool hasPlace;  // else a layout group places it
        Vector3 position;
        Quaternion rotation;
        Vector3 scale;
        Color color;
        float alpha;
    };

    Ref<SceneObject> root_;
    std::vector<Item> items_;
};

}  // namespace engine
