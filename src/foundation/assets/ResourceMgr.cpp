/*
 * Ties loaded things to scene objects and applies textures to raw images. Instances go through
 * BaseLoader and then HoldInstance, which stores the handle in an AssetWatcher on the new object
 * itself. Textures go through the owner-bound LoadAsync and LoadSync, whose handles land on the
 * owner's watcher. Sprite requests are passed straight to SpriteAtlasMgr.
 */
#include "foundation/assets/ResourceMgr.h"

#include "engine/render/Texture.h"
#include "engine/ui/RawImage.h"
#include "foundation/assets/SpriteAtlasMgr.h"

namespace Zantor {

using engine::InstanceHandle;
using engine::LogError;
using engine::RawImage;
using engine::Ref;
using engine::Routine;
using engine::SceneObject;
using engine::Texture;

// The instance holds its own handle, so destroying the object is what releases it. A failure is
// only logged here; the callers release the failed handle themselves.
void ResourceMgr::HoldInstance(const std::string& assetName, const InstanceHandle& handle) {
    if (SceneObject* instance = handle.Result())
        instance->Add<AssetWatcher>().AddHandleInstanceRef(handle);
    else
        LogError("loader fail {0} ", assetName);
}

SceneObject* ResourceMgr::InstantiateSyncSceneObject(const std::string& assetName, bool trackHandle) {
    // The callback runs before this call returns, so it can capture the name by reference. The
    // routine version below copies its captures instead, as it finishes later.
    return BaseLoader::Instance().InstantiateSyncSceneObject(
        assetName,
        [&](InstanceHandle handle) {
            HoldInstance(assetName, handle);
            if (!handle.Succeeded()) handle.Release();
        },
        trackHandle);
}

Routine ResourceMgr::InstantiateAsyncSceneObject(std::string assetName,
                                                 BaseLoader::ObjectCallback finishCallback,
                                                 bool trackHandle) {
    BaseLoader::InstanceCallback done = [finishCallback](InstanceHandle handle) {
        if (finishCallback) finishCallback(handle.Result());
    };
    return InstantiateAsyncSceneObjectHandle(std::move(assetName), std::move(done), trackHandle);
}

Routine ResourceMgr::InstantiateAsyncSceneObjectHandle(std::string assetName,
                                                       BaseLoader::InstanceCallback finishCallback,
                                                       bool trackHandle) {
    BaseLoader::InstanceCallback done = [=](InstanceHandle handle) {
        // Comes before the callback, which thus gets an object that already holds its handle.
        HoldInstance(assetName, handle);
        if (finishCallback) finishCallback(handle);
        // Comes last, so that the callback can still read the status of a failed handle.
        if (!handle.Succeeded()) handle.Release();
    };
    co_await BaseLoader::Instance().InstantiateAsyncSceneObjectHandle(assetName, done, trackHandle);
}

// Goes round BaseLoader and HoldInstance: no watcher is added and no failure is logged here.
SceneObject* ResourceMgr::InstantiateResourceObj(const std::string& assetName) {
    return engine::Catalogue::Instantiate(assetName);
}

void ResourceMgr::GetSpriteAsync(const std::string& spriteName, Owner dependGo,
                                 SpriteCallback finishCallback) {
    SpriteAtlasMgr::Instance()->GetSpriteAsync(spriteName, dependGo, std::move(finishCallback));
}
void ResourceMgr::SetSpriteAsync(const std::string& spriteName, Ref<engine::Image> image, Owner dependGo,
                                 bool isNativeSize, DoneCallback finishCallback) {
    SpriteAtlasMgr::Instance()->SetSpriteAsync(spriteName, image, dependGo, isNativeSize,
                                               std::move(finishCallback));
}
std::shared_ptr<engine::Sprite> ResourceMgr::GetSpriteSync(const std::string& spriteName, Owner dependGo) {
    return SpriteAtlasMgr::Instance()->GetSpriteSync(spriteName, dependGo);
}
engine::AssetHandle<engine::Sprite> ResourceMgr::GetSpriteSync(const std::string& spriteName) {
    return SpriteAtlasMgr::Instance()->GetSpriteSync(spriteName);
}
void ResourceMgr::SetSpriteSync(const std::string& spriteName, Ref<engine::Image> image, Owner dependGo,
                                bool isNativeSize) {
    SpriteAtlasMgr::Instance()->SetSpriteSync(spriteName, image, dependGo, isNativeSize);
}

namespace {

// The texture must not be null, since the native size reads it: one of 512 by 256 makes the rect
// 512 by 256. Both callers check it first.
void Show(RawImage& rawImage, const std::shared_ptr<Texture>& texture, bool isNativeSize) {
    rawImage.SetTexture(texture);
    if (isNativeSize)
        rawImage.GetTransform().SetSize(
            {static_cast<float>(texture->Width()), static_cast<float>(texture->Height())});
}

}  // namespace

void ResourceMgr::GetTextureAsync(const std::string& textureName, Owner dependGo,
                                  TextureCallback finishCallback) {
    // Lets every path below report without testing for a callback that was left out.
    const auto finish = [finishCallback](std::shared_ptr<Texture> texture) {
        if (finishCallback) finishCallback(std::move(texture));
    };
    if (textureName.empty()) {
        LogError("GetTextureAsync textureName is null");
        finish(nullptr);
        return;
    }
    StartRoutine(LoadAsync<Texture>(textureName, dependGo, [=](engine::AssetHandle<Texture> handle) {
        // The handle is also empty when the owner was missing or went away during the load, so
        // those cases are logged here too.
        if (!handle.Succeeded()) LogError("GetTextureAsync load {0} failure", textureName);
        finish(handle.Result());
    }));
}

void ResourceMgr::SetTextureAsync(const std::string& textureName, Ref<RawImage> rawImage, Owner dependGo,
                                  bool isNativeSize, DoneCallback finishCallback) {
    const auto finish = [finishCallback](bool done) {
        if (finishCallback) finishCallback(done);
    };
    if (!rawImage) {
        LogError("SetTextureAsync textureName is {0} but rawImage is null", textureName);
        finish(false);
        return;
    }
    GetTextureAsync(textureName, dependGo, [=](std::shared_ptr<Texture> texture) {
        // The image is tested again because it may have been destroyed while the texture was
        // loading.
        if (texture && rawImage) Show(*rawImage, texture, isNativeSize);
        // Reports whether the texture was loaded, not whether it was shown: with the image gone
        // meanwhile, it still says true.
        finish(texture != nullptr);
    });
}

std::shared_ptr<Texture> ResourceMgr::GetTextureSync(const std::string& textureName, Owner dependGo) {
    if (!textureName.empty()) return LoadSync<Texture>(textureName, dependGo);
    LogError("GetTextureSync textureName is null");
    return nullptr;
}

void ResourceMgr::SetTextureSync(const std::string& textureName, Ref<RawImage> rawImage, Owner dependGo,
                                 bool isNativeSize) {
    // Tested before loading, so that no texture is held for the owner with no image to show it.
    if (!rawImage) {
        LogError("SetTextureSync textureName is {0} but rawImage is null", textureName);
        return;
    }
    if (auto texture = GetTextureSync(textureName, dependGo)) Show(*rawImage, texture, isNativeSize);
}

}  // namespace Zantor
