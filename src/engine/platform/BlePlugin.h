// The phone's Bluetooth LE plug-in, as the app knows it. Its names are the plug-in's own.
//
// The operations are called on the main thread. Callbacks come on the plug-in's threads and may still come
// for things that were stopped a moment ago. Every byte buffer is one whole encoded message.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace engine {

class BleAdapterCallback {
public:
    virtual ~BleAdapterCallback() = default;
    virtual void onStateChanged(int state) = 0;  // 10 off, 12 on, others on the way between
    virtual void onScanResult(const std::string& address, const std::optional<std::string>& name,
                              int rssi) = 0;
    virtual void onScanError(int code, const std::string& message) = 0;
};

class BleConnectionCallback {
public:
    virtual ~BleConnectionCallback() = default;
    // "CONNECTING", "DISCOVER_SERVICES", "CONNECTED", "DISCONNECTED"
    virtual void onConnectionStateChanged(const std::string& state) = 0;
    virtual void onResponseReceived(const std::string& bytes) = 0;
    virtual void onNotificationReceived(const std::string& bytes) = 0;
    virtual void onError(const std::string& error) = 0;
};

class BleConnection {
public:
    virtual ~BleConnection() = default;
    virtual bool queueRequestMessage(const std::string& bytes) = 0;  // whether it was accepted for sending
    virtual bool setTransferPriority(bool high) = 0;                 // whether the wish was accepted
    virtual void disconnect() = 0;
    virtual std::string getConnectionState() = 0;
    virtual std::optional<std::string> getTransportDiagnostics() = 0;
    virtual void dispose() = 0;
};

class BleAdapter {
public:
    // None when the plug-in could not make an adapter.
    static std::shared_ptr<BleAdapter> newInstance(std::shared_ptr<BleAdapterCallback> callback);

    virtual ~BleAdapter() = default;
    virtual void startScan() = 0;
    virtual void stopScan() = 0;
    virtual std::optional<std::string> getScanDiagnostics() = 0;
    // None when no connection was started.
    virtual std::shared_ptr<BleConnection> connect(const std::string& address,
                                                   std::shared_ptr<BleConnectionCallback> callback) = 0;
    virtual std::shared_ptr<BleConnection> connectDice(const std::string& address,
                                                       std::shared_ptr<BleConnectionCallback> callback) = 0;
    virtual bool isBluetoothEnabled() = 0;
    virtual void requestEnableBluetooth() = 0;
    virtual void destroy() = 0;
};

// The phone that the plug-in runs on, and what the phone itself says about Bluetooth. Its answers come on the
// main thread.
class BlePhone {
public:
    // The phone in use; none until somebody stands in for one.
    static BlePhone* Current() { return current_; }
    static void Use(BlePhone* phone) { current_ = phone; }

    virtual ~BlePhone() = default;
    virtual std::shared_ptr<BleAdapter> MakeAdapter(std::shared_ptr<BleAdapterCallback> callback) = 0;

    virtual int ApiLevel() = 0;
    virtual bool HasPermission(const std::string& permission) = 0;

    // One answer for each permission asked for.
    struct PermissionCallbacks {
        std::function<void(const std::string& permission)> granted, denied, deniedAndDontAskAgain;
    };
    virtual void RequestPermissions(const std::vector<std::string>& permissions,
                                    PermissionCallbacks callbacks) = 0;

    virtual bool HasBluetooth() = 0;
    virtual bool IsBluetoothEnabled() = 0;
    virtual void AskToEnableBluetooth() = 0;  // shows the phone's own dialog

private:
    inline static BlePhone* current_ = nullptr;
};

inline std::shared_ptr<BleAdapter> BleAdapter::newInstance(std::shared_ptr<BleAdapterCallback> callback) {
    return BlePhone::Current() ? BlePhone::Current()->MakeAdapter(std::move(callback)) : nullptr;
}

}  // namespace engine
