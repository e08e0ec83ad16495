// Finds the simulated board, asks for its parts, then prints whatever it tells.
//
//   talk_to_board                 reads the table's commands, one a line: button 1, throw 3 5, move frog 12,
//   talk_to_board "button 1"      does these, prints what comes within three seconds, and ends
//   talk_to_board --table         opens the table to be played with the mouse
#include <chrono>
#include <condition_variable>
#include <iostream>
#include <mutex>
#include <thread>

#include "engine/scene/Frame.h"
#include "HowToUse.h"
#include "protocol/Messages.h"
#include "simulator/Simulator.h"
#include "simulator/window/TableWindow.h"

using namespace Zantor::Protocol;

namespace {

class App : public engine::BleAdapterCallback, public engine::BleConnectionCallback {
public:
    void onStateChanged(int state) override { Print("Bluetooth", std::to_string(state)); }
    void onScanResult(const std::string& address, const std::optional<std::string>& name, int rssi) override {
        std::lock_guard lock(mutex_);
        if (!board_.empty() || !name || !name->starts_with("dvzn-")) return;
        std::cout << "found " << *name << " at " << address << ", " << rssi << " dBm\n";
        board_ = address;
        changed_.notify_all();
    }
    void onScanError(int code, const std::string& message) override {
        Print("scan error " + std::to_string(code), message);
    }

    void onConnectionStateChanged(const std::string& state) override {
        Print("link", state);
        std::lock_guard lock(mutex_);
        connected_ = state == "CONNECTED";
        changed_.notify_all();
    }
    void onResponseReceived(const std::string& bytes) override { PrintMessage<Response>("response", bytes); }
    void onNotificationReceived(const std::string& bytes) override {
        PrintMessage<Notification>("notification", bytes);
    }
    void onError(const std::string& error) override { Print("error", error); }

    std::string WaitForBoard() {
        std::unique_lock lock(mutex_);
        changed_.wait(lock, [&] { return !board_.empty(); });
        return board_;
    }
    void WaitForLink() {
        std::unique_lock lock(mutex_);
        changed_.wait(lock, [&] { return connected_; });
    }

private:
    void Print(const std::string& what, const std::string& text) {
        std::lock_guard lock(mutex_);
        std::cout << what << ' ' << text << std::endl;
    }
    template <class Message>
    void PrintMessage(const char* what, const std::string& bytes) {
        Message message;
        if (message.ParseFromString(bytes))
            Print(what, ValueName(message.cmd()) + ' ' + ToText(message));
        else
            Print(what, "damaged");
    }

    std::mutex mutex_;
    std::condition_variable changed_;
    std::string board_;
    bool connected_ = false;
};

}  // namespace

int main(int count, char** arguments) {
    const std::string_view first = count > 1 ? arguments[1] : "";
    const bool showsTable = count == 2 && first == "--table";
    if (first.starts_with("--") && !showsTable) return SayHowToUse();

    simulator::Simulator simulator;
    auto app = std::make_shared<App>();
    auto adapter = engine::BleAdapter::newInstance(app);
    adapter->startScan();
    std::string address = app->WaitForBoard();
    adapter->stopScan();
    auto board = adapter->connect(address, app);
    app->WaitForLink();

    int id = 0;
    for (DeviceType type : {RFHOST, MAIN, DICE, PIECE}) {
        Request request;
        request.set_id(++id);
        request.set_cmd(DEVICE_INFO);
        request.mutable_device_info()->set_type(type);
        board->queueRequestMessage(request.SerializeAsString());
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(200));

    auto command = [&](const std::string& line) {
        std::string complaint = simulator.Do(line);
        if (!complaint.empty()) std::cout << line << ": " << complaint << std::endl;
    };
    if (showsTable) {
        simulator::TableWindow table(simulator);
        while (!table.GetWindow().WantsToClose()) {
            engine::Frame::Run();
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        return 0;
    }
    for (int i = 1; i < count; ++i) command(arguments[i]);
    if (count > 1) std::this_thread::sleep_for(std::chrono::seconds(3));
    for (std::string line; count == 1 && std::getline(std::cin, line);) command(line);
}
