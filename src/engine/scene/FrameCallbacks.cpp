#include "engine/scene/FrameCallbacks.h"

#include <algorithm>

#include "engine/scene/Component.h"

namespace engine {

struct FrameCallbacks::List {
    std::vector<Component*> active;   // sorted; none where one was removed
    std::vector<Component*> arrived;  // not yet sorted in
    int removed = 0;
};

FrameCallbacks::List& FrameCallbacks::ListOf(Kind kind) {
    static List lists[KindCount];
    return lists[kind];
}

std::vector<Component*>& FrameCallbacks::Unstarted() {
    static std::vector<Component*> list;
    return list;
}

void FrameCallbacks::Add(Component& component) {
    const ClassInfo& info = *component.class_;
    if (info.earlyUpdate) ListOf(Early).arrived.push_back(&component);
    if (info.update) ListOf(Update).arrived.push_back(&component);
    if (info.lateUpdate) ListOf(Late).arrived.push_back(&component);
    if (info.gui) ListOf(Gui).arrived.push_back(&component);
    if (!component.started_) Unstarted().push_back(&component);
}

void FrameCallbacks::Remove(Component& component) {
    const ClassInfo& info = *component.class_;
    auto remove = [&](bool wanted, Kind kind) {
        if (!wanted) return;
        List& list = ListOf(kind);
        if (std::erase(list.arrived, &component)) return;
        auto found = std::find(list.active.begin(), list.active.end(), &component);
        if (found == list.active.end()) return;
        *found = nullptr;
        ++list.removed;
    };
    remove(info.earlyUpdate, Early);
    remove(info.update, Update);
    remove(info.lateUpdate, Late);
    remove(info.gui, Gui);
    if (!component.started_)
        std::replace(Unstarted().begin(), Unstarted().end(), &component, static_cast<Component*>(nullptr));
}

void FrameCallbacks::Run(Kind kind) {
    List& list = ListOf(kind);
    if (list.removed) {
        std::erase(list.active, nullptr);
        list.removed = 0;
    }
    if (!list.arrived.empty()) {
        auto earlier = [](const Component* a, const Component* b) {
            if (a->class_->order != b->class_->order) return a->class_->order < b->class_->order;
            return a->age_ < b->age_;
        };
        list.active.insert(list.active.end(), list.arrived.begin(), list.arrived.end());
        std::sort(list.active.begin(), list.active.end(), earlier);
        list.arrived.clear();
    }
    static constexpr void (Component::* Callbacks[KindCount])() = {
        &Component::OnEarlyUpdate, &Component::OnUpdate, &Component::OnLateUpdate, &Component::OnGui};
    const auto callback = Callbacks[kind];
    for (std::size_t i = 0; i < list.active.size();) {
        try {
            for (; i < list.active.size(); ++i)
                if (Component* component = list.active[i]) (component->*callback)();
        } catch (...) {
            LogCurrentException(list.active[i] ? list.active[i]->ClassName() : "a frame callback");
            ++i;
        }
    }
}

void FrameCallbacks::RunStarts() {
    // Components that appear meanwhile are started in the same frame.
    auto& list = Unstarted();
    for (std::size_t i = 0; i < list.size(); ++i) {
        Component* component = list[i];
        if (!component) continue;
        list[i] = nullptr;
        component->started_ = true;
        Guarded(component->ClassName(), [&] { component->OnStarted(); });
    }
    list.clear();
}

}  // namespace engine
