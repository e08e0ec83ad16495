/*
 * Forwards calls to one shared plug-in connection and gives fixed answers once there is none:
 * false for requests, fixed texts for state and diagnostics. Dispose gives the connection up, and
 * the other methods check for that before they forward anything.
 */
#include "devices/BleConnectionWrapper.h"

#include "devices/DeviceText.h"
#include "engine/core/Log.h"

namespace Zantor {

BleConnectionWrapper::BleConnectionWrapper(std::shared_ptr<engine::BleConnection> connection)
    : bleConnectionObj(std::move(connection)) {
    engine::LogInfo("BleConnectionWrapper created");
}

bool BleConnectionWrapper::queueRequestMessage(const std::string& bytes) {
    return bleConnectionObj && bleConnectionObj->queueRequestMessage(bytes);
}

bool BleConnectionWrapper::setTransferPriority(bool high) {
    return bleConnectionObj && bleConnectionObj->setTransferPriority(high);
}

void BleConnectionWrapper::disconnect() {
    if (bleConnectionObj) bleConnectionObj->disconnect();
}

std::string BleConnectionWrapper::getConnectionState() const {
    return bleConnectionObj ? bleConnectionObj->getConnectionState() : "INVALID";
}

std::string BleConnectionWrapper::getTransportDiagnostics() const {
    std::optional<std::string> text;
    if (bleConnectionObj) text = bleConnectionObj->getTransportDiagnostics();
    // A missing connection and a connection without a text end in the same answer.
    return text ? Printable(*text) : "nativeMetrics=disconnected";
}

void BleConnectionWrapper::Dispose() {
    // The member is emptied first, so a second Dispose finds nothing to do, and the state is
    // "INVALID" even when dispose() throws.
    auto connection = std::exchange(bleConnectionObj, nullptr);
    if (!connection) return;
    try {
        connection->dispose();
    } catch (const std::exception& error) {
        engine::LogWarning("[BLE][Dispose] {0}", Printable(error.what()));
    }
}

}  // namespace Zantor
