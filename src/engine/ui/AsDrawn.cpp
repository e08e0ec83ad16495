#include "engine/ui/AsDrawn.h"

#include "engine/animation/Tween.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/LayoutGroup.h"

namespace engine {

void AsDrawn::Remember(SceneObject& root) {
    root_ = &root;
    items_.clear();
    root.Visit(true, [this](SceneObject& object) {
        const Transform& transform = object.GetTransform();
        const auto* graphic = object.Get<Graphic>();
        const auto* group = object.Get<CanvasGroup>();
        const auto* element = object.Get<LayoutElement>();
        const bool hasPlace = &object != root_.Get() &&
                              (!object.Parent()->Get<LayoutGroup>() || (element && element->IgnoreLayout()));
        items_.push_back({&object, object.IsActiveSelf(), hasPlace, transform.AnchoredPosition3(),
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
        if (item.object != root_) {
            transform.SetLocalRotation(item.rotation);
            transform.SetLocalScale(item.scale);
        }
        if (auto* graphic = item.object->Get<Graphic>()) graphic->SetColor(item.color);
        if (auto* group = item.object->Get<CanvasGroup>()) group->SetAlpha(item.alpha);
        if (item.object != root_) item.object->SetActive(item.active);
    }
}

}  // namespace engine
