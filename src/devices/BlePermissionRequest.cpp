#include "devices/BlePermissionRequest.h"

#include <memory>
#include <optional>

#include "devices/BleAndroid.h"

namespace Zantor {

ZANTOR_CLASS(BlePermissionRequest, "vesmor.sdk.Android.BlePermissionRequest");

void BlePermissionRequest::OnStarted() {
    StartRoutine(Ask(this));
}

engine::Routine BlePermissionRequest::Ask(engine::Ref<BlePermissionRequest> self) {
    auto answer = std::make_shared<std::optional<std::string>>();  // empty when granted
    BleAndroid::EnsurePermissions([answer] { *answer = ""; },
                                  [answer](const std::string& reason) { *answer = reason; });
    co_await engine::Until([answer] { return answer->has_value(); });
    if (!(*answer)->empty()) {
        if (self->errorAction) self->errorAction(**answer);
    } else if (self->successAction) {
        self->successAction();
    }
}

}  // namespace Zantor
