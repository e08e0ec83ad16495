#include "engine/scene/SceneObject.h"

#include <algorithm>

#include "engine/scene/RoutineRunner.h"
#include "engine/scene/Scene.h"

namespace engine {

SceneObject::SceneObject(Scene& scene, std::string name, int id)
    : scene_(scene), name_(std::move(name)), id_(id), transform_(*this) {}

bool SceneObject::IsBelow(const SceneObject& ancestor) const {
    for (const SceneObject* object = this; object; object = object->parent_)
        if (object == &ancestor) return true;
    return false;
}

void SceneObject::SetParent(SceneObject* parent, bool keepWorldPlace) {
    if (parent == parent_ || dying_) return;
    if (parent && !parent->IsAlive()) return Destroy();
    if (parent && parent->IsBelow(*this)) {
        LogError("{0} can't be put below itself", name_);
        return;
    }
    Vector3 position = transform_.Position(), scale = transform_.Scale();
    Quaternion rotation = transform_.Rotation();

    std::erase(parent_ ? parent_->children_ : scene_.roots_, this);
    parent_ = parent;
    (parent ? parent->children_ : scene_.roots_).push_back(this);
    ++scene_.treeVersion_;
    transform_.MarkMoved();
    transform_.UpdateRect();
    if (keepWorldPlace) {
        transform_.SetPosition(position);
        transform_.SetRotation(rotation);
        Vector3 above = parent ? parent->transform_.Scale() : Vector3(1, 1, 1);
        auto divide = [](float a, float b) { return b == 0 ? a : a / b; };
        transform_.SetLocalScale(
            {divide(scale.x, above.x), divide(scale.y, above.y), divide(scale.z, above.z)});
    }
    UpdateActive();
}

bool SceneObject::EndsPath(std::string_view path) const {
    for (const SceneObject* object = this; object; object = object->parent_) {
        const auto slash = path.rfind('/');
        if (object->name_ != path.substr(slash + 1)) return false;
        if (slash == std::string_view::npos) return true;
        path = path.substr(0, slash);
    }
    return false;
}

int SceneObject::SiblingIndex() const {
    auto& siblings = parent_ ? parent_->children_ : scene_.roots_;
    return static_cast<int>(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void SceneObject::SetSiblingIndex(int index) {
    if (!IsAlive()) return;
    auto& siblings = parent_ ? parent_->children_ : scene_.roots_;
    auto from = siblings.begin() + SiblingIndex();
    auto to = siblings.begin() + std::clamp(index, 0, static_cast<int>(siblings.size()) - 1);
    if (from == to) return;
    ++scene_.treeVersion_;
    if (from < to)
        std::rotate(from, from + 1, to + 1);
    else
        std::rotate(to, from, from + 1);
}

void SceneObject::SetAsLastSibling() {
    SetSiblingIndex(static_cast<int>((parent_ ? parent_->children_ : scene_.roots_).size()) - 1);
}

void SceneObject::SetLayer(int layer, bool withChildren) {
    layer_ = layer;
    if (!withChildren) return;
    for (SceneObject* child : children_) child->SetLayer(layer, true);
}

void SceneObject::SetActive(bool active) {
    if (active == activeSelf_) return;
    activeSelf_ = active;
    UpdateActive();
}

// Brings the flags below up to date first, then tells the components: a callback sees the whole tree as it
// now is, and may change it again.
void SceneObject::UpdateActive() {
    bool active = activeSelf_ && (!parent_ || parent_->active_);
    if (active == active_) return;
    auto mark = [](auto& self, SceneObject& object, bool parentActive) -> void {
        object.active_ = object.activeSelf_ && parentActive;
        for (SceneObject* child : object.children_) self(self, *child, object.active_);
    };
    mark(mark, *this, !parent_ || parent_->active_);

    auto below = ComponentsBelow();
    for (auto& component : below)
        if (component) Scene::Refresh(*component);
    for (auto& component : below)
        if (component && !component->object_->active_) component->StopAllRoutines();
}

void SceneObject::TellRectChanged() {
    for (std::size_t i = 0; i < components_.size(); ++i) {
        Component& component = *components_[i];
        if (component.running_) Guarded(component.ClassName(), [&] { component.OnRectChanged(); });
    }
}

std::vector<Ref<Component>> SceneObject::ComponentsBelow() const {
    std::vector<Ref<Component>> result;
    Visit(true, [&](SceneObject& object) {
        for (auto& component : object.components_)
            if (!component->dying_) result.push_back(component.get());
        return true;
    });
    return result;
}

void SceneObject::Attach(std::unique_ptr<Component> component, const ClassInfo& info) {
    static long long age = 0;
    Component& added = *component;
    added.object_ = this;
    added.class_ = &info;
    added.age_ = ++age;
    components_.push_back(std::move(component));
    if (IsAlive()) return Scene::Enliven(added);
    // Whoever destroyed this object may still be at work on it: what is added now goes with it.
    added.dying_ = true;
    added.MarkDead();
}

Component* SceneObject::Add(std::string_view className) {
    const ClassInfo* info = FindClass(className);
    if (!info) {
        LogError("there is no component class {0} to add to {1}", className, name_);
        return nullptr;
    }
    auto component = info->make();
    Component* result = component.get();
    Attach(std::move(component), *info);
    return result;
}

SceneObject* SceneObject::Find(std::string_view path) const {
    auto slash = path.find('/');
    std::string_view first = path.substr(0, slash);
    for (SceneObject* child : children_) {
        if (child->name_ != first) continue;
        if (slash == std::string_view::npos) return child;
        if (SceneObject* found = child->Find(path.substr(slash + 1))) return found;
    }
    return nullptr;
}

SceneObject* SceneObject::FindBelow(std::string_view name) const {
    for (SceneObject* child : children_) {
        if (child->name_ == name) return child;
        if (SceneObject* found = child->FindBelow(name)) return found;
    }
    return nullptr;
}

}  // namespace engine
