/*
 * Empties both handle lists, releasing only on destruction; each handle leaves its vector before
 * its release, so the list never holds one already released.
 */
#include "foundation/assets/AssetWatcher.h"

namespace Zantor {
namespace {

template <class Handle>
void ReleaseAll(std::vector<Handle>& handles) {
    while (!handles.empty()) {
        Handle handle = std::move(handles.back());
        handles.pop_back();
        handle.Release();
    }
}

}  // namespace

void AssetWatcher::Clear() {
    mAssetInstanceHandles.clear();
    mAssetHandles.clear();
}

void AssetWatcher::OnDestroyed() {
    ReleaseAll(mAssetHandles);
    ReleaseAll(mAssetInstanceHandles);
}

}  // namespace Zantor
