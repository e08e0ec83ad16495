// Fades and locks everything below its object as one.
//
// The switches are independent of each other: an invisible group still takes touches. Each of them counts
// down the tree until a group that ignores its parents.
#pragma once
#include "engine/scene/Component.h"

namespace engine {

class CanvasGroup : public Component {
public:
    float Alpha() const { return alpha_; }
    void SetAlpha(float alpha) { alpha_ = alpha; }
    bool Interactable() const { return interactable_; }
    void SetInteractable(bool interactable) { interactable_ = interactable; }
    bool BlocksTouches() const { return blocksTouches_; }
    void SetBlocksTouches(bool blocks) { blocksTouches_ = blocks; }
    bool IgnoreParents() const { return ignoreParents_; }
    void SetIgnoreParents(bool ignore);

    // What all enabled groups at and above an object come to.
    static float AlphaAt(const SceneObject& object);
    static bool InteractableAt(const SceneObject& object);
    static bool BlocksTouchesAt(const SceneObject& object);

    void Bind(Binder& bind) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    float alpha_ = 1;
    bool interactable_ = true, blocksTouches_ = true, ignoreParents_ = false;
};

}  // namespace engine
