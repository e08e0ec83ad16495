// Holds what was loaded for its scene object, and lets go of it when the object is destroyed.
#pragma once
#include <vector>

#include "engine/assets/AssetHandle.h"
#include "engine/scene/Component.h"

namespace Zantor {

class AssetWatcher : public engine::Component {
public:
    void AddHandleRef(engine::AnyAssetHandle handle) { mAssetHandles.push_back(std::move(handle)); }
    void AddHandleInstanceRef(engine::InstanceHandle handle) {
        mAssetInstanceHandles.push_back(std::move(handle));
    }

    // Forgets them without releasing any.
    void Clear();

    void OnCreated() override { Clear(); }
    // The last loaded goes first, the object's own instance last.
    void OnDestroyed() override;

private:
    std::vector<engine::InstanceHandle> mAssetInstanceHandles;
    std::vector<engine::AnyAssetHandle> mAssetHandles;
};

}  // namespace Zantor
