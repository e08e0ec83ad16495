// The firmware of a die that talks to the app by itself. The same die also reports through the board's radio;
// the app listens to one of the two.
#pragma once
#include <functional>
#include <string>

#include "protocol/dice/dice.pb.h"
#include "simulator/Faults.h"
#include "simulator/Lamps.h"
#include "simulator/Schedule.h"

namespace simulator {

class SmartDie {
public:
    SmartDie(Schedule& schedule, std::string name, std::string address);

    std::function<void(std::string)> sendResponse, sendNotification;

    void Receive(const std::string& bytes);  // one request; damaged bytes are ignored

    // The die's own senses.
    void ReportMotion(const Dice::Protocol::DiceStatus& status);
    void ReportBattery(int percent, bool charging);
    void Forget();  // the link is gone: its light goes out

    const std::string& Name() const { return name_; }
    const std::string& Address() const { return address_; }
    Rgb Light() const;

    Faults faults;

private:
    void Answer(const Dice::Protocol::Request& request, Dice::Protocol::Response& response);
    void Notify(Dice::Protocol::Notification& notification);
    void FillDock(Dice::Protocol::DockState& state) const;

    Schedule& schedule_;
    std::string name_, address_;
    Dice::Protocol::DiceStatus status_;
    int battery_ = 80;
    bool charging_ = false, lightPower_ = false;
    Rgb light_;
    double indicatesUntil_ = 0;
    int nextNotification_ = 0;
};

}  // namespace simulator
