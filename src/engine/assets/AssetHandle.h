// One load of an asset or one instance of a template: running, done, failed, or released. Copies of a handle
// are the same load, so releasing one releases all; releasing twice is harmless. Main thread only.
//
//     auto handle = Catalogue::LoadAsync<Sprite>(address);
//     co_await handle.Done();
//     if (handle.Succeeded()) image->SetSprite(handle.Result());
//
// What a handle gave stays alive as long as anybody holds it, released or not.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/scene/Ref.h"
#include "engine/scene/Routine.h"
#include "engine/scene/SceneObject.h"

namespace engine {

namespace detail {

struct AssetLoad {
    std::string address;
    std::function<void(AssetLoad&)> run;  // until it is done
    std::shared_ptr<void> asset;
    Ref<SceneObject> instance;
    std::string error;
    bool succeeded = false;
    bool released = false;
};

}  // namespace detail

// A handle without the type of its asset.
class AnyAssetHandle {
public:
    AnyAssetHandle() = default;
    explicit AnyAssetHandle(std::shared_ptr<detail::AssetLoad> load) : load_(std::move(load)) {}

    // Neither empty nor released.
    bool IsValid() const { return load_ && !load_->released; }
    bool IsDone() const { return !IsValid() || !load_->run; }
    bool Succeeded() const { return IsValid() && load_->succeeded; }

    // To co_await; also ends when the handle is released meanwhile.
    Wait Done() const {
        return Until([handle = *this] { return handle.IsDone(); });
    }
    // Finishes the load inside the call.
    void WaitForCompletion() const {
        if (!IsDone()) std::exchange(load_->run, nullptr)(*load_);
    }

    const std::string& Address() const { return load_ ? load_->address : None(); }
    const std::string& Error() const { return load_ ? load_->error : None(); }
    std::string Status() const;  // "None", "Succeeded" or "Failed"

    // An instance is destroyed with its handle.
    void Release();

    bool operator==(const AnyAssetHandle&) const = default;

protected:
    std::shared_ptr<detail::AssetLoad> load_;

private:
    static const std::string& None();
};

template <class T>
class AssetHandle : public AnyAssetHandle {
public:
    using AnyAssetHandle::AnyAssetHandle;

    // None unless it succeeded.
    std::shared_ptr<T> Result() const {
        return Succeeded() ? std::static_pointer_cast<T>(load_->asset) : nullptr;
    }
};

class InstanceHandle : public AnyAssetHandle {
public:
    using AnyAssetHandle::AnyAssetHandle;

    // None unless it succeeded, and once the object was destroyed.
    SceneObject* Result() const { return Succeeded() ? load_->instance.Get() : nullptr; }
};

}  // namespace engine
