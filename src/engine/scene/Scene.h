// A tree of objects with its own root list. The app has one, made for it; a further window has its own, and
// searches in one scene never see another.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <utility>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace engine {

class Scene {
public:
    explicit Scene(std::string name);
    ~Scene();
    Scene(const Scene&) = delete;

    // The scene of the app itself.
    static Scene& App();
    static const std::vector<Scene*>& All();

    const std::string& Name() const { return name_; }
    const std::vector<SceneObject*>& Roots() const { return roots_; }

    SceneObject& Create(std::string name, SceneObject* parent = nullptr);
    SceneObject& CreateRect(std::string name, SceneObject* parent = nullptr);  // for the user interface

    // A copy of a live object with everything below. References between its own objects and components point
    // into the copy; listeners added by code are not copied.
    SceneObject& Clone(const SceneObject& original, SceneObject* parent);

    SceneObject* Find(std::string_view name, bool withInactive = false) const;
    template <class T>
    T* FindComponent(bool withInactive = false) const {
        for (SceneObject* root : roots_)
            if (T* found = root->GetInChildren<T>(withInactive)) return found;
        return nullptr;
    }
    template <class T>
    std::vector<T*> FindComponents(bool withInactive = false) const {
        std::vector<T*> result;
        for (SceneObject* root : roots_) {
            auto found = root->GetAllInChildren<T>(withInactive);
            result.insert(result.end(), found.begin(), found.end());
        }
        return result;
    }

    // Marked roots survive Clear(), which only tests call: the app has one scene for good.
    void KeepAlways(SceneObject& root) { root.persistent_ = true; }
    void Clear();
    void DestroyEverything();

    // Rises when objects change their parent or their place among siblings.
    unsigned TreeVersion() const { return treeVersion_; }

    // What another part of the engine keeps for each scene, made from the scene when first asked for.
    template <class T>
    T& Part() const {
        for (auto& [type, part] : parts_)
            if (*type == typeid(T)) return *static_cast<T*>(part.get());
        auto part = std::make_shared<T>(*this);
        parts_.emplace_back(&typeid(T), part);
        return *part;
    }

    // While one lives, objects and components are put together without callbacks; at the end of the outermost
    // one all are created, then enabled, in tree order. Whoever instantiates fills the fields inside it.
    class Assembly {
    public:
        Assembly();
        ~Assembly();
        Assembly(const Assembly&) = delete;
    };

    // Frees what was destroyed. The frame does it last.
    static void FreeDestroyed();

private:
    friend class SceneObject;
    friend class Component;

    static void Enliven(Component& component);
    static void Refresh(Component& component);
    static void End(Component& component);

    std::string name_;
    std::vector<SceneObject*> roots_;
    unsigned treeVersion_ = 0;
    mutable std::vector<std::pair<const std::type_info*, std::shared_ptr<void>>> parts_;
};

}  // namespace engine
