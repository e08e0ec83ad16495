// One connection of the plug-in, to the board or to a die.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/platform/BlePlugin.h"

namespace Zantor {

// Called on the plug-in's threads. Bytes are one whole encoded message.
struct BleConnectionHandlers {
    using Handler = std::function<void(const std::string&)>;
    Handler state, response, notification, error;
};

class BleConnectionWrapper {
public:
    explicit BleConnectionWrapper(std::shared_ptr<engine::BleConnection> connection);

    bool queueRequestMessage(const std::string& bytes);
    bool setTransferPriority(bool high);
    void disconnect();  // disposes of nothing
    std::string getConnectionState() const;
    std::string getTransportDiagnostics() const;
    void Dispose();  // from then on the state is "INVALID"

private:
    std::shared_ptr<engine::BleConnection> bleConnectionObj;
};

}  // namespace Zantor
