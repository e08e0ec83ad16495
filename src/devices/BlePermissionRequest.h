// Put into a scene, it asks for the Bluetooth permissions when it starts.
#pragma once
#include <functional>
#include <string>

#include "engine/scene/Component.h"

namespace Zantor {

class BlePermissionRequest : public engine::Component {
public:
    void Initialize(std::function<void()> success, std::function<void(const std::string&)> error) {
        successAction = std::move(success);
        errorAction = std::move(error);
    }

    void OnStarted() override;

private:
    static engine::Routine Ask(engine::Ref<BlePermissionRequest> self);

    std::function<void()> successAction;
    std::function<void(const std::string&)> errorAction;
};

}  // namespace Zantor
