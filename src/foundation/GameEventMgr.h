// The bus between the game's logic and its views. An event is a small class derived from GameEvent; views
// subscribe while they are enabled:
//
//     GameEventMgr::AddListener<UpdateCashEvent>(this, &RoleInfoItem::OnUpdateCash);
//     GameEventMgr::BroadcastNow(UpdateCashEvent(roleId));
//
// A listener is known by its object and method: subscribing it twice counts once. BroadcastNow delivers at
// once, on the sender's stack, to the listeners as they stood when the broadcast began. A listener that
// throws ends the broadcast, and the sender gets the exception. Main thread only.
#pragma once
#include <array>
#include <cstring>
#include <functional>
#include <typeindex>

#include "engine/scene/Ref.h"

namespace Zantor {

struct GameEvent {
    virtual ~GameEvent() = default;
};

class GameEventMgr {
public:
    template <class Event, class Object, class Owner>
    static void AddListener(Object* object, void (Owner::*method)(const Event&)) {
        Owner* owner = object;
        engine::Ref<engine::Managed> life;
        if constexpr (std::is_base_of_v<engine::Managed, Owner>) life = owner;
        Add(typeid(Event), KeyOf(owner, method), [owner, method, life](const GameEvent& event) {
            // A view that was destroyed without unsubscribing hears nothing more.
            if constexpr (std::is_base_of_v<engine::Managed, Owner>)
                if (!life) return;
            (owner->*method)(static_cast<const Event&>(event));
        });
    }
    template <class Event, class Object, class Owner>
    static void RemoveListener(Object* object, void (Owner::*method)(const Event&)) {
        Remove(typeid(Event), KeyOf(static_cast<Owner*>(object), method));
    }

    template <class Event>
    static void BroadcastNow(const Event& event) {
        Send(typeid(Event), event);
    }

    // Deferred delivery, by the next OnUpdate.
    template <class Event>
    static void Broadcast(const Event& event) {
        Defer(typeid(Event), std::make_shared<Event>(event));
    }
    static void OnUpdate();
    template <class Event>
    static bool HasActiveEvent() {
        return IsDeferred(typeid(Event));
    }

    static void Clear();

private:
    struct Key {
        const void* object;
        std::array<char, sizeof(void (GameEvent::*)())> method;
        bool operator==(const Key&) const = default;
    };
    template <class Owner, class Method>
    static Key KeyOf(Owner* owner, Method method) {
        Key key{owner, {}};
        static_assert(sizeof(method) <= sizeof(key.method));
        std::memcpy(key.method.data(), &method, sizeof(method));
        return key;
    }

    using Wrapper = std::function<void(const GameEvent&)>;
    struct State;
    static State& The();
    static void Add(std::type_index event, const Key& key, Wrapper listener);
    static void Remove(std::type_index event, const Key& key);
    static void Send(std::type_index type, const GameEvent& event);
    static void Defer(std::type_index type, std::shared_ptr<GameEvent> event);
    static bool IsDeferred(std::type_index type);
};

}  // namespace Zantor
