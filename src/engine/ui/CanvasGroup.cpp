#include "engine/ui/CanvasGroup.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/DrawList.h"

namespace engine {
namespace {

ZANTOR_CLASS(CanvasGroup, "CanvasGroup");

// Visits the enabled groups at and above an object, up to one that ignores its parents.
template <class Visitor>
void VisitGroups(const SceneObject& object, Visitor visitor) {
    for (const SceneObject* at = &object; at; at = at->Parent()) {
        bool last = false;
        for (auto& component : at->Components()) {
            auto* group = dynamic_cast<CanvasGroup*>(component.get());
            if (!group || !group->IsEnabled()) continue;
            visitor(*group);
            last |= group->IgnoreParents();
        }
        if (last) return;
    }
}

}  // namespace

void CanvasGroup::SetIgnoreParents(bool ignore) {
    if (ignore == ignoreParents_) return;
    ignoreParents_ = ignore;
    DrawList::Of(Object().GetScene()).MarkTree();
}

float CanvasGroup::AlphaAt(const SceneObject& object) {
    float alpha = 1;
    VisitGroups(object, [&](const CanvasGroup& group) { alpha *= group.Alpha(); });
    return alpha;
}
bool CanvasGroup::InteractableAt(const SceneObject& object) {
    bool interactable = true;
    VisitGroups(object, [&](const CanvasGroup& group) { interactable &= group.Interactable(); });
    return interactable;
}
bool CanvasGroup::BlocksTouchesAt(const SceneObject& object) {
    bool blocks = true;
    VisitGroups(object, [&](const CanvasGroup& group) { blocks &= group.BlocksTouches(); });
    return blocks;
}

void CanvasGroup::Bind(Binder& bind) {
    bind("alpha", alpha_);
    bind("interactable", interactable_);
    bind("blocksTouches", blocksTouches_);
    bind("ignoreParents", ignoreParents_);
}

void CanvasGroup::OnEnabled() {
    DrawList::Of(Object().GetScene()).MarkTree();
}
void CanvasGroup::OnDisabled() {
    DrawList::Of(Object().GetScene()).MarkTree();
}

}  // namespace engine
