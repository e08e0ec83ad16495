// The Bluetooth side of the phone: who advertises, which links are up, what they carry and how they fail.
//
// Plain logic without threads. What the app is to hear is collected as callbacks, which are made without any
// lock.
#pragma once
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/platform/BlePlugin.h"
#include "simulator/Table.h"

namespace simulator {

class Phone {
public:
    Phone(Schedule& schedule, Table& table);

    std::deque<std::function<void()>> callbacks;      // from the plug-in's own thread
    std::deque<std::function<void()>> mainCallbacks;  // from the phone, on the main thread

    // The plug-in.
    void Join(std::shared_ptr<engine::BleAdapterCallback> callback) { adapter_ = std::move(callback); }
    void Leave(const std::shared_ptr<engine::BleAdapterCallback>& callback);
    void StartScan();
    void StopScan();
    std::string ScanDiagnostics() const;
    int Connect(const std::string& address,
                std::shared_ptr<engine::BleConnectionCallback> callback);  // 0: not started
    bool Send(int link, const std::string& bytes);
    bool SetPriority(int link, bool high);
    void Disconnect(int link);
    std::string State(int link) const;
    std::optional<std::string> Diagnostics(int link) const;
    void Dispose(int link);

    // What all links together carried to the devices, and the seconds between each request and its answer.
    struct Traffic {
        std::size_t bytes = 0;
        double answering = 0;
    };
    Traffic traffic;

    // The phone.
    enum class Permission { Granted, Asks, Denied, DeniedForGood };
    Permission permission = Permission::Granted;  // Asks: the player grants it when asked
    bool Enabled() const { return enabled_; }
    void SetEnabled(bool on);
    void AskToEnable();  // the player says yes
    void RequestPermissions(const std::vector<std::string>& permissions,
                            engine::BlePhone::PermissionCallbacks answers);

    // Whether the app may install packages. In the settings a person who is asked grants it.
    Permission installPermission = Permission::Asks;
    void OpenInstallSettings();

    // What goes wrong.
    void CutLinks(std::optional<int> die = {});  // to the board, or to one die
    void FailScan(int code, const std::string& message);

    // Another board lies on the table, with dice of its own.
    void ExchangeBoard();

private:
    struct Link {
        std::string address;
        std::shared_ptr<engine::BleConnectionCallback> callback;
        std::string state = "CONNECTING";
        bool open = false, high = false;
        int sent = 0, received = 0;
        double askedAt = 0;
    };

    void TellAdapter(std::function<void(engine::BleAdapterCallback&)> news);
    void Advertise(int scan);
    void Tell(int link, const std::string& state);
    void Open(int link);
    void Lose(int link);
    bool IsReachable(const std::string& address) const;
    SmartDie* DieAt(const std::string& address);
    Link* Find(int link);

    Schedule& schedule_;
    Table& table_;
    std::string boardAddress_ = "C4:7F:0E:51:A2:10";
    std::shared_ptr<engine::BleAdapterCallback> adapter_;
    bool enabled_ = true;
    int scan_ = -1, results_ = 0;  // the running scan's number, negative while none runs
    std::map<int, Link> links_;
    int lastLink_ = 0;
};

}  // namespace simulator
