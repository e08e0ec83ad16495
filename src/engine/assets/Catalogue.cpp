#include "engine/assets/Catalogue.h"

#include <chrono>
#include <map>

#include "engine/assets/AssetIndex.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Reset.h"
#include "engine/core/TypeName.h"
#include "engine/scene/Frame.h"

namespace engine {
namespace {

struct Type {
    AssetKind kind;
    std::function<std::shared_ptr<void>(const AssetEntry&)> load;
};
// Filled while the program starts, in any order.
std::unordered_map<std::type_index, Type>& Types() {
    static std::unordered_map<std::type_index, Type> types;
    return types;
}
Catalogue::Instantiator& TheInstantiator() {
    static Catalogue::Instantiator instantiator;
    return instantiator;
}

using detail::AssetLoad;
using Key = std::pair<std::type_index, std::string>;

struct Loaded {
    std::shared_ptr<void> asset;
    bool idle = false;  // nobody else held it when that was last looked at
};
struct State {
    bool indexed = false;
    AssetIndex index;
    AssetIndex added;                              // by tests and tools
    std::map<Key, std::shared_ptr<void>> objects;  // added ready-made
    std::map<Key, Loaded> loaded;
    std::vector<std::shared_ptr<AssetLoad>> waiting;
    LoadingPriority priority = LoadingPriority::Normal;
    std::vector<InstanceHandle> tracked;
};
State& The() {
    static State state;
    return state;
}
const bool freshAtReset = Reset::Also([] {
    AssetIndex index = std::move(The().index);
    const bool indexed = The().indexed;
    The() = State();
    The().index = std::move(index);
    The().indexed = indexed;
});

std::shared_ptr<void> LoadNow(std::type_index type, const std::string& address) {
    const Key key(type, address);
    if (auto found = The().objects.find(key); found != The().objects.end()) return found->second;
    if (auto found = The().loaded.find(key); found != The().loaded.end()) {
        found->second.idle = false;
        return found->second.asset;
    }

    const AssetEntry* entry = Catalogue::Find(address);
    if (!entry) throw std::runtime_error("there is no such asset");
    auto known = Types().find(type);
    if (known == Types().end()) throw std::runtime_error("nothing loads this type");
    if (known->second.kind != entry->kind) throw std::runtime_error("the asset is of another type");
    std::shared_ptr<void> asset = known->second.load(*entry);
    if (!asset) throw std::runtime_error("the asset is empty");
    return (The().loaded[key] = {asset}).asset;
}

// Runs a load at its end, and notes what came of it.
void Complete(AssetLoad& load, std::string_view what, const std::function<void()>& work) {
    try {
        work();
        load.succeeded = true;
    } catch (const std::exception& error) {
        load.error = load.address + ": " + error.what();
        LogWarning("[Assets] {0} {1}", what, load.error);
    }
}

// Loads that begin while others end wait for the next frame.
void CompleteWaiting() {
    constexpr double LowShare = 0.004;
    std::vector<std::shared_ptr<AssetLoad>> loads = std::exchange(The().waiting, {});
    const double start = Clock::RealTime();
    auto next = loads.begin();
    while (next != loads.end()) {
        if (auto run = std::exchange((*next)->run, nullptr)) run(**next);
        ++next;
        if (The().priority == LoadingPriority::Low && Clock::RealTime() - start > LowShare) break;
    }
    The().waiting.insert(The().waiting.begin(), next, loads.end());
}

// On the time of the world: a test that runs through hours in a moment would load everything again and again.
void UnloadNowAndThen() {
    using Time = std::chrono::steady_clock;
    constexpr auto Interval = std::chrono::seconds(5);
    static Time::time_point next = Time::now() + Interval;
    if (Time::now() < next) return;
    next = Time::now() + Interval;
    Catalogue::UnloadIdle();
}

void Begin(const std::shared_ptr<AssetLoad>& load, bool now) {
    static const bool joined =
        (Frame::On(Phase::Input, CompleteWaiting), Frame::On(Phase::End, UnloadNowAndThen), true);
    (void)joined;
    if (now)
        std::exchange(load->run, nullptr)(*load);
    else
        The().waiting.push_back(load);
}

InstanceHandle StartInstance(const std::string& address, SceneObject* parent, bool now) {
    auto load = std::make_shared<AssetLoad>();
    load->address = address;
    load->run = [parent = Ref<SceneObject>(parent), hasParent = parent != nullptr](AssetLoad& load) {
        Complete(load, "Template", [&] {
            if (hasParent && !parent) throw std::runtime_error("the parent was destroyed");
            if (!TheInstantiator()) throw std::runtime_error("nothing instantiates templates");
            load.instance = TheInstantiator()(load.address, parent.Get());
            if (!load.instance) throw std::runtime_error("the template could not be loaded");
        });
    };
    Begin(load, now);
    return InstanceHandle(load);
}

}  // namespace

bool Catalogue::Initialize() {
    State& state = The();
    if (state.indexed) return !state.index.empty();
    state.indexed = true;
    const std::string file = FindAssetIndex();
    if (file.empty()) {
        LogWarning("[Assets] There is no index: the assets were not built");
        return false;
    }
    return Guarded(
        "assets", [&] { state.index = ParseAssetIndex(Files::Read(file), file.substr(0, file.rfind('/'))); });
}

const AssetEntry* Catalogue::Find(const std::string& address) {
    if (auto found = The().added.find(address); found != The().added.end()) return &found->second;
    Initialize();
    auto found = The().index.find(address);
    return found == The().index.end() ? nullptr : &found->second;
}

std::vector<std::string> Catalogue::Addresses() {
    Initialize();
    std::vector<std::string> addresses;
    for (const AssetIndex* index : {&The().index, &The().added})
        for (auto& [address, entry] : *index) addresses.push_back(address);
    std::sort(addresses.begin(), addresses.end());
    addresses.erase(std::unique(addresses.begin(), addresses.end()), addresses.end());
    return addresses;
}

LoadingPriority Catalogue::Priority() {
    return The().priority;
}
void Catalogue::SetPriority(LoadingPriority priority) {
    The().priority = priority;
}

bool Catalogue::Exists(std::type_index type, const std::string& address) {
    if (The().objects.contains({type, address})) return true;
    const AssetEntry* entry = Find(address);
    auto known = Types().find(type);
    return entry && known != Types().end() && known->second.kind == entry->kind;
}

std::shared_ptr<detail::AssetLoad> Catalogue::StartLoad(std::type_index type, const std::string& address,
                                                        bool now) {
    auto load = std::make_shared<AssetLoad>();
    load->address = address;
    load->run = [type](AssetLoad& load) {
        Complete(load, "Asset", [&] { load.asset = LoadNow(type, load.address); });
    };
    Begin(load, now);
    return load;
}

InstanceHandle Catalogue::InstantiateHandle(const std::string& address, SceneObject* parent) {
    return StartInstance(address, parent, true);
}
InstanceHandle Catalogue::InstantiateAsync(const std::string& address, SceneObject* parent) {
    return StartInstance(address, parent, false);
}

void Catalogue::Track(const InstanceHandle& instance) {
    std::vector<InstanceHandle>& tracked = The().tracked;
    std::erase_if(tracked, [](const InstanceHandle& handle) { return !handle.Result(); });
    if (instance.Result()) tracked.push_back(instance);
}
bool Catalogue::ReleaseInstance(SceneObject* instance) {
    std::vector<InstanceHandle>& tracked = The().tracked;
    auto found = std::find_if(tracked.begin(), tracked.end(), [&](const InstanceHandle& handle) {
        return instance && handle.Result() == instance;
    });
    if (found == tracked.end()) return false;
    InstanceHandle handle = *found;
    tracked.erase(found);
    handle.Release();
    return true;
}

bool Catalogue::Register(std::type_index type, AssetKind kind, Loader loader) {
    return Types().emplace(type, Type{kind, std::move(loader)}).second;
}
bool Catalogue::RegisterInstantiator(Instantiator instantiator) {
    TheInstantiator() = std::move(instantiator);
    return true;
}

void Catalogue::UnloadUnused() {
    std::erase_if(The().loaded, [](const auto& entry) { return entry.second.asset.use_count() == 1; });
}

void Catalogue::UnloadIdle() {
    auto& all = The().loaded;
    for (auto entry = all.begin(); entry != all.end();) {
        auto& [key, loaded] = *entry;
        const bool unused =
            loaded.asset.use_count() == 1 && Types().at(key.first).kind != AssetKind::Template;
        if (std::exchange(loaded.idle, unused) && unused)
            entry = all.erase(entry);
        else
            ++entry;
    }
}

void Catalogue::AddFile(const std::string& address, AssetKind kind, const std::string& file) {
    The().added[address] = {address, kind, file, {}};
}
void Catalogue::AddObject(std::type_index type, const std::string& address, std::shared_ptr<void> asset) {
    The().objects[{type, address}] = std::move(asset);
}

}  // namespace engine
