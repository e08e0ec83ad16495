// The plug-in's adapter: it scans and starts connections.
//
// Once StopScan is called no handler of that scan is started any more, though results are still counted.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "devices/BleConnectionWrapper.h"

namespace Zantor {

class BleAdapterCallbackWrapper;

class BleAdapterWrapper {
public:
    using StateHandler = std::function<void(int state)>;
    using FoundHandler =
        std::function<void(const std::string& address, const std::optional<std::string>& name, int rssi)>;
    using ErrorHandler = std::function<void(int code, const std::string& message)>;

    BleAdapterWrapper();
    ~BleAdapterWrapper();  // releases the plug-in's adapter
    BleAdapterWrapper(const BleAdapterWrapper&) = delete;

    bool IsValid() const { return bleAdapterObj != nullptr; }  // whether the plug-in made one

    // The plug-in's own view; the app asks the phone.
    bool IsBluetoothEnabled() const { return bleAdapterObj && bleAdapterObj->isBluetoothEnabled(); }
    void RequestEnableBluetooth() {
        if (bleAdapterObj) bleAdapterObj->requestEnableBluetooth();
    }

    void SetAdapterStateChangeListener(StateHandler handler);
    bool StartScan(FoundHandler discovered, ErrorHandler failed);
    void StopScan();
    std::string GetScanDiagnostics() const;

    std::unique_ptr<BleConnectionWrapper> ConnectToBoard(const std::string& address,
                                                         BleConnectionHandlers handlers);
    std::unique_ptr<BleConnectionWrapper> ConnectToDice(const std::string& address,
                                                        BleConnectionHandlers handlers);

private:
    using Start = decltype(&engine::BleAdapter::connect);
    std::unique_ptr<BleConnectionWrapper> Connect(Start start, const std::string& address,
                                                  BleConnectionHandlers handlers);

    std::shared_ptr<BleAdapterCallbackWrapper> bleAdapterCallback;
    std::shared_ptr<engine::BleAdapter> bleAdapterObj;
};

}  // namespace Zantor
