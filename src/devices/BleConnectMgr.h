// The one link to the board: it finds a board, connects, connects again after a loss, and hands whole
// messages to and fro on the main thread.
//
// ConnectionSession rises whenever a link is cleaned up, before anything else happens. Every step that a link
// posts carries the number it was made under and is dropped when it no longer holds, so nothing of a dead
// link is ever heard.
//
// While the firmware upgrade owns the link (it waits for the board to restart, or it transfers at high
// priority) a loss shows no popup, and there is no limit to the attempts.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/ui/Listeners.h"
#include "foundation/SingletonMono.h"

namespace Zantor {

class IBleConnectionWrapper;

class BleConnectMgr : public SingletonMono<BleConnectMgr> {
public:
    enum class BleConnectionState { Idle, Initializing, Scanning, Connecting, Connected, Reconnecting };
    struct BoardBluetoothDevice {
        std::string Address, Name;
        int Rssi = 0;
    };

    // Each is told whole encoded messages: a Protocol::Response, a Protocol::Notification.
    engine::Listeners<const std::string&> OnResponseReceived;
    engine::Listeners<const std::string&> onNotificationReceived;
    // The list of boards, or what the launcher may offer, may have changed.
    engine::Listeners<> OnBoardDevicesChanged;

    bool IsConnected() const;
    // None while no board is connected.
    std::optional<std::string> ConnectedBoardAddress() const;
    int ConnectionSession() const { return _connectionSession; }
    static bool CanScanDice();            // the board is connected
    std::string ConnectionState() const;  // the state's name
    double ScanElapsedSeconds() const;
    bool HasScanStarted() const { return _scanStartedAt >= 0; }
    // From the last response's arrival to its handling here.
    double LastResponseDispatchMs() const { return _lastResponseDispatchMs; }

    // Starts everything, or starts it again.
    void InitConnectBle();
    bool SendMessageToBoard(const std::string& bytes);
    void Disconnect();

    std::vector<BoardBluetoothDevice> GetDiscoveredBoardDevices() const;  // strongest first
    bool SelectBoardDevice(const std::string& address);
    void RestartScan();
    // Tells OnBoardDevicesChanged now and twice more, for a view that is still being built.
    void ReplayBoardDevicesChanged();

    // For the firmware upgrade.
    void BeginFirmwareRestartWait(float seconds);
    void EndFirmwareRestartWait() { _firmwareRestartDeadline = -1; }
    void SetFirmwareTransferPriority(bool high);
    std::string GetTransportDiagnostics();
    void LogLinkParams(const std::string& reason);

    void OnCreated() override;
    void OnDisabled() override;
    void OnDestroyed() override { ShutdownTransport(); }
    void OnAppQuit() override { ShutdownTransport(); }
    void OnAppPause(bool paused) override;
    void OnAppFocus(bool focused) override;

private:
    using Step = std::function<void(BleConnectMgr&)>;

    // From any thread. The second kind only runs while the session is still the same.
    static void Post(Step step);
    static void DispatchConnectionCallback(int session, Step step);

    void ShutdownTransport();
    void CleanupConnection();
    void OnInitializeSuccess();
    void OnInitializeError(const std::string& error);
    void OnAdapterStateChanged(int state);

    void StartScanRoutine(double delay);
    engine::Routine ScanWithDelay(double delay);
    void OnDeviceDiscovered(const std::string& address, const std::optional<std::string>& name, int rssi);
    void OnScanError(int code, const std::string& error);
    bool TryAutoConnectBoard();
    engine::Routine ReplayChanges();

    void ConnectToDevice(const std::string& address);
    engine::Routine ConnectWhenClean(std::string address, int session);
    void OnConnectionStateChanged(const std::string& state);
    void HandleConnected();
    void RestoreBoardLights();

    void HandleDisconnected();
    void HandleFirstConnectionFailed();
    void LogDisconnected(BleConnectionState previous);
    void TryReconnect();
    engine::Routine ReconnectWithDelay();
    void ShowReconnectFailed();
    void ShowReconnectAttempt();
    engine::Routine DisconnectPopupAfterGrace();
    void ShowReconnectPopup(bool hasGivenUp);
    void RecoverLink();
    engine::Routine LogLinkParamsPeriodically(int session);
    void ApplyFirmwareTransferPriority(bool high);
    bool IsWaitingForFirmwareRestart() const;
    bool IsFirmwareUpgradeOwningLink() const;
    std::string LinkContext() const;
    double ConnectedSeconds() const;

    std::shared_ptr<IBleConnectionWrapper> _bleConnectionWrapper;
    BleConnectionState _connectionState = BleConnectionState::Idle;
    std::string _targetDeviceAddress;  // kept across losses
    bool _hasConnectedToTarget = false;
    int _connectionSession = 0;
    int _initialConnectFailures = 0, _reconnectAttempts = 0, _linkLossCount = 0;
    bool _transportShutdown = false, _waitsForPermission = false, _adapterOff = false;
    bool _applicationPaused = false, _applicationFocused = true;

    std::set<std::string> _discoveredDevices;
    std::map<std::string, BoardBluetoothDevice> _discoveredBoardDevices;

    // Seconds of real time; -1 for none.
    double _scanStartedAt = -1, _connectStartedAt = -1, _connectedAt = -1;
    double _linkLostAt = -1, _lastLinkLostAt = -1, _firmwareRestartDeadline = -1;
    bool _firmwareTransferPriorityRequested = false;
    double _lastResponseDispatchMs = 0;

    engine::RoutineHandle _scanCoroutine;  // the scan, or the wait before the next attempt
    engine::RoutineHandle _boardDevicesChangedReplayCoroutine;
    engine::RoutineHandle _disconnectPopupCoroutine, _linkParamsCoroutine;
};

}  // namespace Zantor
