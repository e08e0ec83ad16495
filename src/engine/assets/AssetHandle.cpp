#include "engine/assets/AssetHandle.h"

namespace engine {

std::string AnyAssetHandle::Status() const {
    if (!IsValid() || !IsDone()) return "None";
    return load_->succeeded ? "Succeeded" : "Failed";
}

void AnyAssetHandle::Release() {
    if (!IsValid()) return;
    load_->released = true;
    load_->run = nullptr;
    load_->asset = nullptr;
    if (SceneObject* instance = load_->instance.Get()) instance->Destroy();
}

const std::string& AnyAssetHandle::None() {
    static const std::string none;
    return none;
}

}  // namespace engine
