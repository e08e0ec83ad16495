// A part of a scene object that does something. The engine calls its callbacks:
//
//   OnCreated       once, inside the adding; also on inactive objects
//   OnEnabled       whenever it becomes active and enabled
//   OnStarted       once, just before its first update
//   OnEarlyUpdate, OnUpdate, OnLateUpdate, OnGui   every frame while active and enabled
//   OnDisabled      whenever it stops being so, also before it is destroyed
//   OnDestroyed     once, inside the destroying
//
// What a callback throws is logged, and the frame goes on. Overrides are public, so that the scene can see at
// compile time which classes have them.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Binder.h"
#include "engine/scene/ClassInfo.h"
#include "engine/scene/Ref.h"
#include "engine/scene/Routine.h"

namespace engine {

class SceneObject;
class Transform;

class Component : public Managed {
public:
    // Smaller ones are updated earlier in a frame; a class that must come first hides it with its own.
    static constexpr int UpdateOrder = 0;

    SceneObject& Object() const { return *object_; }
    Transform& GetTransform() const;
    const std::string& ClassName() const { return class_->name; }

    bool IsEnabled() const { return enabled_; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const;

    // The routine ends with this component, or when its object or a parent is deactivated; being disabled
    // does not end it.
    RoutineHandle StartRoutine(Routine routine);
    void StopRoutine(const RoutineHandle& handle) { handle.Stop(); }
    void StopAllRoutines();

    void Destroy();

    virtual void Bind(Binder& bind) {}

    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    virtual void OnStarted() {}
    virtual void OnEarlyUpdate() {}
    virtual void OnUpdate() {}
    virtual void OnLateUpdate() {}
    virtual void OnGui() {}
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}
    virtual void OnRectChanged() {}
    virtual void OnAppPause(bool paused) {}
    virtual void OnAppFocus(bool focused) {}
    virtual void OnAppQuit() {}

private:
    friend class SceneObject;
    friend class Scene;
    friend class RoutineRunner;
    friend class FrameCallbacks;

    SceneObject* object_ = nullptr;
    const ClassInfo* class_ = nullptr;
    std::vector<std::shared_ptr<detail::Chain>> routines_;
    long long age_ = 0;
    bool enabled_ = true;
    bool created_ = false;
    bool running_ = false;  // between OnEnabled and OnDisabled
    bool started_ = false;
    bool dying_ = false;
};

namespace detail {

template <class T>
ClassInfo MakeClassInfo() {
    return {"",
            [] { return std::unique_ptr<Component>(std::make_unique<T>()); },
            !std::is_same_v<decltype(&T::OnEarlyUpdate), void (Component::*)()>,
            !std::is_same_v<decltype(&T::OnUpdate), void (Component::*)()>,
            !std::is_same_v<decltype(&T::OnLateUpdate), void (Component::*)()>,
            !std::is_same_v<decltype(&T::OnGui), void (Component::*)()>,
            T::UpdateOrder};
}

}  // namespace detail

}  // namespace engine
