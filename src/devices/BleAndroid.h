// The phone's Bluetooth, as the platform facade uses it: the permissions, the one adapter of the plug-in, and
// whether Bluetooth is on.
//
// Handlers run on the plug-in's threads: whoever installs one hands its work over to the main thread. The
// operations themselves are called on the main thread. Without an adapter each does nothing or fails.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "devices/BleAdapterWrapper.h"

namespace Zantor {

class BleAndroid {
public:
    using Success = std::function<void()>;
    using Failure = std::function<void(const std::string& reason)>;

    // Starts afresh: asks for the permissions, then makes the adapter. Only the latest call is answered.
    static void Initialize(Success initialized, Failure failed);
    static void Shutdown();

    // Everybody who asks while the player is still answering gets the same answer.
    static void EnsurePermissions(Success granted, Failure denied);
    static int GetAndroidApiLevel();
    static std::vector<std::string> RequiredPermissions();
    static bool ScanPermission();  // all of them are granted

    static void SetAdapterStateChangeListener(BleAdapterWrapper::StateHandler handler);
    static bool StartScan(BleAdapterWrapper::FoundHandler discovered, BleAdapterWrapper::ErrorHandler failed);
    static void StopScan();
    static std::string GetScanDiagnostics();

    // None when no connection was started.
    static std::unique_ptr<BleConnectionWrapper> ConnectToBoard(const std::string& address,
                                                                BleConnectionHandlers handlers);
    static std::unique_ptr<BleConnectionWrapper> ConnectToDice(const std::string& address,
                                                               BleConnectionHandlers handlers);

    // Asked of the phone, not of the plug-in.
    static bool IsBluetoothEnabled();
    static void RequestEnableBluetooth();  // shows the phone's own dialog
};

}  // namespace Zantor
