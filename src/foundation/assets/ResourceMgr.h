// Loads assets for an owner: they live until the owner is destroyed.
//
//     auto sprite = ResourceMgr::Instance()->LoadSync<Sprite>("Assets/Arts/UI/kit/panel.png", &Object());
//
// Failures are logged; the result is none then, or the empty handle. Callbacks always run, unless the routine
// was ended, and may be left out.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "foundation/assets/AssetWatcher.h"
#include "foundation/assets/BaseLoader.h"
#include "foundation/SingletonMono.h"

namespace engine {
class Image;
class RawImage;
class Sprite;
class Texture;
}  // namespace engine

namespace Zantor {

// Adds ownership on top of BaseLoader. The manager has no list of its own: each handle loaded for
// an owner goes to the AssetWatcher on that owner, and several loads for one owner share the
// watcher.
class ResourceMgr : public SingletonMono<ResourceMgr> {
public:
    using Owner = engine::Ref<engine::SceneObject>;
    using SpriteCallback = std::function<void(std::shared_ptr<engine::Sprite>)>;
    using TextureCallback = std::function<void(std::shared_ptr<engine::Texture>)>;
    using DoneCallback = std::function<void(bool)>;

    // New objects from templates. Each holds its own instance.
    engine::SceneObject* InstantiateSyncSceneObject(const std::string& assetName, bool trackHandle = true);
    // Runs through the handle version below, so the object already holds its instance when the
    // callback gets it.
    engine::Routine InstantiateAsyncSceneObject(std::string assetName,
                                                BaseLoader::ObjectCallback finishCallback = {},
                                                bool trackHandle = true);
    // The callback also gets a failed handle, which is released as soon as it returns; it must
    // test the handle and not keep a failed one.
    engine::Routine InstantiateAsyncSceneObjectHandle(std::string assetName,
                                                      BaseLoader::InstanceCallback finishCallback = {},
                                                      bool trackHandle = true);
    // From what ships with the engine: "UIEffects/...".
    engine::SceneObject* InstantiateResourceObj(const std::string& assetName);
    // Finds the instance by its object, which needs trackHandle to have been set when it was made.
    // False means that the catalogue didn't release it.
    bool ReleaseInstance(engine::SceneObject* instance) {
        return BaseLoader::Instance().ReleaseInstance(instance);
    }
    bool ReleaseInstance(engine::InstanceHandle handle) {
        return BaseLoader::Instance().ReleaseInstance(handle);
    }

    template <class T>
    engine::Routine LoadAsync(std::string assetName, Owner dependGo,
                              std::function<void(engine::AssetHandle<T>)> finishCallback = {});
    template <class T>
    std::shared_ptr<T> LoadSync(const std::string& assetName, Owner dependGo);

    // Without an owner: the caller releases the handle.
    template <class T>
    engine::AssetHandle<T> LoadSync(const std::string& assetName) {
        engine::AssetHandle<T> handle;
        // An empty name skips the load and gives back the default handle. After an actual attempt
        // the handle comes back whatever the outcome, so the caller has to test it.
        if (!assetName.empty()) BaseLoader::Instance().LoadSync(assetName, handle);
        return handle;
    }
    void Release(engine::AnyAssetHandle handle) { BaseLoader::Instance().Release(handle); }
    // Only empties the caller's pointer. The handle in the owner's watcher isn't touched, so this
    // doesn't end the owner's hold on the asset.
    template <class T>
    void Release(std::shared_ptr<T>& asset) {
        BaseLoader::Instance().Release(asset);
    }

    // Sprites by their addresses or bare names: see SpriteAtlasMgr.
    void GetSpriteAsync(const std::string& spriteName, Owner dependGo, SpriteCallback finishCallback);
    void SetSpriteAsync(const std::string& spriteName, engine::Ref<engine::Image> image, Owner dependGo,
                        bool isNativeSize = false, DoneCallback finishCallback = {});
    std::shared_ptr<engine::Sprite> GetSpriteSync(const std::string& spriteName, Owner dependGo);
    engine::AssetHandle<engine::Sprite> GetSpriteSync(const std::string& spriteName);
    void SetSpriteSync(const std::string& spriteName, engine::Ref<engine::Image> image, Owner dependGo,
                       bool isNativeSize = false);

    // A raw image keeps what it shows when the texture can't be loaded.
    void GetTextureAsync(const std::string& textureName, Owner dependGo, TextureCallback finishCallback);
    void SetTextureAsync(const std::string& textureName, engine::Ref<engine::RawImage> rawImage,
                         Owner dependGo, bool isNativeSize = false, DoneCallback finishCallback = {});
    std::shared_ptr<engine::Texture> GetTextureSync(const std::string& textureName, Owner dependGo);
    void SetTextureSync(const std::string& textureName, engine::Ref<engine::RawImage> rawImage,
                        Owner dependGo, bool isNativeSize = false);

private:
    // Puts the handle on the instance it made, or logs when there is none. It doesn't release a
    // failed handle, so each caller does that after it.
    static void HoldInstance(const std::string& assetName, const engine::InstanceHandle& handle);
};

template <class T>
engine::Routine ResourceMgr::LoadAsync(std::string assetName, Owner dependGo,
                                       std::function<void(engine::AssetHandle<T>)> finishCallback) {
    using Handle = engine::AssetHandle<T>;
    const auto finish = [finishCallback](Handle handle) {
        if (finishCallback) finishCallback(std::move(handle));
    };
    // Without an owner nobody would release the asset, so no load is begun and the callback gets
    // an empty handle at once.
    if (!dependGo) {
        engine::LogError("LoadAsync has no owner for {0}", assetName);
        finish(Handle());
        co_return;
    }
    // BaseLoader calls this once the load is done, whether or not it succeeded, and exactly one of
    // the three branches answers the caller. The captures are copies, as it runs only after the
    // wait.
    std::function<void(Handle)> loaded = [=](Handle handle) {
        if (!handle.Succeeded()) {
            engine::LogError("loader fail {0} ", assetName);
            // The callback gets a fresh empty handle and not the failed one, which is released
            // next and so never leaves this function.
            finish(Handle());
            handle.Release();
        } else if (!dependGo) {
            // The owner was destroyed during the load. With no watcher left to take the handle, it
            // is released here, and the caller sees the same empty handle as after a failure.
            handle.Release();
            finish(Handle());
        } else {
            // Stored before the callback runs, so the release is already arranged if the callback
            // destroys the owner. The callback's copy is for reading; releasing it is the
            // watcher's task.
            dependGo->template GetOrAdd<AssetWatcher>().AddHandleRef(handle);
            finish(handle);
        }
    };
    co_await BaseLoader::Instance().LoadAsync<T>(assetName, loaded);
}

template <class T>
std::shared_ptr<T> ResourceMgr::LoadSync(const std::string& assetName, Owner dependGo) {
    if (!dependGo) {
        engine::LogError("LoadSync has no owner for {0}", assetName);
        return nullptr;
    }
    engine::AssetHandle<T> handle;
    // Fills the handle by reference and returns its result. The handle is what tells success from
    // failure and what must be held or released.
    std::shared_ptr<T> asset = BaseLoader::Instance().LoadSync(assetName, handle);
    if (!handle.Succeeded()) {
        engine::LogError("loader fail {0} ", assetName);
        // No watcher takes a failed handle, so it is released here.
        handle.Release();
        return asset;
    }
    // Nothing is awaited between the owner's check and this line, so unlike LoadAsync it isn't
    // tested a second time.
    dependGo->template GetOrAdd<AssetWatcher>().AddHandleRef(handle);
    return asset;
}

}  // namespace Zantor
