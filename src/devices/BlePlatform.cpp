/*
 * Shares one Bluetooth scanner between the board and the dice by means of a single owner value,
 * and wraps plug-in connections for the managers. Initialize and Shutdown both pass through Begin,
 * which makes the state uninitialised, raises the generation and frees the scanner before the
 * plug-in is called. A scan start claims the scanner first and gives it back if the plug-in
 * refuses.
 */
#include "devices/BlePlatform.h"

#include <atomic>

#include "devices/BleConnectMgr.h"
#include "devices/SpecialDiceMgr.h"
#include "engine/core/Log.h"
#include "engine/core/Reset.h"

namespace Zantor {
namespace {

using ScanOwner = BlePlatform::ScanOwner;

bool isInitialized = false;
int generation = 0;
// Also written on the plug-in's thread: a phone that goes off ends every scan.
std::atomic<ScanOwner> scanOwner = ScanOwner::None;

const bool reset = engine::Reset::Also([] {
    isInitialized = false;
    generation = 0;
    scanOwner = ScanOwner::None;
});

// Must run before the plug-in call: a success that is reported at once would otherwise be
// overwritten with false.
void Begin() {
    isInitialized = false;
    ++generation;
    scanOwner = ScanOwner::None;
}

class AndroidBleConnectionWrapper : public IBleConnectionWrapper, public IBleTransportDiagnostics {
public:
    // The methods use the inner connection without a check, so it must not be null. Wrap sees to
    // that.
    explicit AndroidBleConnectionWrapper(std::unique_ptr<BleConnectionWrapper> inner)
        : _inner(std::move(inner)) {}

    void disconnect() override { _inner->disconnect(); }
    std::string getConnectionState() override { return _inner->getConnectionState(); }
    bool queueRequestMessage(const std::string& bytes) override { return _inner->queueRequestMessage(bytes); }
    void Dispose() override { _inner->Dispose(); }
    std::string GetTransportDiagnostics() override { return _inner->getTransportDiagnostics(); }
    bool SetTransferPriority(bool high) override { return _inner->setTransferPriority(high); }

private:
    std::unique_ptr<BleConnectionWrapper> _inner;
};

std::shared_ptr<IBleConnectionWrapper> Wrap(std::unique_ptr<BleConnectionWrapper> inner) {
    return inner ? std::make_shared<AndroidBleConnectionWrapper>(std::move(inner)) : nullptr;
}

}  // namespace

bool BlePlatform::IsInitialized() {
    return isInitialized;
}

int BlePlatform::Generation() {
    return generation;
}

ScanOwner BlePlatform::Owner() {
    return scanOwner;
}

void BlePlatform::Initialize(BleAndroid::Success initialized, BleAndroid::Failure failed) {
    Begin();
    BleAndroid::Initialize(
        [initialized = std::move(initialized)] {
            // Set before the caller is told, so that its callback can already start a dice scan.
            isInitialized = true;
            initialized();
        },
        std::move(failed));
}

void BlePlatform::Shutdown() {
    Begin();
    BleAndroid::Shutdown();
}

void BlePlatform::SetAdapterStateChangeListener(BleAdapterWrapper::StateHandler handler) {
    BleAndroid::SetAdapterStateChangeListener([handler = std::move(handler)](int state) {
        // The owner is cleared before the handler hears of it. A claim left by the board would
        // make StartDiceScan refuse from then on.
        if (state == AdapterStateOff) scanOwner = ScanOwner::None;
        handler(state);
    });
}

bool BlePlatform::StartScan(BleAdapterWrapper::FoundHandler discovered,
                            BleAdapterWrapper::ErrorHandler failed) {
    // This has to come before the claim: the dice scan is ended through StopDiceScan, which does
    // nothing unless the owner is still Dice.
    SpecialDiceMgr::SuspendScanForBoard();
    scanOwner = ScanOwner::Board;
    engine::LogInfo("[BLE][ScanStart] owner=board mode=direct generation={0} initialized={1}", generation,
                    isInitialized);
    const bool accepted = BleAndroid::StartScan(std::move(discovered), std::move(failed));
    // Without this, a refused board scan would keep the dice locked out.
    if (!accepted) scanOwner = ScanOwner::None;
    engine::LogInfo("[BLE][ScanStartReturn] owner=board accepted={0}", accepted);
    return accepted;
}

void BlePlatform::StopScan() {
    // Only a dice scan is spared. With no owner the stop still goes to the plug-in, whereas
    // StopDiceScan needs the owner to be Dice.
    if (scanOwner == ScanOwner::Dice) return;
    scanOwner = ScanOwner::None;
    BleAndroid::StopScan();
}

bool BlePlatform::StartDiceScan(BleAdapterWrapper::FoundHandler discovered,
                                BleAdapterWrapper::ErrorHandler failed) {
    if (!isInitialized || !BleConnectMgr::CanScanDice() || SpecialDiceMgr::IsReady() ||
        scanOwner == ScanOwner::Board)
        return false;
    scanOwner = ScanOwner::Dice;
    const bool accepted = BleAndroid::StartScan(std::move(discovered), std::move(failed));
    if (!accepted) scanOwner = ScanOwner::None;
    return accepted;
}

void BlePlatform::StopDiceScan() {
    if (scanOwner != ScanOwner::Dice) return;
    scanOwner = ScanOwner::None;
    BleAndroid::StopScan();
}

std::string BlePlatform::GetScanDiagnostics() {
    return BleAndroid::GetScanDiagnostics();
}

std::shared_ptr<IBleConnectionWrapper> BlePlatform::ConnectToBoard(const std::string& address,
                                                                   BleConnectionHandlers handlers) {
    return Wrap(BleAndroid::ConnectToBoard(address, std::move(handlers)));
}

std::shared_ptr<IBleConnectionWrapper> BlePlatform::ConnectToDice(const std::string& address,
                                                                  BleConnectionHandlers handlers) {
    return Wrap(BleAndroid::ConnectToDice(address, std::move(handlers)));
}

}  // namespace Zantor
