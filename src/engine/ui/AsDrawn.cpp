#include "engine/ui/AsDrawn.h"

#include "engine/animation/Tween.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/LayoutGroup.h"

namespace engine {

void AsDrawn::Remember(SceneObject& root) {
    root_ = &root;
    items_.clear();
    root.Visit(true, [this](SceneObject& object) {
        const Transform& transform = object.GetTransform();
        auto* graphic = object.Get<Graphic>();
        auto* group = object.Get<CanvasGroup>();
        const SceneObject* parent = object.Parent();
        items_.push_back({&object, graphic, group, object.IsActiveSelf(),
                          !parent || !parent->Get<LayoutGroup>(), transform.AnchoredPosition3(),
                          transform.LocalRotation(), transform.LocalScale(),
                          graphic ? graphic->Color() : Color(), group ? group->Alpha() : 1});
        return true;
    });
}

void AsDrawn::Restore() {
    if (root_) Tween::KillBelow(*root_);
    for (Item& item : items_) {
        if (!item.object) continue;
        Transform& transform = item.object->GetTransform();
        if (item.hasPlace) transform.SetAnchoredPosition3(item.position);
        transform.SetLocalRotation(item.rotation);
        transform.SetLocalScale(item.scale);
        if (item.graphic) item.graphic->SetColor(item.color);
        if (item.group) item.group->SetAlpha(item.alpha);
        if (item.object != root_) item.object->SetActive(item.active);
    }
}

}  // namespace engine
