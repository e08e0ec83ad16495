/*
 * Passes instantiation and release on to the catalogue, at once or as routines that wait for the
 * handle. Tracking comes before the callback, so that the callback can already release the
 * instance by its object alone. No handle is stored here; whoever receives it must look after it.
 */
#include "foundation/assets/BaseLoader.h"

namespace Zantor {

using engine::Catalogue;
using engine::InstanceHandle;
using engine::LogError;
using engine::Routine;
using engine::SceneObject;

SceneObject* BaseLoader::InstantiateSyncSceneObject(const std::string& assetName,
                                                    InstanceCallback finishCallback, bool trackHandle) {
    const InstanceHandle handle = Catalogue::InstantiateHandle(assetName);
    if (trackHandle) Catalogue::Track(handle);
    if (finishCallback) finishCallback(handle);
    return handle.Result();
}

Routine BaseLoader::InstantiateAsyncSceneObject(std::string assetName, ObjectCallback finishCallback,
                                                bool trackHandle) {
    const InstanceHandle handle = Catalogue::InstantiateAsync(assetName);
    co_await handle.Done();
    if (trackHandle) Catalogue::Track(handle);
    // A failure doesn't end the routine: the callback still runs, so a waiting caller hears of it.
    if (!handle.Succeeded()) LogError("Instantiate Fail --> {0} status : {1}", assetName, handle.Status());
    if (finishCallback) finishCallback(handle.Result());
}

Routine BaseLoader::InstantiateAsyncSceneObjectHandle(std::string assetName, InstanceCallback finishCallback,
                                                      bool trackHandle) {
    const InstanceHandle handle = Catalogue::InstantiateAsync(assetName);
    co_await handle.Done();
    if (trackHandle) Catalogue::Track(handle);
    // A failed handle is passed on too, so the callback must test it.
    if (finishCallback) finishCallback(handle);
}

bool BaseLoader::ReleaseInstance(SceneObject* instance) {
    if (Catalogue::ReleaseInstance(instance)) return true;
    LogError("ReleaseInstance Fail {0}", instance ? instance->Name() : std::string());
    return false;
}

bool BaseLoader::ReleaseInstance(InstanceHandle handle) {
    // Read before Release, which may change it; the result tells whether the handle was valid on
    // arrival.
    const bool valid = handle.IsValid();
    if (!valid) LogError("ReleaseInstance Fail2 {0}", handle.Address());
    handle.Release();
    return valid;
}

}  // namespace Zantor
