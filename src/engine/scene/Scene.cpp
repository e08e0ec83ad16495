#include "engine/scene/Scene.h"

#include <algorithm>
#include <memory>

#include "engine/scene/FrameCallbacks.h"
#include "engine/scene/RoutineRunner.h"

namespace engine {
namespace {

struct World {
    std::vector<Scene*> scenes;
    // Destroyed, but perhaps still on the stack.
    std::vector<std::unique_ptr<Managed>> destroyed;
    int lastId = 0;
    int assemblies = 0;
    std::vector<Ref<Component>> assembled;
};

World& The() {
    static auto* world = new World;  // outlives every static that may still refer to objects
    return *world;
}

}  // namespace

Scene::Scene(std::string name) : name_(std::move(name)) {
    The().scenes.push_back(this);
}

Scene::~Scene() {
    DestroyEverything();
    FreeDestroyed();
    std::erase(The().scenes, this);
}

Scene& Scene::App() {
    static auto* scene = new Scene("App");
    return *scene;
}

const std::vector<Scene*>& Scene::All() {
    return The().scenes;
}

SceneObject& Scene::CreateRect(std::string name, SceneObject* parent) {
    SceneObject& object = Create(std::move(name), parent);
    object.transform_.AddRect();
    return object;
}

SceneObject& Scene::Create(std::string name, SceneObject* parent) {
    auto* object = new SceneObject(*this, std::move(name), ++The().lastId);
    if (parent) {
        object->parent_ = parent;
        object->active_ = parent->active_;
        if (parent->IsAlive()) {
            parent->children_.push_back(object);
        } else {
            object->dying_ = true;
            object->MarkDead();
            The().destroyed.emplace_back(object);
        }
        object->transform_.MarkMoved();
    } else {
        roots_.push_back(object);
    }
    return *object;
}

SceneObject& Scene::Clone(const SceneObject& original, SceneObject* parent) {
    CloneMap clones;
    std::vector<std::pair<Component*, Component*>> components;
    const SceneObject* clone = nullptr;  // which may come to lie below the original
    auto copy = [&](auto& self, const SceneObject& from, SceneObject* above) -> SceneObject& {
        SceneObject& to = Create(from.name_, above);
        if (!clone) clone = &to;
        to.layer_ = from.layer_;
        to.activeSelf_ = from.activeSelf_;
        to.active_ = to.activeSelf_ && (!above || above->active_);
        to.transform_.CopyFrom(from.transform_);
        clones[&from] = &to;
        for (auto& component : from.components_) {
            if (component->dying_) continue;
            auto twin = component->class_->make();
            twin->enabled_ = component->enabled_;
            clones[component.get()] = twin.get();
            components.emplace_back(component.get(), twin.get());
            to.Attach(std::move(twin), *component->class_);
        }
        for (SceneObject* child : from.children_)
            if (child != clone) self(self, *child, &to);
        return to;
    };
    Assembly assembly;
    SceneObject& result = copy(copy, original, parent);
    for (auto& [from, to] : components) {
        Binder source, target;
        from->Bind(source);
        to->Bind(target);
        for (std::size_t i = 0; i < source.fields.size(); ++i)
            source.fields[i].type->copy(target.fields[i].address, source.fields[i].address, clones);
    }
    return result;
}

SceneObject* Scene::Find(std::string_view name, bool withInactive) const {
    SceneObject* result = nullptr;
    for (SceneObject* root : roots_) {
        root->Visit(withInactive, [&](SceneObject& object) {
            if (object.name_ != name) return true;
            result = &object;
            return false;
        });
        if (result) break;
    }
    return result;
}

void Scene::Clear() {
    auto roots = roots_;
    for (SceneObject* root : roots)
        if (root->IsAlive() && !root->persistent_) root->Destroy();
}

void Scene::DestroyEverything() {
    // Clean-up may make new objects; they go too.
    while (!roots_.empty()) roots_.back()->Destroy();
}

Scene::Assembly::Assembly() {
    ++The().assemblies;
}

Scene::Assembly::~Assembly() {
    World& world = The();
    if (--world.assemblies > 0) return;
    auto assembled = std::move(world.assembled);
    world.assembled.clear();
    for (auto& component : assembled)
        if (component && !component->created_) {
            component->created_ = true;
            Guarded(component->ClassName(), [&] { component->OnCreated(); });
        }
    for (auto& component : assembled)
        if (component) Refresh(*component);
}

void Scene::Enliven(Component& component) {
    if (The().assemblies > 0) {
        The().assembled.push_back(&component);
        return;
    }
    component.created_ = true;
    Guarded(component.ClassName(), [&] { component.OnCreated(); });
    Refresh(component);
}

// Brings a component's callbacks in line with its state. Called after every change that may concern it.
void Scene::Refresh(Component& component) {
    bool run = component.created_ && !component.dying_ && component.enabled_ && component.object_->active_;
    if (run == component.running_) return;
    component.running_ = run;
    if (run) {
        FrameCallbacks::Add(component);
        Guarded(component.ClassName(), [&] { component.OnEnabled(); });
    } else {
        FrameCallbacks::Remove(component);
        Guarded(component.ClassName(), [&] { component.OnDisabled(); });
    }
}

// Ends one component of an object that lives on.
void Scene::End(Component& component) {
    Refresh(component);
    component.StopAllRoutines();
    if (component.created_) Guarded(component.ClassName(), [&] { component.OnDestroyed(); });
    component.MarkDead();
    auto& siblings = component.object_->components_;
    auto own = std::find_if(siblings.begin(), siblings.end(),
                            [&](auto& other) { return other.get() == &component; });
    The().destroyed.push_back(std::move(*own));
    siblings.erase(own);
}

void SceneObject::Destroy() {
    if (dying_) return;
    destroyedHere_ = true;
    // Callbacks may add children and components to what is going; every round takes what is new.
    for (;;) {
        auto below = ComponentsBelow();
        Visit(true, [](SceneObject& object) { return object.dying_ = true; });
        if (below.empty()) break;
        for (auto& component : below) component->dying_ = true;
        for (auto& component : below)
            if (component) Scene::Refresh(*component);
        for (auto& component : below)
            if (component) component->StopAllRoutines();
        for (auto& component : below)
            if (component && component->created_)
                Guarded(component->ClassName(), [&] { component->OnDestroyed(); });
    }

    std::erase(parent_ ? parent_->children_ : scene_.roots_, this);
    auto end = [](auto& self, SceneObject& object) -> void {
        object.MarkDead();
        for (auto& component : object.components_) component->MarkDead();
        The().destroyed.emplace_back(&object);
        // A child whose callbacks destroyed this parent is still busy: its own call ends it.
        for (SceneObject* child : object.children_)
            if (!child->destroyedHere_) self(self, *child);
    };
    end(end, *this);
}

void Scene::FreeDestroyed() {
    // Destructors may destroy more.
    while (!The().destroyed.empty()) {
        auto destroyed = std::move(The().destroyed);
        The().destroyed.clear();
    }
}

}  // namespace engine
