// Speaks with one smart die over an open link: greets it, wakes its motion sensor, keeps the link alive, and
// turns what it reports into the board's form of report.
//
// One request is under way at a time. A session fails at most once and does nothing from then on; its owner
// then lets it go, often while a call into it is still running, so the owner holds it over every call.
// Reports count only while the motion sensor is known to be awake.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "devices/DiceDiagnosticHistory.h"
#include "devices/SpecialDiceInput.h"

namespace Zantor {

class SpecialDiceProtocolSession {
public:
    struct Callbacks {
        std::function<bool(const std::string& bytes)> send;  // whether the link took them
        std::function<void(const std::string& reason)> fail;
        std::function<void()> ready;
        std::function<void(const Protocol::DiceStatus& report)> report;
        std::function<void(unsigned percent)> battery;
        std::function<void(const std::string& text)> trace;  // may be missing
    };
    using Completion = std::function<void(bool success, const std::string& reason)>;

    explicit SpecialDiceProtocolSession(Callbacks callbacks) : _callbacks(std::move(callbacks)) {}

    // Times are seconds of real time.
    void Start(double now);
    void Tick(double now);  // every frame
    void ReceiveResponse(const std::string& bytes, double now);
    void ReceiveNotification(const std::string& bytes);

    // Wakes the motion sensor again: nothing counts until the die has answered.
    void PrepareMotion();
    void ResetInput();
    bool RequestResultRecovery(std::uint32_t rollId);

    // Each answers at most one request at a time, and only a ready die. The completion is not called when the
    // session fails first.
    bool SetConfirmationLight(bool on, Completion complete);
    bool Identify(Completion complete);

    void RecordGameplayDecision(const std::string& decision) { _diagnostics.Record("GAMEPLAY " + decision); }
    std::vector<std::string> BuildDiagnostics(const std::string& context) const;

    bool Ready() const { return _ready; }
    bool MotionPrepared() const { return _ready && !_motionWakeRequested && !_motionWakeInFlight; }
    const std::string& DeviceName() const { return _deviceName; }  // empty until the die has told it

private:
    using Request = Dice::Protocol::Request;
    using Response = Dice::Protocol::Response;
    using Notification = Dice::Protocol::Notification;
    using Command = Dice::Protocol::CmdID;

    void Send(Request request, double now);
    void Send(Command command, double now);
    void SendMotionWake(double now);
    void SendLight(double now);
    void SendNext(double now);

    void OnTimeout(double now);
    void OnAnswer(const Response& response, double now);
    void OnHello(const Response& response, double now);
    void OnDeviceInfo(const Response& response, double now);
    void OnMotionAwake(double now);
    void OnSnapshot(const Response& response, double now);
    void OnSnapshotUnsupported(double now);
    void FinishMotionPreparation(double now);
    void OnRecovery(const Response& response, double now);
    void OnDiceReport(const Notification& notification, const std::string& bytes);
    void TraceRejected(const Dice::Protocol::DiceStatus& status);

    static void Complete(Completion& completion, bool success, const std::string& reason);
    void ReportBattery(const Dice::Protocol::DockState& state);
    void ReportBattery(unsigned percent);
    void Trace(const std::string& text);
    void Fail(const std::string& reason);

    Callbacks _callbacks;
    SpecialDiceInput _input;
    DiceDiagnosticHistory _diagnostics;

    int _nextId = 0;                                     // the last one used, 1 to 127
    int _pendingId = 0;                                  // of the request under way; 0 without one
    Command _pendingCommand = Dice::Protocol::CmdID(0);  // kept for the log when it is over
    double _sentAt = 0, _deadline = 0, _nextHeartbeat = 0;

    bool _ready = false, _failed = false;
    bool _motionWakeRequested = false, _motionWakeInFlight = false;
    bool _snapshotSupported = true, _dockSupported = true;
    std::string _deviceName;

    Completion _lightComplete, _identifyComplete;
    bool _lightOn = false;  // what the light was asked to be
    bool _ledPowerReady = false;

    std::uint32_t _recoveryRollId = 0;  // wanted; 0 for none
    int _recoveryRequestId = 0;         // under way; 0 for none

    long long _txCount = 0, _responseCount = 0, _notificationCount = 0;
    std::string _lastMotionKey;
    std::int64_t _motionLoggedAt = 0;
    int _suppressedMotion = 0;
};

}  // namespace Zantor
