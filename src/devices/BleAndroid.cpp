/*
 * Keeps the one adapter of the plug-in and gets the permissions that must be there before it is
 * made. Scans and connections pass through to that adapter, and without one they do nothing or
 * report failure. Answers come late, so two marks sort out the stale ones: a version number for
 * initialisations and a token for permission requests. All this sits in one State without a lock.
 * Whether Bluetooth is on is asked of the phone, and so needs no adapter.
 */
#include "devices/BleAndroid.h"

#include <algorithm>

#include "devices/DeviceText.h"
#include "engine/core/Log.h"
#include "engine/core/Reset.h"

namespace Zantor {
namespace {

struct State {
    std::shared_ptr<BleAdapterWrapper> bleAdapter;
    int initializationVersion = 0;  // answers to an older initialisation are ignored

    // The request that the player is answering, and everybody who waits for it.
    std::shared_ptr<int> permissionRequest;
    // The two lists grow together, one entry in each per caller. Whichever answer comes, one list
    // is run and the other dropped.
    std::vector<BleAndroid::Success> permissionSuccess;
    std::vector<BleAndroid::Failure> permissionFailure;
};

State& The() {
    static State state;
    return state;
}

// A fresh State has no token, so an answer to a request from before the reset matches nothing and
// is ignored.
const bool reset = engine::Reset::Also([] { The() = {}; });

engine::BlePhone& Phone() {
    if (auto* phone = engine::BlePhone::Current()) return *phone;
    throw std::runtime_error("this machine has no Bluetooth plug-in");
}

void OnDenied(const std::shared_ptr<int>& request, const std::string& permission) {
    // The token counts by its identity; the number in it is never used.
    if (The().permissionRequest != request) return;
    // The lists and the token are cleared before anybody is called. A handler that asks again thus
    // opens a new request and doesn't grow the list being walked.
    auto failures = std::exchange(The().permissionFailure, {});
    The().permissionSuccess.clear();
    The().permissionRequest = nullptr;
    for (auto& failure : failures) failure("Bluetooth permission denied: " + Printable(permission));
}

void OnGranted(const std::shared_ptr<int>& request) {
    // A grant may cover one permission only. With two required, the first grant leaves the request
    // open and the one that completes the set answers everybody.
    if (The().permissionRequest != request || !BleAndroid::ScanPermission()) return;
    auto successes = std::exchange(The().permissionSuccess, {});
    The().permissionFailure.clear();
    The().permissionRequest = nullptr;
    for (auto& success : successes) success();
}

}  // namespace

void BleAndroid::Initialize(Success initialized, Failure failed) {
    Shutdown();
    // Read after Shutdown has raised it. If a second Initialize raises it from 1 to 2, the answer
    // to the first still carries 1 and is dropped.
    const int version = The().initializationVersion;
    auto onGranted = [version, initialized = std::move(initialized), failed] {
        if (version != The().initializationVersion) return;
        try {
            The().bleAdapter = std::make_shared<BleAdapterWrapper>();
        } catch (const std::exception& error) {
            failed(error.what());
            return;
        }
        // The plug-in may also fail without an exception, by giving no adapter. The empty wrapper
        // is then thrown away before the failure is told.
        if (The().bleAdapter->IsValid()) {
            initialized();
        } else {
            Shutdown();
            failed("BLE adapter creation failed");
        }
    };
    EnsurePermissions(std::move(onGranted), [version, failed](const std::string& reason) {
        if (version == The().initializationVersion) failed(reason);
    });
}

// Raising the version also cancels an initialisation that still waits for the player. The
// permission request itself stays open for the others who wait on it.
void BleAndroid::Shutdown() {
    ++The().initializationVersion;
    The().bleAdapter = nullptr;
}

void BleAndroid::EnsurePermissions(Success granted, Failure denied) {
    // Without a plug-in this throws to the caller before anything is queued.
    if (ScanPermission()) {
        granted();
        return;
    }
    The().permissionSuccess.push_back(std::move(granted));
    The().permissionFailure.push_back(std::move(denied));
    if (The().permissionRequest) return;

    // Stored before the request goes out, since an answer that found no token would be ignored.
    auto request = The().permissionRequest = std::make_shared<int>();
    auto onDenied = [request](const std::string& permission) { OnDenied(request, permission); };
    try {
        Phone().RequestPermissions(
            RequiredPermissions(),
            {[request](const std::string&) { OnGranted(request); }, onDenied, onDenied});
    } catch (const std::exception& error) {
        // Here the error text takes the place of the permission's name, and everybody who waits
        // gets the failure.
        OnDenied(request, error.what());
    }
}

int BleAndroid::GetAndroidApiLevel() {
    return Phone().ApiLevel();
}

std::vector<std::string> BleAndroid::RequiredPermissions() {
    // Android 12, level 31, brought Bluetooth permissions of their own; up to level 30 a scan
    // needs the location permission.
    if (GetAndroidApiLevel() > 30)
        return {"android.permission.BLUETOOTH_SCAN", "android.permission.BLUETOOTH_CONNECT"};
    return {"android.permission.ACCESS_FINE_LOCATION"};
}

bool BleAndroid::ScanPermission() {
    return std::ranges::all_of(RequiredPermissions(), [](auto& name) { return Phone().HasPermission(name); });
}

void BleAndroid::SetAdapterStateChangeListener(BleAdapterWrapper::StateHandler handler) {
    if (auto adapter = The().bleAdapter) adapter->SetAdapterStateChangeListener(std::move(handler));
}

bool BleAndroid::StartScan(BleAdapterWrapper::FoundHandler discovered,
                           BleAdapterWrapper::ErrorHandler failed) {
    // The local copy keeps the adapter alive for the whole call, even if a handler called from it
    // shuts everything down.
    auto adapter = The().bleAdapter;
    return adapter && adapter->StartScan(std::move(discovered), std::move(failed));
}

void BleAndroid::StopScan() {
    if (auto adapter = The().bleAdapter) adapter->StopScan();
}

std::string BleAndroid::GetScanDiagnostics() {
    auto adapter = The().bleAdapter;
    return adapter ? adapter->GetScanDiagnostics() : "adapter=null";
}

std::unique_ptr<BleConnectionWrapper> BleAndroid::ConnectToBoard(const std::string& address,
                                                                 BleConnectionHandlers handlers) {
    auto adapter = The().bleAdapter;
    return adapter ? adapter->ConnectToBoard(address, std::move(handlers)) : nullptr;
}

std::unique_ptr<BleConnectionWrapper> BleAndroid::ConnectToDice(const std::string& address,
                                                                BleConnectionHandlers handlers) {
    auto adapter = The().bleAdapter;
    return adapter ? adapter->ConnectToDice(address, std::move(handlers)) : nullptr;
}

bool BleAndroid::IsBluetoothEnabled() {
    // Any trouble in asking counts as switched off, so callers need not catch.
    try {
        if (!Phone().HasBluetooth()) {
            engine::LogError("[BleAndroid] 设备不支持蓝牙");
            return false;
        }
        const bool on = Phone().IsBluetoothEnabled();
        engine::LogInfo("[BleAndroid] 蓝牙状态: {0}", on ? "已开启" : "未开启");
        return on;
    } catch (const std::exception& error) {
        engine::LogError("[BleAndroid] 检测蓝牙状态异常: {0}", Printable(error.what()));
        return false;
    }
}

void BleAndroid::RequestEnableBluetooth() {
    try {
        if (!Phone().HasBluetooth() || Phone().IsBluetoothEnabled()) return;
        Phone().AskToEnableBluetooth();
        engine::LogInfo("[BleAndroid] 已弹出蓝牙开启对话框");
    } catch (const std::exception& error) {
        engine::LogError("[BleAndroid] 请求开启蓝牙异常: {0}", Printable(error.what()));
    }
}

}  // namespace Zantor
