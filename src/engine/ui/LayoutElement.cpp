/*
 * Stores an object's layout wishes and marks the groups around it whenever one of them changes
 * through a setter, or the element is enabled or disabled.
 */
#include "engine/ui/LayoutElement.h"

#include "engine/ui/LayoutGroup.h"

namespace engine {

void LayoutElement::Set(Vector2& field, Vector2 size) {
    // Without this, setting the same size every frame would cause a layout every frame.
    if (size == field) return;
    field = size;
    Layout::MarkDirty(Object());
}

void LayoutElement::SetIgnoreLayout(bool ignore) {
    if (ignore == ignoreLayout_) return;
    ignoreLayout_ = ignore;
    Layout::MarkDirty(Object());
}

void LayoutElement::OnEnabled() {
    Layout::MarkDirty(Object());
}
void LayoutElement::OnDisabled() {
    Layout::MarkDirty(Object());
}

void LayoutElement::Bind(Binder& bind) {
    bind("min", min_);
    bind("preferred", preferred_);
    bind("flexible", flexible_);
    bind("ignoreLayout", ignoreLayout_);
}

ZANTOR_CLASS(LayoutElement, "LayoutElement");

}  // namespace engine
