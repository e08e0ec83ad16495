#include "foundation/GameEventMgr.h"

#include <unordered_map>
#include <vector>

#include "engine/core/Log.h"
#include "engine/core/Reset.h"
#include "engine/core/TypeName.h"

namespace Zantor {

// A list of listeners is never changed, only replaced: a broadcast keeps the one it began with.
struct GameEventMgr::State {
    using Listeners = std::vector<std::pair<Key, Wrapper>>;
    struct Deferred {
        std::type_index type;
        std::string name;
        std::shared_ptr<GameEvent> event;
    };
    std::unordered_map<std::type_index, std::shared_ptr<const Listeners>> events;
    std::vector<Deferred> active;
};

namespace {
const bool reset = engine::Reset::Also([] { GameEventMgr::Clear(); });
}  // namespace

GameEventMgr::State& GameEventMgr::The() {
    static State state;
    return state;
}

void GameEventMgr::Add(std::type_index event, const Key& key, Wrapper listener) {
    auto& entry = The().events[event];
    auto listeners = entry ? *entry : State::Listeners();
    auto known =
        std::find_if(listeners.begin(), listeners.end(), [&](auto& other) { return other.first == key; });
    // A view may lie where a destroyed one lay that never unsubscribed.
    if (known != listeners.end())
        known->second = std::move(listener);
    else
        listeners.emplace_back(key, std::move(listener));
    entry = std::make_shared<const State::Listeners>(std::move(listeners));
}

void GameEventMgr::Remove(std::type_index event, const Key& key) {
    auto found = The().events.find(event);
    if (found == The().events.end()) return;
    auto listeners = *found->second;
    if (std::erase_if(listeners, [&](auto& entry) { return entry.first == key; }) == 0) return;
    if (listeners.empty())
        The().events.erase(found);
    else
        found->second = std::make_shared<const State::Listeners>(std::move(listeners));
}

void GameEventMgr::Send(std::type_index type, const GameEvent& event) {
    auto found = The().events.find(type);
    if (found == The().events.end()) return;
    auto listeners = found->second;
    for (auto& [key, listener] : *listeners) listener(event);
}

void GameEventMgr::Defer(std::type_index type, std::shared_ptr<GameEvent> event) {
    GameEvent& any = *event;
    The().active.push_back({type, engine::TypeName(typeid(any)), std::move(event)});
}

bool GameEventMgr::IsDeferred(std::type_index type) {
    for (auto& entry : The().active)
        if (entry.type == type) return true;
    return false;
}

void GameEventMgr::OnUpdate() {
    if (The().active.empty()) return;
    auto events = std::exchange(The().active, {});
    std::string current;
    try {
        for (auto& entry : events) {
            current = entry.name;
            Send(entry.type, *entry.event);
        }
    } catch (const std::exception& exception) {
        engine::LogError("ProcessEvent OnUpdate failed! id: {0}, msg: {1}", current, exception.what());
    }
}

void GameEventMgr::Clear() {
    The().events.clear();
    The().active.clear();
}

}  // namespace Zantor
