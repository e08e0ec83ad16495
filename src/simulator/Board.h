// The board's firmware: it parses the app's requests, answers them, plays the lights and takes new firmware.
//
// It knows only bytes and time. What people do on the table reaches it through Notify.
#pragma once
#include <functional>
#include <string>

#include "protocol/board/Zantor.pb.h"
#include "simulator/Faults.h"
#include "simulator/Lamps.h"
#include "simulator/Schedule.h"

namespace simulator {

// The new image of one of the board's controllers, as far as it has arrived. It outlives the link.
struct Transfer {
    std::uint32_t size = 0, crc = 0;
    std::string data;
};

struct Controller {
    Zantor::Protocol::DeviceType type;
    std::string mac;
    Zantor::Protocol::Version firmware;
    Transfer transfer;
    bool restarting = false;
    // What goes wrong with its next restart.
    bool keepsOldFirmware = false;  // the new image doesn't start, and the old one comes back
    bool confirmsLate = false;      // it is told as timed out, and happens all the same
};

class Board {
public:
    explicit Board(Schedule& schedule);

    // Where encoded messages go, while the app is connected.
    std::function<void(std::string)> sendResponse, sendNotification;
    std::function<void()> onRestart;  // the main controller restarts: the link is lost
    // Fills in the dice and pieces that the board knows.
    std::function<void(Zantor::Protocol::DeviceInfoResponse&)> listDice, listPieces;

    void SwitchOff() { lamps_.Reset(); }     // and on again; the link is the phone's
    void Receive(const std::string& bytes);  // one request; damaged bytes are ignored
    void Notify(Zantor::Protocol::Notification notification);

    void SetFirmware(Zantor::Protocol::DeviceType part, int major, int minor, int patch, int build);
    Controller& Part(Zantor::Protocol::DeviceType part) {
        return part == Zantor::Protocol::MAIN ? main_ : radio_;
    }
    void Forget(Zantor::Protocol::DeviceType part, std::size_t bytes);  // the last ones of its new image

    // From now on the firmware and what has arrived of a new one are kept in this file, as in a real board,
    // whatever becomes of the app. What stands there already is taken over.
    void KeepIn(const std::string& file);
    bool IsRestarting() const { return main_.restarting; }
    bool IsRadioUp() const { return !main_.restarting && !radio_.restarting; }  // it hears dice and pieces
    LampColors Colors() const { return lamps_.Colors(schedule_.Now()); }
    std::string DescribeLights() const { return lamps_.Describe(); }
    int RunningEffects() const { return static_cast<int>(lamps_.Running().size()); }

    Faults faults;

private:
    void Answer(const Zantor::Protocol::Request& request, Zantor::Protocol::Response& response);
    void AnswerDeviceInfo(Zantor::Protocol::DeviceType type, Zantor::Protocol::Response& response);
    void StartEffects(const Zantor::Protocol::EffectStartRequest& request,
                      Zantor::Protocol::Response& response);
    void AnswerEffectQuery(Zantor::Protocol::Response& response);
    void AnswerTransfer(const Zantor::Protocol::Request& request, Zantor::Protocol::Response& response);
    void RestartInto(Controller& part, const Zantor::Protocol::Version& version);
    Controller* PartOf(const Zantor::Protocol::Request& request);
    void Store() const;

    Schedule& schedule_;
    Lamps lamps_;
    Controller main_, radio_;
    int nextNotification_ = 0;
    std::string file_;  // none while it is empty
};

// The CRC-32 that goes on from an earlier one; 0 for no bytes.
std::uint32_t Crc32(std::string_view bytes, std::uint32_t crc = 0);

}  // namespace simulator
