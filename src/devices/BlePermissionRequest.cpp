/*
 * Asks for the Bluetooth permissions and waits in a routine for the answer. The actions given to
 * Initialize then run from that routine, not from inside the permission callback, and an action
 * that was not set is skipped.
 */
#include "devices/BlePermissionRequest.h"

#include <memory>
#include <string>

#include "devices/BleAndroid.h"

namespace Zantor {

ZANTOR_CLASS(BlePermissionRequest, "vesmor.sdk.Android.BlePermissionRequest");

void BlePermissionRequest::OnStarted() {
    StartRoutine(Ask(this));
}

engine::Routine BlePermissionRequest::Ask(engine::Ref<BlePermissionRequest> self) {
    struct Answer {
        bool came = false;
        std::string denial;
    };
    // Shared by the routine and both callbacks, so it lives until the last of them lets go.
    auto answer = std::make_shared<Answer>();
    BleAndroid::EnsurePermissions([answer] { *answer = {true, ""}; },
                                  [answer](const std::string& reason) { *answer = {true, reason}; });
    co_await engine::Until([answer] { return answer->came; });
    if (!answer->denial.empty()) {
        if (self->errorAction) self->errorAction(answer->denial);
    } else if (self->successAction) {
        self->successAction();
    }
}

}  // namespace Zantor
