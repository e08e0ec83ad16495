// A named node of the scene: a place, children in order, and components.
//
// Three tests of activity are told apart: its own flag, being active in the hierarchy (all parents too), and,
// for a component, being active and enabled.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"
#include "engine/scene/Transform.h"

namespace engine {

class Scene;

class SceneObject final : public Managed {
public:
    SceneObject(Scene& scene, std::string name, int id);

    const std::string& Name() const { return name_; }
    void SetName(std::string name) { name_ = std::move(name); }
    int Id() const { return id_; }
    Scene& GetScene() const { return scene_; }
    Transform& GetTransform() { return transform_; }
    const Transform& GetTransform() const { return transform_; }

    // The tree. A new parent may keep the object's place in the world, or take its local values as they are.
    SceneObject* Parent() const { return parent_; }
    void SetParent(SceneObject* parent, bool keepWorldPlace = true);
    const std::vector<SceneObject*>& Children() const { return children_; }
    bool IsBelow(const SceneObject& ancestor) const;  // also true for itself
    bool EndsPath(std::string_view path) const;       // "card/price": its name is price, its parent's card
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    void SetAsFirstSibling() { SetSiblingIndex(0); }
    void SetAsLastSibling();

    int Layer() const { return layer_; }
    void SetLayer(int layer, bool withChildren = false);

    bool IsActiveSelf() const { return activeSelf_; }
    bool IsActiveInHierarchy() const { return active_; }
    void SetActive(bool active);

    // Components.
    template <class T>
    T& Add() {
        auto component = std::make_unique<T>();
        T& result = *component;
        Attach(std::move(component), ClassOf<T>());
        return result;
    }
    Component* Add(std::string_view className);  // none, and an error line, for an unknown class
    template <class T>
    T& GetOrAdd() {
        T* found = Get<T>();
        return found ? *found : Add<T>();
    }
    template <class T>
    T* Get() const {
        for (auto& component : components_)
            if (T* found = As<T>(*component)) return found;
        return nullptr;
    }
    const std::vector<std::unique_ptr<Component>>& Components() const { return components_; }

    // In this object and below, in tree order.
    template <class T>
    T* GetInChildren(bool withInactive = false) const {
        T* result = nullptr;
        Visit(withInactive, [&](SceneObject& object) { return (result = object.Get<T>()) == nullptr; });
        return result;
    }
    template <class T>
    std::vector<T*> GetAllInChildren(bool withInactive = false) const {
        std::vector<T*> result;
        Visit(withInactive, [&](SceneObject& object) {
            for (auto& component : object.components_)
                if (T* found = As<T>(*component)) result.push_back(found);
            return true;
        });
        return result;
    }
    // In this object and its parents, the nearest first.
    template <class T>
    T* GetInParents() const {
        for (const SceneObject* object = this; object; object = object->parent_)
            if (T* found = object->Get<T>()) return found;
        return nullptr;
    }

    // "Anchor/mask": children by name, inactive ones too.
    SceneObject* Find(std::string_view path) const;
    // The first of that name below, depth first, inactive ones too.
    SceneObject* FindBelow(std::string_view name) const;

    // Visits this object and everything below in tree order until the visitor answers false.
    template <class Visitor>
    bool Visit(bool withInactive, Visitor&& visitor) const {
        if (!withInactive && !active_) return true;
        if (!visitor(const_cast<SceneObject&>(*this))) return false;
        for (SceneObject* child : children_)
            if (!child->Visit(withInactive, visitor)) return false;
        return true;
    }

    // Runs the disabled callbacks, ends the routines and runs the destroyed callbacks of everything below
    // inside the call. From then on all of it tests as none; the memory is freed at the end of the frame.
    void Destroy();

private:
    friend class Component;
    friend class Scene;
    friend class Transform;

    template <class T>
    static T* As(Component& component) {
        if constexpr (std::is_same_v<T, Component>) {
            return &component;
        } else {
            return dynamic_cast<T*>(&component);
        }
    }
    void Attach(std::unique_ptr<Component> component, const ClassInfo& info);
    void UpdateActive();
    void TellRectChanged();
    std::vector<Ref<Component>> ComponentsBelow() const;

    Scene& scene_;
    std::string name_;
    int id_;
    int layer_ = 0;
    bool activeSelf_ = true;
    bool active_ = true;
    bool dying_ = false;
    bool destroyedHere_ = false;  // its own Destroy was called, not only that of a parent
    bool persistent_ = false;
    std::vector<SceneObject*> children_;
    std::vector<std::unique_ptr<Component>> components_;
    SceneObject* parent_ = nullptr;  // beside the transform, which asks for it all the time
    Transform transform_;
};

// These run for all that moves in every frame, and stand here because they need to know what an object is.
inline const Transform* Transform::Parent() const {
    const SceneObject* parent = object_.Parent();
    return parent ? &parent->GetTransform() : nullptr;
}

inline const Matrix4& Transform::AboveToWorld() const {
    static constexpr Matrix4 None(1.0f);
    const Transform* parent = Parent();
    return parent ? parent->LocalToWorld() : None;
}

inline Transform::FlatPlace Transform::Flat() const {
    if (current_ || turned_) {
        const Matrix4& world = LocalToWorld();
        return {Vector2(world[0]), Vector2(world[1]), Vector2(world[3])};
    }
    const Matrix4& above = AboveToWorld();
    const Vector2 right(above[0]), up(above[1]);
    return {right * scale_.x, up * scale_.y,
            right * position_.x + up * position_.y + Vector2(above[2]) * position_.z + Vector2(above[3])};
}

}  // namespace engine
