// What the managers of the board and of the smart dice use of the phone's Bluetooth: connections, and the one
// scanner that they share.
//
// The scanner has one owner. The board always wins: its scan ends that of the dice, and the dice can't start
// one while the board scans. Neither side ends a scan of the other by stopping its own.
//
// Handlers run on the plug-in's threads; everything else is main thread only.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "devices/BleAdapterWrapper.h"
#include "devices/BleAndroid.h"

namespace Zantor {

class IBleConnectionWrapper {
public:
    virtual ~IBleConnectionWrapper() = default;
    virtual void disconnect() = 0;
    virtual std::string getConnectionState() = 0;
    virtual bool queueRequestMessage(const std::string& bytes) = 0;  // whether it was accepted for sending
    virtual void Dispose() = 0;
};

// Some connections offer this besides: ask with a dynamic_cast.
class IBleTransportDiagnostics {
public:
    virtual ~IBleTransportDiagnostics() = default;
    virtual std::string GetTransportDiagnostics() = 0;
    virtual bool SetTransferPriority(bool high) = 0;  // whether the wish was accepted
};

class BlePlatform {
public:
    static constexpr int AdapterStateOff = 10;
    static constexpr int AdapterStateOn = 12;
    enum class ScanOwner { None, Board, Dice };

    // From the success of an initialisation until the next Initialize or Shutdown.
    static bool IsInitialized();
    // Rises with every Initialize and Shutdown: what was begun under another number is dead.
    static int Generation();
    static ScanOwner Owner();
    static bool IsSupported() { return true; }

    static void Initialize(BleAndroid::Success initialized, BleAndroid::Failure failed);
    static void Shutdown();
    static void SetAdapterStateChangeListener(BleAdapterWrapper::StateHandler handler);

    static bool StartScan(BleAdapterWrapper::FoundHandler discovered, BleAdapterWrapper::ErrorHandler failed);
    static void StopScan();
    static bool StartDiceScan(BleAdapterWrapper::FoundHandler discovered,
                              BleAdapterWrapper::ErrorHandler failed);
    static void StopDiceScan();
    static std::string GetScanDiagnostics();

    // Whether an earlier link to that address is still being torn down. This phone does it at once.
    static bool HasPendingConnectionCleanup(const std::string& address) { return false; }

    // None when no connection was started.
    static std::shared_ptr<IBleConnectionWrapper> ConnectToBoard(const std::string& address,
                                                                 BleConnectionHandlers handlers);
    static std::shared_ptr<IBleConnectionWrapper> ConnectToDice(const std::string& address,
                                                                BleConnectionHandlers handlers);

    static bool IsBluetoothEnabled() { return BleAndroid::IsBluetoothEnabled(); }
    static bool ScanPermission() { return BleAndroid::ScanPermission(); }
    static void RequestEnableBluetooth() { BleAndroid::RequestEnableBluetooth(); }
};

}  // namespace Zantor
