// The catalogue, with the squares' English pictures put in place of the Chinese ones, and every failure
// logged. Whoever loads here holds the handle and releases it; ResourceMgr does that for an owner.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/assets/Catalogue.h"
#include "engine/core/Log.h"
#include "foundation/Localization.h"
#include "foundation/Singleton.h"

namespace Zantor {

class BaseLoader : public Singleton<BaseLoader> {
public:
    using ObjectCallback = std::function<void(engine::SceneObject*)>;
    using InstanceCallback = std::function<void(engine::InstanceHandle)>;

    // With trackHandle an instance can be released by its object alone.
    engine::SceneObject* InstantiateSyncSceneObject(const std::string& assetName,
                                                    InstanceCallback finishCallback = {},
                                                    bool trackHandle = true);
    engine::Routine InstantiateAsyncSceneObject(std::string assetName, ObjectCallback finishCallback = {},
                                                bool trackHandle = true);
    engine::Routine InstantiateAsyncSceneObjectHandle(std::string assetName,
                                                      InstanceCallback finishCallback = {},
                                                      bool trackHandle = true);
    bool ReleaseInstance(engine::SceneObject* instance);
    bool ReleaseInstance(engine::InstanceHandle handle);

    // The callback gets the handle whatever came of the load.
    template <class T>
    engine::Routine LoadAsync(std::string assetName,
                              std::function<void(engine::AssetHandle<T>)> finishCallback) {
        const std::string address = Localization::GetPlotImagePath(assetName);
        auto handle = engine::Catalogue::LoadAsync<T>(address);
        co_await handle.Done();
        if (!handle.Succeeded())
            engine::LogError("LoadASync Fail --> {0} status : {1}", address, handle.Status());
        if (finishCallback) finishCallback(handle);
    }
    template <class T>
    std::shared_ptr<T> LoadSync(const std::string& assetName, engine::AssetHandle<T>& handle) {
        handle = engine::Catalogue::Load<T>(Localization::GetPlotImagePath(assetName));
        return handle.Result();
    }

    void Release(engine::AnyAssetHandle handle) { handle.Release(); }
    template <class T>
    void Release(std::shared_ptr<T>& asset) {
        asset.reset();
    }
};

}  // namespace Zantor
