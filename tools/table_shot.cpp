// Draws the simulated table as a picture: a path lit for the frog, two owned streets, and a square that
// breathes. The lights are set as the app does it, by messages to the board.
//
//   table_shot PICTURE.png [--language EN] [--seconds 4] [COMMAND...]
//
// The commands are the table's own ("move duck 12", "throw 3 5") and are done at once.
#include <iostream>

#include "engine/core/Clock.h"
#include "engine/platform/BlePlugin.h"
#include "engine/scene/Frame.h"
#include "protocol/board/Zantor.pb.h"
#include "simulator/Simulator.h"
#include "simulator/window/TableWindow.h"

using namespace Zantor::Protocol;

namespace {

struct NoCallback : engine::BleAdapterCallback, engine::BleConnectionCallback {
    void onStateChanged(int) override {}
    void onScanResult(const std::string& found, const std::optional<std::string>& name, int) override {
        if (name && name->starts_with("dvzn-")) address = found;
    }
    void onScanError(int, const std::string&) override {}
    void onConnectionStateChanged(const std::string&) override {}
    void onResponseReceived(const std::string&) override {}
    void onNotificationReceived(const std::string&) override {}
    void onError(const std::string&) override {}
    std::string address;
};

constexpr unsigned White = 0xFFFFFF, Gold = 0xFFC835, Green = 0x3FD17F, Frog = 0x42D12C, Octopus = 0xFC75A6;

// Requests hold at most so many lamps; the last one makes the board show them.
constexpr int LampsInRequest = 20;

class Lights {
public:
    void Set(int address, unsigned color, unsigned divisor = 1) {
        const unsigned r = (color >> 16 & 255) / divisor, g = (color >> 8 & 255) / divisor,
                       b = (color & 255) / divisor;
        words_.push_back(static_cast<unsigned>(address) << 24 | r << 16 | g << 8 | b);
    }
    void Own(int square, unsigned color, int level) {
        const int first = simulator::PropertyBegin + square * simulator::PropertiesPerSquare;
        Set(first + simulator::OwnerStrip, color, 6);
        constexpr int levels[] = {0, 1, 3, 4};
        for (int i = 0; i < level; ++i) Set(first + levels[i], color, 14);
    }
    void Send(engine::BleConnection& board) const {
        for (std::size_t i = 0; i < words_.size(); i += LampsInRequest) {
            Request request;
            request.set_cmd(LED_CTRL);
            for (std::size_t k = i; k < std::min(words_.size(), i + LampsInRequest); ++k)
                request.mutable_led_ctrl()->add_leds(words_[k]);
            request.mutable_led_ctrl()->set_refresh(i + LampsInRequest >= words_.size());
            board.queueRequestMessage(request.SerializeAsString());
        }
    }

private:
    std::vector<unsigned> words_;
};

void LightUp(engine::BleConnection& board) {
    Lights lights;
    lights.Set(24, Frog);
    for (int square = 25; square < 31; ++square) lights.Set(square, White);
    lights.Own(5, Frog, 2), lights.Own(6, Frog, 3), lights.Own(8, Frog, 0);
    lights.Own(10, Octopus, 4), lights.Own(11, Octopus, 1), lights.Own(12, Octopus, 2);
    lights.Set(simulator::ButtonBegin + 1, Green);
    lights.Set(simulator::CardReader, Green);
    lights.Send(board);

    Request breath;
    breath.set_cmd(EFFECT_START);
    EffectSpec& spec = *breath.mutable_effect_start()->add_effects();
    spec.set_type(EffectSpec::BREATH);
    spec.set_param1(1 << 6 | 31);
    spec.add_extra(Gold);
    spec.add_extra(1500);
    board.queueRequestMessage(breath.SerializeAsString());
}

}  // namespace

int main(int count, char** arguments) {
    std::string picture;
    std::vector<std::string> commands;
    bool english = false;
    double seconds = 4;
    for (int i = 1; i < count; ++i) {
        const std::string argument = arguments[i];
        if (argument == "--language" && i + 1 < count)
            english = std::string(arguments[++i]) == "EN";
        else if (argument == "--seconds" && i + 1 < count)
            seconds = std::atof(arguments[++i]);
        else if (picture.empty())
            picture = argument;
        else
            commands.push_back(argument);
    }
    if (picture.empty()) {
        std::cerr << "table_shot PICTURE.png [--language EN] [--seconds 4] [COMMAND...]\n";
        return 2;
    }

    auto time = std::make_shared<engine::SteppedTime>();
    engine::Clock::Use(time);
    simulator::Simulator simulator(time);
    simulator::TableWindow table(simulator, english, engine::Window::Kind::Offscreen);
    const auto step = [&](double length) {
        for (double passed = 0; passed < length; passed += 1.0 / 60) {
            time->Advance(1.0 / 60);
            engine::Frame::Run();
        }
    };

    auto callback = std::make_shared<NoCallback>();
    auto adapter = engine::BleAdapter::newInstance(callback);
    adapter->startScan();
    step(1);
    auto board = adapter->connect(callback->address, callback);
    step(2);
    LightUp(*board);

    if (commands.empty())
        commands = {"stand frog 24",    "stand duck 12",   "charge rabbit 60", "battery octopus 12",
                    "battery die1 100", "battery die2 50", "throw 5 2"};
    for (const std::string& command : commands)
        if (const std::string complaint = simulator.Do(command); !complaint.empty())
            std::cerr << command << ": " << complaint << '\n';
    step(seconds);
    table.GetWindow().Draw();
    return table.GetWindow().SavePng(picture) ? 0 : 1;
}
