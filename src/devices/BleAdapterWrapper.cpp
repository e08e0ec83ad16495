/*
 * Joins the plug-in's callback interfaces to plain function handlers, for the adapter and for
 * single connections. The adapter gets one callback object for its whole life; listeners and scans
 * only exchange the handlers inside it, and each event goes to the handler installed at that
 * moment. A connection instead gets a callback object of its own, whose handlers are fixed when it
 * starts. If the plug-in made no adapter, starting a scan returns false and connecting returns
 * null.
 */
#include "devices/BleAdapterWrapper.h"

#include <atomic>
#include <mutex>

#include "devices/DeviceText.h"
#include "engine/core/Log.h"

namespace Zantor {

// The plug-in calls these on its own threads while the main thread exchanges the handlers. A handler runs
// outside the lock.
class BleAdapterCallbackWrapper : public engine::BleAdapterCallback {
public:
    void onStateChanged(int state) override {
        if (auto handler = Read(adapterStateChangeAction)) handler(state);
    }
    void onScanResult(const std::string& address, const std::optional<std::string>& name, int rssi) override {
        auto handler = Read(scanFoundAction);
        // Counted even without a handler, which tells a silent plug-in from a missing listener.
        // The increment is atomic, so just one thread sees 1 after each reset and the line is
        // logged once per scan.
        if (++scanResultCount == 1)
            engine::LogInfo("[BLE][ScanProxy] first native callback; hasListener={0}", handler != nullptr);
        if (handler) handler(address, name, rssi);
    }
    void onScanError(int code, const std::string& message) override {
        if (auto handler = Read(scanErrorAction)) handler(code, message);
    }

    void SetStateHandler(BleAdapterWrapper::StateHandler handler) {
        std::lock_guard lock(mutex_);
        adapterStateChangeAction = std::move(handler);
    }
    void SetScanHandlers(BleAdapterWrapper::FoundHandler found, BleAdapterWrapper::ErrorHandler error) {
        std::lock_guard lock(mutex_);
        scanFoundAction = std::move(found);
        scanErrorAction = std::move(error);
    }

    std::atomic<int> scanResultCount = 0;  // since the last start of a scan

private:
    // Takes a reference, so that the member is first read under the lock, and returns a copy. The
    // mutex isn't recursive: a handler called under it could not stop the scan or install another
    // handler without locking itself out.
    template <class Handler>
    Handler Read(const Handler& handler) {
        std::lock_guard lock(mutex_);
        return handler;
    }

    std::mutex mutex_;
    BleAdapterWrapper::StateHandler adapterStateChangeAction;
    BleAdapterWrapper::FoundHandler scanFoundAction;
    BleAdapterWrapper::ErrorHandler scanErrorAction;
};

namespace {

// The handlers never change after construction, so the plug-in's threads read them without a lock.
// Any of them may be empty.
class BleConnectionCallbackWrapper : public engine::BleConnectionCallback {
public:
    explicit BleConnectionCallbackWrapper(BleConnectionHandlers handlers) : handlers_(std::move(handlers)) {
        engine::LogInfo("BleConnectionCallbackWrapper created");
    }
    void onConnectionStateChanged(const std::string& state) override { Tell(handlers_.state, state); }
    void onResponseReceived(const std::string& bytes) override { Tell(handlers_.response, bytes); }
    void onNotificationReceived(const std::string& bytes) override { Tell(handlers_.notification, bytes); }
    void onError(const std::string& error) override { Tell(handlers_.error, error); }

private:
    static void Tell(const BleConnectionHandlers::Handler& handler, const std::string& what) {
        if (handler) handler(what);
    }
    const BleConnectionHandlers handlers_;
};

}  // namespace

// Relies on the header declaring bleAdapterCallback before bleAdapterObj: members are made in that
// order, and the adapter needs the finished callback.
BleAdapterWrapper::BleAdapterWrapper()
    : bleAdapterCallback(std::make_shared<BleAdapterCallbackWrapper>()),
      bleAdapterObj(engine::BleAdapter::newInstance(bleAdapterCallback)) {}

BleAdapterWrapper::~BleAdapterWrapper() {
    // The handlers go before the adapter, so an event that arrives during destroy finds nobody to
    // call.
    bleAdapterCallback->SetStateHandler(nullptr);
    bleAdapterCallback->SetScanHandlers(nullptr, nullptr);
    if (!bleAdapterObj) return;
    // An exception that left a destructor would end the program.
    try {
        bleAdapterObj->destroy();
    } catch (const std::exception& error) {
        engine::LogWarning("[BLE][Shutdown] {0}", Printable(error.what()));
    }
}

void BleAdapterWrapper::SetAdapterStateChangeListener(StateHandler handler) {
    bleAdapterCallback->SetStateHandler(std::move(handler));
}

bool BleAdapterWrapper::StartScan(FoundHandler discovered, ErrorHandler failed) {
    if (!bleAdapterObj) return false;
    // The handlers are in place before the scan starts, as results may come at once. The error
    // handler is copied, not moved, because the catch below still needs it.
    bleAdapterCallback->SetScanHandlers(std::move(discovered), failed);
    bleAdapterCallback->scanResultCount = 0;
    engine::LogInfo("[BLE][ScanJNI] calling Java startScan");
    try {
        bleAdapterObj->startScan();
    } catch (const std::exception& error) {
        // A start that throws is reported twice, through the handler with code -1 and by the
        // result. Without an adapter there is only the result.
        if (failed) failed(-1, error.what());
        return false;
    }
    engine::LogInfo("[BLE][ScanJNI] Java startScan returned; {0}", GetScanDiagnostics());
    return true;
}

void BleAdapterWrapper::StopScan() {
    if (!bleAdapterObj) return;
    bleAdapterCallback->SetScanHandlers(nullptr, nullptr);
    bleAdapterObj->stopScan();
}

std::string BleAdapterWrapper::GetScanDiagnostics() const {
    // StartScan logs this text after the scan has begun, so trouble in asking becomes part of the
    // text and doesn't make a running scan look failed.
    try {
        std::optional<std::string> native;
        if (bleAdapterObj) native = bleAdapterObj->getScanDiagnostics();
        return engine::Format("managedCallbacks={0}, ", bleAdapterCallback->scanResultCount.load()) +
               (native ? Printable(*native) : "nativeAdapter=null");
    } catch (const std::exception& error) {
        return "scanDiagnosticsUnavailable=" + Printable(error.what());
    }
}

std::unique_ptr<BleConnectionWrapper> BleAdapterWrapper::ConnectToBoard(const std::string& address,
                                                                        BleConnectionHandlers handlers) {
    return Connect(&engine::BleAdapter::connect, address, std::move(handlers));
}

std::unique_ptr<BleConnectionWrapper> BleAdapterWrapper::ConnectToDice(const std::string& address,
                                                                       BleConnectionHandlers handlers) {
    return Connect(&engine::BleAdapter::connectDice, address, std::move(handlers));
}

// The member pointer chooses between connect and connectDice, which must therefore keep the same
// signature. Null means that there is no adapter or that the plug-in gave no connection; what the
// plug-in throws goes on to the caller.
std::unique_ptr<BleConnectionWrapper> BleAdapterWrapper::Connect(Start start, const std::string& address,
                                                                 BleConnectionHandlers handlers) {
    if (!bleAdapterObj) return nullptr;
    auto callback = std::make_shared<BleConnectionCallbackWrapper>(std::move(handlers));
    engine::LogInfo("发起调用connect");
    auto connection = (bleAdapterObj.get()->*start)(address, std::move(callback));
    engine::LogInfo("成功调用connect: {0}", connection != nullptr);
    return connection ? std::make_unique<BleConnectionWrapper>(std::move(connection)) : nullptr;
}

}  // namespace Zantor
