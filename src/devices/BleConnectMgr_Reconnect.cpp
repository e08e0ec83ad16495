// The loss of a link, the way back, and what the firmware upgrade asks of the link.
#include "devices/BleConnectMgr.h"
#include "devices/BlePlatform.h"
#include "devices/DeviceText.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "game/flow/GameControlMgr.h"
#include "led/engine/LedTransport.h"

namespace Zantor {
namespace {

using engine::Clock;

// Counts attempts since the last recovery or the start of a firmware restart wait. The sixth call
// of TryReconnect gives up, unless the firmware upgrade owns the link.
constexpr int MaxReconnectAttempts = 5;
constexpr int MaxInitialConnectAttempts = 3;

// Seconds.
constexpr double RescanDelay = 3;
// Seconds a loss may last before the player is told of it, counted from the first attempt's notice
// and not from each new attempt.
constexpr double DisconnectPopupGrace = 3;
constexpr double LinkParamsFirstDelay = 2;
constexpr double LinkParamsLogInterval = 30;

// Attempts count from 1. Reconnecting waits 1, 3, then 5 seconds for each further attempt. A first
// connection waits 3 seconds after one failure and 5 after two; the third failure ends the
// automatic attempts, so no wait follows it.
double GetRetryDelay(bool reconnect, int attempt) {
    if (reconnect && attempt <= 1) return 1;
    return attempt > (reconnect ? 2 : 1) ? 5 : 3;
}

bool IsPopupActive() {
    return GameUIMgr::Instance()->IsActive("UIDisconnectBLE");
}

}  // namespace

// Sorts a loss by the state it struck in. A first connection that never succeeded goes back to
// scanning, a lost or half-made link to the known board is tried again, and any other state starts
// a new scan.
void BleConnectMgr::HandleDisconnected() {
    LedTransport::InvalidateButtonColors();
    // A retry is already waiting, so a second report of the same loss must not count as another
    // attempt.
    if (_connectionState == BleConnectionState::Reconnecting) return;
    if (_connectionState == BleConnectionState::Connecting && !_hasConnectedToTarget) {
        HandleFirstConnectionFailed();
        return;
    }

    // The old state is kept because it is overwritten at once, yet the logging and the choice of
    // the way back still depend on it.
    const BleConnectionState previous = _connectionState;
    _connectionState = BleConnectionState::Reconnecting;
    LogDisconnected(previous);
    // Must come before _connectedAt is reset and the link is cleaned up, or the line would show
    // zero seconds connected and the next session's number.
    if (previous == BleConnectionState::Connected) LogLinkParams("disconnect");
    _connectedAt = -1;
    // Raises the session, so it must precede TryReconnect: steps posted under the old number would
    // be dropped and no notice would appear.
    CleanupConnection();
    if (previous == BleConnectionState::Connected || previous == BleConnectionState::Connecting) {
        TryReconnect();
    } else {
        engine::LogInfo("扫描阶段断开，重新开始扫描");
        _connectionState = BleConnectionState::Idle;
        StartScanRoutine(RescanDelay);
    }
}

void BleConnectMgr::HandleFirstConnectionFailed() {
    engine::LogWarning(
        "[BLE][InitialConnectFailed] 首次连接未完成，释放本次连接并重新扫描，不计入断线重连。");
    CleanupConnection();
    _connectionState = BleConnectionState::Idle;
    // On the third failure no scan is started and the state stays Idle. Listeners are told so that
    // they can update what they offer.
    if (++_initialConnectFailures >= MaxInitialConnectAttempts) {
        engine::LogWarning(
            "[BLE][InitialConnectFailed] 首次连接连续失败，停止自动尝试，保留启动页检查/退出入口。");
        OnBoardDevicesChanged.Tell();
        return;
    }
    StartScanRoutine(GetRetryDelay(false, _initialConnectFailures));
}

// Only the loss of an established link counts as a link loss. A failed attempt to reconnect is
// logged without the loss figures.
void BleConnectMgr::LogDisconnected(BleConnectionState previous) {
    std::string loss;
    if (previous == BleConnectionState::Connected) {
        const double now = Clock::RealTime();
        const std::string since =
            _lastLinkLostAt < 0 ? "n/a" : engine::Format("{0:F1}", now - _lastLinkLostAt);
        _lastLinkLostAt = now;
        ++_linkLossCount;
        // Keeps the start of the outage until RecoverLink clears it, whereas _lastLinkLostAt moves
        // with each loss and gives the time between two of them.
        if (_linkLostAt < 0) _linkLostAt = now;
        loss = engine::Format(", linkLosses={0}, sinceLastLossSec={1}, context={2}", _linkLossCount, since,
                              LinkContext());
    }
    engine::LogWarning(
        "[BLE][Disconnected] utc={0:O}, session={1}, previous={2}, connectedSec={3:F2}, paused={4}, "
        "focused={5}{6}",
        Clock::UtcNow(), _connectionSession, previous, ConnectedSeconds(), _applicationPaused,
        _applicationFocused, loss);
}

// Makes one further attempt or gives up. Giving up leaves the state at Reconnecting, which
// ShowReconnectFailed requires.
void BleConnectMgr::TryReconnect() {
    if (_reconnectAttempts >= MaxReconnectAttempts && !IsFirmwareUpgradeOwningLink()) {
        DispatchConnectionCallback(_connectionSession, [](auto& manager) { manager.ShowReconnectFailed(); });
        return;
    }
    // Raised before the notice and the wait, since both read it as the number of the current
    // attempt. It goes on rising while the upgrade owns the link, though the limit is not applied
    // then.
    ++_reconnectAttempts;
    DispatchConnectionCallback(_connectionSession, [](auto& manager) { manager.ShowReconnectAttempt(); });
    // The scan and the retry wait share this handle, so stopping it keeps the two from running
    // side by side.
    _scanCoroutine.Stop();
    _scanCoroutine = StartRoutine(ReconnectWithDelay());
}

engine::Routine BleConnectMgr::ReconnectWithDelay() {
    const double delay = GetRetryDelay(true, _reconnectAttempts);
    engine::LogInfo("[BLE][RetryWait] attempt={0}, delay={1:F0}s", _reconnectAttempts, delay);
    co_await engine::RealSeconds(delay);
    // The state may have changed during the wait; an attempt that is no longer wanted ends here.
    if (_connectionState != BleConnectionState::Reconnecting) co_return;
    if (_targetDeviceAddress.empty()) {
        engine::LogInfo("没有设备地址，开始重新扫描");
        StartScanRoutine(RescanDelay);
    } else {
        engine::LogInfo("尝试连接之前的设备: {0}", Printable(_targetDeviceAddress));
        ConnectToDevice(_targetDeviceAddress);
    }
}

void BleConnectMgr::ShowReconnectFailed() {
    if (_connectionState != BleConnectionState::Reconnecting) return;
    // Otherwise the grace period could still run out and replace the final message with the one
    // for an attempt in progress.
    _disconnectPopupCoroutine.Stop();
    ShowReconnectPopup(true);
}

void BleConnectMgr::ShowReconnectAttempt() {
    // The notice was posted, so the state is checked again when it runs. The upgrade's two cases
    // come first because they must show no popup; an open popup is updated at once, and a running
    // grace period is left alone, as restarting it would put the popup off with each attempt.
    if (_connectionState != BleConnectionState::Reconnecting) return;
    if (IsWaitingForFirmwareRestart())
        engine::LogInfo("[固件升级][重启重连] attempt={0}, remaining={1:F1}s", _reconnectAttempts,
                        _firmwareRestartDeadline - Clock::RealTime());
    else if (_firmwareTransferPriorityRequested)
        engine::LogInfo("[固件升级][传输重连] attempt={0}（升级流程负责等待与续传，不弹断连窗口）",
                        _reconnectAttempts);
    else if (IsPopupActive())
        ShowReconnectPopup(false);
    else if (!_disconnectPopupCoroutine.IsRunning())
        _disconnectPopupCoroutine = StartRoutine(DisconnectPopupAfterGrace());
}

// A short loss is over before the player would have read of it.
engine::Routine BleConnectMgr::DisconnectPopupAfterGrace() {
    co_await engine::RealSeconds(DisconnectPopupGrace);
    // An attempt under way counts as lost too, since the link is not back yet. Ownership is asked
    // again because the upgrade may have taken over during the wait.
    const bool lost = _connectionState == BleConnectionState::Reconnecting ||
                      _connectionState == BleConnectionState::Connecting;
    if (!_hasConnectedToTarget || !lost || IsFirmwareUpgradeOwningLink()) co_return;
    engine::LogInfo("[BLE][ReconnectUI] 断链超过{0:F0}s未恢复，显示断连提示 attempt={1}",
                    DisconnectPopupGrace, _reconnectAttempts);
    ShowReconnectPopup(false);
}

// Without Bluetooth no board can be found, whether or not it is on.
void BleConnectMgr::ShowReconnectPopup(bool hasGivenUp) {
    // A switched-off adapter decides the text even after the last attempt, but the panel is still
    // told whether the attempts have ended.
    const std::string tips = _adapterOff  ? Localization::GetText("BleConnectMgr.text08")
                             : hasGivenUp ? Localization::GetText("BleConnectMgr.text06")
                                          : Localization::GetText("BleConnectMgr.text07", _reconnectAttempts);
    UIPanelMgr::ShowDisconnectBLE(tips, false, hasGivenUp);
}

// The link is up, for the first time or again.
void BleConnectMgr::RecoverLink() {
    // Needs _connectedAt to be set already. A link lost at 100 and back at 112 logs 12 seconds,
    // failed attempts included. The attempts are logged here before they are reset below.
    if (_linkLostAt >= 0) {
        engine::LogInfo("[BLE][Recovered] downSec={0:F2}, attempts={1}, popupShown={2}",
                        _connectedAt - _linkLostAt, _reconnectAttempts, IsPopupActive());
        _linkLostAt = -1;
    }
    _disconnectPopupCoroutine.Stop();
    _linkParamsCoroutine.Stop();
    _linkParamsCoroutine = StartRoutine(LogLinkParamsPeriodically(_connectionSession));
    _reconnectAttempts = 0;
    // The priority was asked of the link that was lost, so the new one must be asked again.
    if (_firmwareTransferPriorityRequested) {
        engine::LogInfo("[固件升级][连接优先级] 传输中重连成功，重新申请HIGH");
        ApplyFirmwareTransferPriority(true);
    }
}

// --- For the firmware upgrade

void BleConnectMgr::BeginFirmwareRestartWait(float seconds) {
    // The restart is an expected loss, so earlier attempts must not count against it.
    _reconnectAttempts = 0;
    _firmwareRestartDeadline = Clock::RealTime() + seconds;
}

bool BleConnectMgr::IsWaitingForFirmwareRestart() const {
    // No timer is needed: a wait of 30 seconds begun at 100 simply stops holding at 130. A
    // deadline of -1 means no wait.
    return Clock::RealTime() < _firmwareRestartDeadline;
}

bool BleConnectMgr::IsFirmwareUpgradeOwningLink() const {
    return IsWaitingForFirmwareRestart() || _firmwareTransferPriorityRequested;
}

void BleConnectMgr::SetFirmwareTransferPriority(bool high) {
    // Remembered before it is applied, so the wish outlives a failed request or a missing link and
    // RecoverLink can repeat it.
    _firmwareTransferPriorityRequested = high;
    ApplyFirmwareTransferPriority(high);
}

void BleConnectMgr::ApplyFirmwareTransferPriority(bool high) {
    try {
        auto* link = dynamic_cast<IBleTransportDiagnostics*>(_bleConnectionWrapper.get());
        // The request itself is made inside this log call, so removing the line would remove the
        // request. Without a link that supports it, nothing is asked and false is logged.
        engine::LogInfo("[固件升级][连接优先级] high={0}, requestAccepted={1}（请求结果不代表协商已生效）",
                        high, link && link->SetTransferPriority(high));
    } catch (const std::exception& error) {
        engine::LogWarning("[固件升级][连接优先级] 请求失败，继续现有连接：{0}", Printable(error.what()));
    }
}

// --- Diagnostics

std::string BleConnectMgr::GetTransportDiagnostics() {
    try {
        // With no link, or one without diagnostics, the state's name is given instead. A standard
        // exception becomes text too, so logging during a loss can go on.
        if (auto* link = dynamic_cast<IBleTransportDiagnostics*>(_bleConnectionWrapper.get()))
            return link->GetTransportDiagnostics();
        return "nativeMetrics=unavailable, state=" + ConnectionState();
    } catch (const std::exception& error) {
        return "nativeMetrics=unavailable, error=" + Printable(error.what());
    }
}

void BleConnectMgr::LogLinkParams(const std::string& reason) {
    engine::LogInfo("[BLE][LinkParams] reason={0}, session={1}, connectedSec={2:F1}, context={3}, {4}",
                    reason, _connectionSession, ConnectedSeconds(), LinkContext(), GetTransportDiagnostics());
}

engine::Routine BleConnectMgr::LogLinkParamsPeriodically(int session) {
    co_await engine::RealSeconds(LinkParamsFirstDelay);
    // Logs 2 seconds after the link is up, then every 30. The session is the one the routine
    // started under, so a routine left from an older link ends even if a new link is connected by
    // then.
    while (session == _connectionSession && IsConnected()) {
        LogLinkParams("periodic");
        co_await engine::RealSeconds(LinkParamsLogInterval);
    }
}

std::string BleConnectMgr::LinkContext() const {
    // The restart wait is named before the transfer when both hold. Outside the upgrade, the
    // game's main procedure tells what was going on.
    if (IsWaitingForFirmwareRestart()) return "firmwareRestart";
    if (_firmwareTransferPriorityRequested) return "firmwareTransfer";
    engine::Ref<GameControlMgr> control;
    if (!GameControlMgr::TryGetExisting(control)) return "unknown";
    return std::string(engine::EnumName(control->MainProcedure()));
}

double BleConnectMgr::ConnectedSeconds() const {
    return _connectedAt < 0 ? 0 : Clock::RealTime() - _connectedAt;
}

}  // namespace Zantor
