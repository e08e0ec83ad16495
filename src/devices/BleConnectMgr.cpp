// Starting, scanning, connecting, and the messages of a link.
#include "devices/BleConnectMgr.h"

#include <algorithm>
#include <tuple>

#include "board_link/MessageProcessor.h"
#include "devices/BlePlatform.h"
#include "devices/DeviceText.h"
#include "devices/SpecialDiceMgr.h"
#include "engine/core/Clock.h"
#include "foundation/Localization.h"
#include "foundation/MainThreadQueueMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotMgr.h"
#include "led/engine/BoardButtonLedController.h"
#include "led/engine/LedBoardEffectAdapter.h"
#include "led/engine/LedMgr.h"
#include "led/engine/LedTransport.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {
namespace {

ZANTOR_CLASS(BleConnectMgr, "Mgr.BleConnectMgr");

using engine::Clock;

constexpr const char* BoardBluetoothNamePrefix = "dvzn-";
constexpr const char* AdditionalBoardBluetoothNamePrefix = "KOVR-L1";

// Seconds.
constexpr double ScanDelay = 3;
constexpr double SingleBoardConnectDelay = 2;
constexpr double ScanHelpDelay = 10;  // the launcher then helps ...
constexpr double ScanExitDelay = 60;  // ... and then offers the way out
constexpr double ConnectionCleanupTimeout = 5;

bool IsBoardName(const std::string& name) {
    return StartsWithAnyCase(name, BoardBluetoothNamePrefix) ||
           StartsWithAnyCase(name, AdditionalBoardBluetoothNamePrefix);
}

}  // namespace

bool BleConnectMgr::IsConnected() const {
    return _bleConnectionWrapper && _connectionState == BleConnectionState::Connected;
}

std::optional<std::string> BleConnectMgr::ConnectedBoardAddress() const {
    // The target address outlives the link, so it is given out only while the link stands.
    return IsConnected() ? std::optional(_targetDeviceAddress) : std::nullopt;
}

bool BleConnectMgr::CanScanDice() {
    engine::Ref<BleConnectMgr> manager;
    return TryGetExisting(manager) && manager->IsConnected();
}

std::string BleConnectMgr::ConnectionState() const {
    return std::string(engine::EnumName(_connectionState));
}

double BleConnectMgr::ScanElapsedSeconds() const {
    return HasScanStarted() ? Clock::RealTime() - _scanStartedAt : 0;
}

// Called from the plug-in's threads. The manager is looked up when the step runs, not when it is
// posted, so a step that outlives its manager is dropped.
void BleConnectMgr::Post(Step step) {
    MainThreadQueueMgr::Enqueue([step = std::move(step)] {
        engine::Ref<BleConnectMgr> manager;
        if (TryGetExisting(manager)) step(*manager);
    });
}

void BleConnectMgr::DispatchConnectionCallback(int session, Step step) {
    Post([session, step = std::move(step)](BleConnectMgr& manager) {
        // Compared on the main thread at the last moment. A step queued under session 4 is dropped
        // if a cleanup has made it 5 in the meantime, even though the event itself came earlier.
        if (manager._connectionSession == session) step(manager);
    });
}

void BleConnectMgr::InitConnectBle() {
    engine::LogInfo("InitConnectBle");
    ShutdownTransport();
    _initialConnectFailures = 0;
    _hasConnectedToTarget = _transportShutdown = _waitsForPermission = _adapterOff = false;
    _connectionState = BleConnectionState::Initializing;

    // Read after ShutdownTransport, which may raise it; a number taken earlier would make both
    // answers look stale.
    const int session = _connectionSession;
    try {
        BlePlatform::Initialize(
            [session] {
                DispatchConnectionCallback(session, [](auto& manager) { manager.OnInitializeSuccess(); });
            },
            [session](const std::string& error) {
                DispatchConnectionCallback(session,
                                           [error](auto& manager) { manager.OnInitializeError(error); });
            });
    } catch (const std::exception& error) {
        OnInitializeError(error.what());
    }
}

void BleConnectMgr::OnInitializeSuccess() {
    engine::LogInfo("蓝牙初始化成功");
    // Posted without a session: the adapter's state matters beyond a single link, and every new
    // connection raises the session.
    BlePlatform::SetAdapterStateChangeListener(
        [](int state) { Post([state](auto& manager) { manager.OnAdapterStateChanged(state); }); });

    if (!BlePlatform::ScanPermission()) {
        engine::LogWarning("蓝牙权限未授权");
        // Makes OnAppFocus start over once the permission has been granted in the phone's
        // settings.
        _waitsForPermission = true;
        UIPanelMgr::ShowErrorTips(Localization::GetText("BleConnectMgr.text01"), false, true);
    } else if (!BlePlatform::IsBluetoothEnabled()) {
        engine::LogWarning("蓝牙未开启");
        UIPanelMgr::ShowErrorTips(Localization::GetText("BleConnectMgr.text02"));
        BlePlatform::RequestEnableBluetooth();
        // Idle matters here: when the adapter then reports that it is on, only this state leads to
        // a new initialisation.
        _connectionState = BleConnectionState::Idle;
    } else {
        _reconnectAttempts = 0;
        StartScanRoutine(ScanDelay);
    }
}

void BleConnectMgr::OnInitializeError(const std::string& error) {
    engine::LogError("蓝牙初始化失败: {0}", Printable(error));
    // The player may still grant the permission in the phone's settings, or else needs a way out.
    _waitsForPermission = engine::BlePhone::Current() && !BlePlatform::ScanPermission();
    std::string tips = Localization::GetText("BleConnectMgr.text03", Printable(error));
    if (_waitsForPermission) tips += "\n" + Localization::GetText("BleConnectMgr.text01");
    UIPanelMgr::ShowErrorTips(tips, false, _waitsForPermission);
    _connectionState = BleConnectionState::Idle;
}

void BleConnectMgr::OnAdapterStateChanged(int state) {
    using enum BleConnectionState;
    engine::LogInfo("BLE适配器状态改变: {0}", state);
    if (state == BlePlatform::AdapterStateOff) {
        engine::LogWarning("蓝牙已关闭");
        // Switching off leaves _connectionState alone, because the branch for switching on chooses
        // by it: Idle initialises, Scanning scans anew, Reconnecting tries again with a fresh
        // count. Connecting and Connected start nothing there.
        _adapterOff = true;
        const std::string tips = Localization::GetText("BleConnectMgr.text08");
        if (_connectionState == Connecting || _connectionState == Connected ||
            _connectionState == Reconnecting)
            UIPanelMgr::ShowDisconnectBLE(tips);
        else
            UIPanelMgr::ShowErrorTips(tips);
    } else if (state == BlePlatform::AdapterStateOn) {
        _adapterOff = false;
        UIPanelMgr::ShowErrorTips("", true);
        if (_connectionState == Idle) {
            engine::LogInfo("蓝牙已开启，开始初始化");
            InitConnectBle();
        } else if (_connectionState == Scanning) {
            // The scan ended with the adapter, and says nothing of it.
            StartScanRoutine(ScanDelay);
        } else if (_connectionState == Reconnecting) {
            _reconnectAttempts = 0;
            TryReconnect();
        }
    }
}

// Nothing is kept for later: without a link the message is dropped and the result is false.
bool BleConnectMgr::SendMessageToBoard(const std::string& bytes) {
    return IsConnected() && _bleConnectionWrapper->queueRequestMessage(bytes);
}

void BleConnectMgr::Disconnect() {
    _hasConnectedToTarget = false;
    LedTransport::InvalidateButtonColors();
    StopAllRoutines();
    // Raises the session, so the old link's own report of its end is no longer heard and can't set
    // off a reconnection.
    CleanupConnection();
    _connectionState = BleConnectionState::Idle;
    engine::LogInfo("蓝牙连接已断开");
}

// --- Scanning

void BleConnectMgr::StartScanRoutine(double delay) {
    SpecialDiceMgr::SuspendScanForBoard();
    BlePlatform::StopScan();
    // The old routine must end before its handle is replaced, or two loops would watch the same
    // scan.
    _scanCoroutine.Stop();
    _scanCoroutine = StartRoutine(ScanWithDelay(delay));
}

engine::Routine BleConnectMgr::ScanWithDelay(double delay) {
    // The state is Scanning already during the wait, while -1 marks that no scan runs yet and
    // keeps the elapsed time at 0. The lists are emptied now, so nobody is offered boards from an
    // earlier scan.
    _connectionState = BleConnectionState::Scanning;
    _scanStartedAt = -1;
    UIPanelMgr::ShowErrorTips("", true);
    _discoveredDevices.clear();
    _discoveredBoardDevices.clear();
    OnBoardDevicesChanged.Tell();
    engine::LogInfo("[BLE][ScanWait] initialFailures={0}, delay={1:F0}s", _initialConnectFailures, delay);
    co_await engine::RealSeconds(delay);

    engine::LogInfo("开始扫描蓝牙设备");
    _scanStartedAt = Clock::RealTime();
    const bool accepted = BlePlatform::StartScan(
        [](const std::string& address, const std::optional<std::string>& name, int rssi) {
            if (address.empty()) return;
            // Results carry no session. OnDeviceDiscovered drops the late ones by the state
            // instead.
            Post([=](auto& manager) { manager.OnDeviceDiscovered(address, name, rssi); });
        },
        [](int code, const std::string& error) {
            Post([=](auto& manager) { manager.OnScanError(code, error); });
        });
    // A start that threw may have posted a scan error too; OnScanError then finds Idle and
    // returns.
    if (!accepted) {
        engine::LogError("启动扫描失败");
        _connectionState = BleConnectionState::Idle;
        OnBoardDevicesChanged.Tell();
        co_return;
    }

    double nextHealthLog = 5;
    bool helps = false, offersExit = false;
    // Asked again in each frame, because a lone board becomes due by time alone, without a new
    // result. A successful choice has already left Scanning.
    while (_connectionState == BleConnectionState::Scanning && !TryAutoConnectBoard()) {
        const double elapsed = ScanElapsedSeconds();
        if (elapsed >= nextHealthLog) {
            engine::LogInfo("[BLE][ScanHealth] elapsed={0:F0}s devices={1} boards={2} {3}", elapsed,
                            _discoveredDevices.size(), _discoveredBoardDevices.size(),
                            BlePlatform::GetScanDiagnostics());
            // The first line comes at about 5 s, the next ones about 10 s apart: 5, 15, 25.
            nextHealthLog = elapsed + 10;
        }
        // Listeners are told once per threshold, at 10 s and at 60 s. If one long frame jumps from
        // 9 s to 61 s, both flags rise together and they are told once.
        if ((elapsed >= ScanHelpDelay && !helps) || (elapsed >= ScanExitDelay && !offersExit)) {
            helps = elapsed >= ScanHelpDelay;
            offersExit = elapsed >= ScanExitDelay;
            OnBoardDevicesChanged.Tell();
        }
        co_await engine::NextFrame();
    }
}

void BleConnectMgr::OnDeviceDiscovered(const std::string& address,
                                       const std::optional<std::string>& advertisedName, int rssi) {
    if (_connectionState != BleConnectionState::Scanning) return;
    const std::string name = Trimmed(Printable(advertisedName.value_or("")));
    // The set is there for the log: a device that keeps advertising is written down only once per
    // scan.
    if (_discoveredDevices.insert(address).second)
        engine::LogInfo("扫描到设备: name={0}, address={1}, rssi={2}", advertisedName ? name : "Null",
                        Printable(address), rssi);
    if (!IsBoardName(name)) return;

    const auto known = _discoveredBoardDevices.find(address);
    if (known != _discoveredBoardDevices.end()) {
        const bool renamed = known->second.Name != name;
        // The signal strength is refreshed silently, for the next sorting. Listeners hear only of
        // a changed name, or each advertisement would make them redraw.
        known->second = {address, name, rssi};
        if (renamed) OnBoardDevicesChanged.Tell();
        return;
    }
    _discoveredBoardDevices[address] = {address, name, rssi};
    engine::LogInfo("发现棋盘设备: name={0}, address={1}, rssi={2}", name, Printable(address), rssi);
    // When the board is chosen at once, ConnectToDevice has already told the listeners.
    if (!TryAutoConnectBoard()) OnBoardDevicesChanged.Tell();
}

void BleConnectMgr::OnScanError(int code, const std::string& error) {
    if (_connectionState != BleConnectionState::Scanning) return;
    engine::LogError("扫描失败: code={0}, error={1}", code, Printable(error));
    BlePlatform::StopScan();
    // Also ends the loop in ScanWithDelay, which runs only while the state is Scanning.
    _connectionState = BleConnectionState::Idle;
    OnBoardDevicesChanged.Tell();
}

std::vector<BleConnectMgr::BoardBluetoothDevice> BleConnectMgr::GetDiscoveredBoardDevices() const {
    std::vector<BoardBluetoothDevice> boards;
    for (auto& [address, board] : _discoveredBoardDevices) boards.push_back(board);
    std::ranges::sort(boards, [](auto& a, auto& b) {
        // The strengths stand crosswise, so the strongest comes first: -50 before -70. Name and
        // address then break ties, which keeps the order the same from call to call.
        return std::tie(b.Rssi, a.Name, a.Address) < std::tie(a.Rssi, b.Name, b.Address);
    });
    return boards;
}

// A lone board waits a moment: a stronger one may still be heard.
bool BleConnectMgr::TryAutoConnectBoard() {
    if (_connectionState != BleConnectionState::Scanning || _discoveredBoardDevices.empty()) return false;
    // Two or more boards are not waited for: the strongest one known is taken at once.
    if (_discoveredBoardDevices.size() == 1 &&
        (!HasScanStarted() || ScanElapsedSeconds() < SingleBoardConnectDelay))
        return false;
    // A copy, since the list it comes from is gone at the end of this statement.
    const BoardBluetoothDevice board = GetDiscoveredBoardDevices().front();
    engine::LogInfo("[BLE] 自动选择棋盘: {0}, {1}, RSSI={2}", board.Name, Printable(board.Address),
                    board.Rssi);
    return SelectBoardDevice(board.Address);
}

bool BleConnectMgr::SelectBoardDevice(const std::string& address) {
    if (_connectionState != BleConnectionState::Scanning || !_discoveredBoardDevices.contains(address))
        return false;
    // The flag speaks of one address only and must not pass to another board.
    if (address != _targetDeviceAddress) _hasConnectedToTarget = false;
    _targetDeviceAddress = address;
    ConnectToDevice(_targetDeviceAddress);
    return true;
}

void BleConnectMgr::RestartScan() {
    // A new scan must not disturb a link that stands or is being made. While reconnecting it is
    // allowed, and takes the place of the attempts.
    if (_connectionState == BleConnectionState::Connecting ||
        _connectionState == BleConnectionState::Connected)
        return;
    _initialConnectFailures = 0;
    StartScanRoutine(ScanDelay);
}

void BleConnectMgr::ReplayBoardDevicesChanged() {
    _boardDevicesChangedReplayCoroutine.Stop();
    _boardDevicesChangedReplayCoroutine = StartRoutine(ReplayChanges());
}

engine::Routine BleConnectMgr::ReplayChanges() {
    // Told at once, in the next frame and 0.25 s later, so a listener that is ready slightly late
    // still hears it. Listeners must therefore bear repetition.
    OnBoardDevicesChanged.Tell();
    co_await engine::NextFrame();
    OnBoardDevicesChanged.Tell();
    co_await engine::Seconds(0.25);
    OnBoardDevicesChanged.Tell();
}

// --- Connecting

void BleConnectMgr::ConnectToDevice(const std::string& address) {
    if (_connectionState == BleConnectionState::Connecting ||
        _connectionState == BleConnectionState::Connected) {
        engine::LogInfo("正在连接或已连接，跳过重复连接请求");
        return;
    }
    CleanupConnection();
    _connectedAt = -1;
    // Read after CleanupConnection, which raises it. Everything the new link reports carries this
    // number.
    const int session = _connectionSession;
    _connectionState = BleConnectionState::Connecting;
    BlePlatform::StopScan();
    OnBoardDevicesChanged.Tell();
    StartRoutine(ConnectWhenClean(address, session));
}

// The address is taken by value, because the wait outlives the caller's reference.
engine::Routine BleConnectMgr::ConnectWhenClean(std::string address, int session) {
    const double latest = Clock::RealTime() + ConnectionCleanupTimeout;
    // The previous link to the same address may still be closing. After 5 s the connection is
    // tried regardless, so a cleanup that never ends can't block it.
    co_await engine::Until([address, latest] {
        return !BlePlatform::HasPendingConnectionCleanup(address) || Clock::RealTime() >= latest;
    });
    // During the wait the player may have disconnected or another connection may have begun; this
    // one then gives way without touching the state.
    if (session != _connectionSession || _connectionState != BleConnectionState::Connecting) co_return;

    _connectStartedAt = Clock::RealTime();
    engine::LogInfo("连接设备: {0} [utc={1:O}, t={2:F2}s, initialFailures={3}, reconnect={4}]",
                    Printable(address), Clock::UtcNow(), _connectStartedAt, _initialConnectFailures,
                    _hasConnectedToTarget);

    BleConnectionHandlers handlers;
    handlers.state = [session](const std::string& state) {
        DispatchConnectionCallback(session,
                                   [state](auto& manager) { manager.OnConnectionStateChanged(state); });
    };
    handlers.response = [session](const std::string& bytes) {
        // The time of arrival is taken on the plug-in's thread and compared on the main thread, so
        // the difference is how long the response waited in the queue, in milliseconds.
        DispatchConnectionCallback(session, [bytes, arrived = Clock::Ticks()](auto& manager) {
            manager._lastResponseDispatchMs =
                static_cast<double>(Clock::Ticks() - arrived) * 1000 / Clock::TicksPerSecond;
            manager.OnResponseReceived.Tell(bytes);
        });
    };
    handlers.notification = [session](const std::string& bytes) {
        DispatchConnectionCallback(session,
                                   [bytes](auto& manager) { manager.onNotificationReceived.Tell(bytes); });
    };
    // Only logged. The state of the link changes through the state handler alone.
    handlers.error = [session](const std::string& error) {
        DispatchConnectionCallback(session, [error](auto& manager) {
            engine::LogError("蓝牙连接错误: {0} [utc={1:O}, session={2}, paused={3}, focused={4}]",
                             Printable(error), Clock::UtcNow(), manager._connectionSession,
                             manager._applicationPaused, manager._applicationFocused);
        });
    };

    std::shared_ptr<IBleConnectionWrapper> connection;
    try {
        connection = BlePlatform::ConnectToBoard(address, std::move(handlers));
        if (!connection) engine::LogError("BLE connection wrapper is null.");
    } catch (const std::exception& error) {
        engine::LogWarning("[BLE][ConnectException] {0}", Printable(error.what()));
    }
    if (connection) {
        // Callbacks from the plug-in's threads wait for the main thread, where this runs, so they
        // find the wrapper already in place.
        _bleConnectionWrapper = std::move(connection);
        BlePlatform::StopScan();
    } else {
        // A refused start and an exception take the same path as a link that was lost.
        HandleDisconnected();
        OnBoardDevicesChanged.Tell();
    }
}

void BleConnectMgr::OnConnectionStateChanged(const std::string& state) {
    const double now = Clock::RealTime();
    engine::LogInfo("蓝牙连接状态改变: {0} [utc={1:O}, session={2}, t={3:F2}s]", Printable(state),
                    Clock::UtcNow(), _connectionSession, now);
    // DISCOVER_SERVICES means that the radio link stands, but the state stays Connecting until
    // CONNECTED comes. Other words are only logged.
    if (state == "DISCONNECTED")
        HandleDisconnected();
    else if (state == "CONNECTED")
        HandleConnected();
    else if (state == "CONNECTING")
        _connectionState = BleConnectionState::Connecting;
    else if (state == "DISCOVER_SERVICES")
        engine::LogInfo("[BLE][LinkEstablished] 开始发现服务，建链阶段耗时={0:F2}s", now - _connectStartedAt);
}

void BleConnectMgr::HandleConnected() {
    // A repeated report must not restore the lights a second time.
    if (_connectionState == BleConnectionState::Connected) return;
    LedTransport::InvalidateButtonColors();
    if (const auto& processor = MessageProcessor::Instance()) processor->OnBoardConnected();
    _initialConnectFailures = 0;
    _hasConnectedToTarget = true;
    // Set before the lights are restored, because SendMessageToBoard refuses everything until
    // then.
    _connectionState = BleConnectionState::Connected;
    _connectedAt = Clock::RealTime();
    engine::LogInfo("[BLE][Ready] utc={0:O}, session={1}, setupSec={2:F2}", Clock::UtcNow(),
                    _connectionSession, _connectedAt - _connectStartedAt);
    RecoverLink();
    OnBoardDevicesChanged.Tell();
    engine::LogInfo("蓝牙连接成功");
    RestoreBoardLights();

    // Posted as a later step, and the state is asked again there: if the link broke in between,
    // the notice about it must stay.
    DispatchConnectionCallback(_connectionSession, [](auto& manager) {
        if (manager._connectionState != BleConnectionState::Connected) return;
        UIPanelMgr::ShowDisconnectBLE("", true);
        UIPanelMgr::ShowErrorTips("", true);
    });
}

// A board that was away may have forgotten its lights. During a game they are made anew; what a show has
// drawn for itself is still known then, as everything is outside a game.
void BleConnectMgr::RestoreBoardLights() {
    engine::Ref<GameControlMgr> control;
    if (!GameControlMgr::TryGetExisting(control)) return;
    const bool isPlaying = control->MainProcedure() == GameMainProcedure::PlayGame;
    try {
        // Put out only during a game, where the steps below draw everything again. Outside one
        // nothing would bring these lights back, so what is known is just sent again.
        if (const auto& leds = LedMgr::Instance(); leds && isPlaying) leds->ExtinguishAllLights(true);
        LedTransport::SendAgain();
        LedBoardEffectAdapter::Instance().StartAgain();
        if (!isPlaying) return;
        BoardButtonLedController::WriteAgain();
        control->PlotMgr().RecoverPlotLed();
        const auto& players = control->PlayerMgr().PlayerDatas();
        LedSequenceRunner::RefreshAllWuGuiActors(players);
        LedSequenceRunner::RefreshAllChaFengActors(players);
        LedSequenceRunner::ShowAgain();
    } catch (const std::exception& error) {
        engine::LogWarning("恢复灯状态异常: {0}", error.what());
    }
}

// --- The app's life

// The session rises first: nothing of the old link may be heard while it is torn down.
void BleConnectMgr::CleanupConnection() {
    ++_connectionSession;
    // The member is empty before disconnect is called, so IsConnected is already false and a
    // nested cleanup finds nothing to do. The local pointer keeps the connection alive until the
    // end.
    auto connection = std::exchange(_bleConnectionWrapper, nullptr);
    if (!connection) return;
    try {
        connection->disconnect();
    } catch (const std::exception& error) {
        engine::LogError("清理连接资源时出错: {0}", Printable(error.what()));
    }
}

void BleConnectMgr::ShutdownTransport() {
    // Runs once until InitConnectBle lowers the flag again; a second call would change nothing,
    // not even the session.
    if (_transportShutdown) return;
    _transportShutdown = true;
    StopAllRoutines();
    _hasConnectedToTarget = false;
    _connectionState = BleConnectionState::Idle;
    CleanupConnection();
    // Caught, so that a scan that can't be stopped doesn't keep InitConnectBle from starting
    // afresh.
    try {
        BlePlatform::StopScan();
    } catch (const std::exception& error) {
        engine::LogWarning("[BLE][Shutdown] stop scan: {0}", Printable(error.what()));
    }
}

void BleConnectMgr::OnCreated() {
    MainThreadQueueMgr::Instance();  // the plug-in's threads post to it, and can't make it
}

// Ends the scan and a connection still waiting for its turn, but leaves an established link alone.
void BleConnectMgr::OnDisabled() {
    StopAllRoutines();
    BlePlatform::StopScan();
}

void BleConnectMgr::OnAppPause(bool paused) {
    // Kept only to be written beside connection errors.
    _applicationPaused = paused;
    engine::LogInfo("[BLE][Lifecycle] utc={0:O}, paused={1}, state={2}, session={3}", Clock::UtcNow(), paused,
                    _connectionState, _connectionSession);
}

void BleConnectMgr::OnAppFocus(bool focused) {
    _applicationFocused = focused;
    engine::LogInfo("[BLE][Lifecycle] utc={0:O}, focused={1}, state={2}, session={3}", Clock::UtcNow(),
                    focused, _connectionState, _connectionSession);
    // Coming back from the phone's settings brings the focus. InitConnectBle lowers the flag, so
    // this happens once per wait, and without the permission the player isn't asked again each
    // time.
    if (focused && _waitsForPermission && BlePlatform::ScanPermission()) InitConnectBle();
}

}  // namespace Zantor
