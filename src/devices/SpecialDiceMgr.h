// Two smart dice that talk to the app by themselves, in place of the board's.
//
// While the mode is on and the board is connected it looks for dice, takes the strongest for each free place,
// connects both and keeps them: a die that was ready once and is lost is connected again, one that never
// became ready gives its place back. Each die lights up until the player has confirmed the pair. From then on
// what they report goes to the message processor, as if the board had reported it.
//
// The static operations work without a manager, too: they answer false, 0 or nothing.
#pragma once
#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/OrderedMap.h"
#include "engine/scene/Component.h"
#include "engine/ui/Listeners.h"

namespace Zantor {

class IBleConnectionWrapper;
class SpecialDiceProtocolSession;
namespace Protocol {
class DiceStatus;
}

// A die as the selection shows it.
struct DiscoveredDice {
    std::string Address, Name, Message;
    int Rssi = 0;
    bool Selected = false, Connected = false, Connecting = false;
    bool LightPending = false, LightOn = false, Available = false;
};

struct DiceBattery {
    int index = 0;
    unsigned level = 0;  // percent
    bool operator==(const DiceBattery&) const = default;
};

class SpecialDiceMgr : public engine::Component {
public:
    static constexpr bool VerboseLogging = false;

    // The mode changed, or a chosen die became ready or was lost.
    inline static engine::Listeners<> StatusChanged;

    static bool IsEnabled();
    static void SetEnabled(bool enabled);
    static void ResetModeOnStartup();  // the mode is off after each start of the app
    static void EnsureStarted();
    static void SuspendScanForBoard();

    static int ReadyCount();
    static bool IsReady();           // both are
    static bool IsMotionPrepared();  // and their throws count
    static bool IsBusy();            // one is being connected
    static bool CanScan();

    // The selection: both dice light up; after Continue they go dark, and then the pair is confirmed.
    static std::vector<DiscoveredDice> GetDiscoveredDice();
    static void BeginSelection();
    static void EndSelection();
    static bool CanContinueSelection();
    static bool ContinueSelection();
    static bool IsSelectionConfirmed();

    // For the game. An index is 0 or 1; anything else is answered with false or nothing.
    static void PrepareBindingMotion();
    static void ResetMotion();  // of the dice alone
    static void ResetGameInput();
    // Asks a die for a result that seems lost; the answer comes as a report.
    static bool TryRecoverResult(int index, unsigned rollId);
    static std::optional<unsigned> TryGetBattery(int index);
    static std::optional<DiceBattery> TryGetLowBattery();  // the first that needs charging
    static std::string GetDiceLabel(int index);
    static std::string ConnectionStatus();
    static void DumpDiceDiagnostics(const std::string& incident);

    void OnCreated() override;
    void OnUpdate() override;
    void OnAppQuit() override;
    void OnDestroyed() override;

private:
    struct Slot {
        std::string Address;
        bool Selected = false;
        bool LightPending = false, LightOn = false;
        double LightRetryAt = 0;
        std::shared_ptr<IBleConnectionWrapper> Connection;
        // Held over every call into it: it may make the manager drop it.
        std::shared_ptr<SpecialDiceProtocolSession> Session;
        int Version = 0;  // rises with every connect, disconnect and stop
        double Deadline = 0;
        std::optional<unsigned> Battery;
        int Attempts = 0;
        double ConnectStarted = 0, LastPacketAt = 0;
        std::string State = "IDLE";
        bool Reconnecting = false, WasReady = false;
        double ReconnectAt = 0;

        bool IsReady() const;
        bool HasPendingConnection() const { return Connection && !IsReady(); }
    };
    struct Candidate {
        std::string Address, Name;
        long long RssiTotal = 0;
        int Samples = 0;
        double LastSeen = 0;
        std::string Message;

        double Signal() const;
    };
    using SlotStep = std::function<void(SpecialDiceMgr&, Slot&)>;

    static bool IsDiceName(const std::string& name);

    void Log(const std::string& text, const Slot* slot = nullptr, bool warning = false) const;
    void LogWaitReason();
    int IndexOf(const Slot& slot) const { return static_cast<int>(&slot - _slots.data()); }
    // Addresses are the same in any case of letters.
    const Slot* SlotWith(const std::string& address) const;
    bool IsInUse(const std::string& address) const;  // a slot holds it and has a connection
    void SetMessage(const std::string& address, const std::string& message);
    bool HasPendingConnection() const;

    bool LookForDice(double now);
    void StartScan();
    void StopScan();
    void OnDiscovered(const std::string& address, const std::string& name, int rssi);
    void OnScanError(int scan, int code, const std::string& error);
    bool IsRejected(const std::string& address, double now) const;
    bool IsAvailable(const std::string& address) const;
    bool TryConnectStrongest(double now);
    void UpdateConfirmationLight(Slot& slot, double now);
    void OnLightDone(Slot& slot, bool on, bool success, const std::string& reason);

    void Connect(Slot& slot);
    static void Post(int index, int version, int generation, SlotStep step);
    void OnConnectionState(Slot& slot, const std::string& state);
    void StartSession(Slot& slot);
    void OnPacket(Slot& slot, const std::string& bytes, bool isResponse);
    void OnReady(Slot& slot);
    void OnReport(Slot& slot, const Protocol::DiceStatus& report);
    void DisconnectSlot(Slot& slot, const std::string& reason);
    void LogDisconnect(const Slot& slot, const std::string& reason, double delay) const;
    static void DisposeOf(const std::shared_ptr<IBleConnectionWrapper>& connection);
    void ResetSessions();
    void StopConnections();

    static inline SpecialDiceMgr* _instance = nullptr;

    std::array<Slot, 2> _slots;
    engine::OrderedMap<std::string, Candidate> _candidates;  // by the address in small letters
    engine::OrderedMap<std::string, double> _rejectedUntil;  // likewise
    int _generation = -1;                                    // of the platform, as last seen
    int _scanVersion = 0;                                    // rises with every start and stop of a scan
    bool _scanActive = false, _quitting = false;
    double _scanUntil = 0, _retryScanAt = 0, _scanStarted = 0;
    int _scanAdvertisements = 0, _scanDiceAdvertisements = 0;
    std::optional<std::string> _waitReason;  // as last logged; none at the start
    bool _selectionActive = false, _continueRequested = false;
    double _selectAfter = -1;  // when the strongest may be chosen; -1 before the first is heard
};

}  // namespace Zantor
