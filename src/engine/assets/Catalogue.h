// Everything the app loads, by address: "Assets/Arts/UI/kit/panel.png". An address is exact, case and all. It
// names a source under assets/, which the asset build has turned into what is loaded here; README.md says
// how.
//
//     std::shared_ptr<Sprite> sprite = Catalogue::Load<Sprite>("Assets/Arts/UI/kit/panel.png").Result();
//
// A missing or broken asset gives a failed handle and an error line, never an exception. Whoever wants what
// was loaded already gets the same one. An asset goes with its last owner, some seconds later, so that a
// panel that is opened again finds it. Templates are small and stay. Main thread only.
//
// Each part of the engine teaches the catalogue its own types, in the .cpp of the type:
//
//     static const bool registered = Catalogue::RegisterType<VideoClip>(
//         AssetKind::Video, [](const AssetEntry& entry) {
//             return std::make_shared<VideoClip>(entry.address, Files::Read(entry.file));
//         });
//
// What a loader throws is the handle's error. One kind may serve several types: a picture is loaded as a
// Sprite or as a Texture.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <typeindex>
#include <vector>

#include "engine/assets/AssetEntry.h"
#include "engine/assets/AssetHandle.h"

namespace engine {

// How much of a frame asynchronous loads may take. Low leaves what moves on the screen smooth.
enum class LoadingPriority { Low, Normal };

template <class T>
using AssetLoader = std::function<std::shared_ptr<T>(const AssetEntry& entry)>;

class Catalogue {
public:
    // Reads the index. The first use does it, too; calling it early shows a missing build early.
    static bool Initialize();

    // Loaded inside the call.
    template <class T>
    static AssetHandle<T> Load(const std::string& address) {
        return AssetHandle<T>(StartLoad(typeid(T), address, true));
    }
    // Done at the beginning of a later frame.
    template <class T>
    static AssetHandle<T> LoadAsync(const std::string& address) {
        return AssetHandle<T>(StartLoad(typeid(T), address, false));
    }
    static LoadingPriority Priority();
    static void SetPriority(LoadingPriority priority);

    template <class T>
    static bool Exists(const std::string& address) {
        return Exists(typeid(T), address);
    }

    // For those who learn the type only at run time; none when it fails.
    static std::shared_ptr<void> LoadUntyped(std::type_index type, const std::string& address) {
        return StartLoad(type, address, true)->asset;
    }

    // A new object from a template. The handle's release destroys it; a handle that is dropped does nothing.
    static InstanceHandle InstantiateHandle(const std::string& address, SceneObject* parent = nullptr);
    static InstanceHandle InstantiateAsync(const std::string& address, SceneObject* parent = nullptr);
    static SceneObject* Instantiate(const std::string& address, SceneObject* parent = nullptr) {
        return InstantiateHandle(address, parent).Result();
    }

    // An instance that is tracked can be released by its object alone. False for any other object.
    static void Track(const InstanceHandle& instance);
    static bool ReleaseInstance(SceneObject* instance);

    template <class T>
    static bool RegisterType(AssetKind kind, AssetLoader<T> loader) {
        return Register(typeid(T), kind, [loader = std::move(loader)](const AssetEntry& entry) {
            return std::static_pointer_cast<void>(loader(entry));
        });
    }
    // How a template becomes objects; told once, by the user interface.
    using Instantiator = std::function<SceneObject*(const std::string& address, SceneObject* parent)>;
    static bool RegisterInstantiator(Instantiator instantiator);

    // Forgets at once what nobody else holds.
    static void UnloadUnused();
    // Forgets what nobody else has held since the last call. The frame does it every few seconds.
    static void UnloadIdle();

    static const AssetEntry* Find(const std::string& address);
    static std::vector<std::string> Addresses();  // sorted

    // For tests and tools: serves a file or a ready object at an address, before all else. Gone at a reset.
    static void AddFile(const std::string& address, AssetKind kind, const std::string& file);
    template <class T>
    static void Add(const std::string& address, std::shared_ptr<T> asset) {
        AddObject(typeid(T), address, std::move(asset));
    }

private:
    using Loader = std::function<std::shared_ptr<void>(const AssetEntry&)>;

    static bool Register(std::type_index type, AssetKind kind, Loader loader);
    static std::shared_ptr<detail::AssetLoad> StartLoad(std::type_index type, const std::string& address,
                                                        bool now);
    static bool Exists(std::type_index type, const std::string& address);
    static void AddObject(std::type_index type, const std::string& address, std::shared_ptr<void> asset);
};

}  // namespace engine
