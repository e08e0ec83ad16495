#include "simulator/SmartDie.h"

#include <cmath>

#include "engine/core/Log.h"

namespace simulator {
namespace {

using namespace Dice::Protocol;

constexpr double AnswerSeconds = 0.02;
constexpr double IndicateSeconds = 3;

}  // namespace

SmartDie::SmartDie(Schedule& schedule, std::string name, std::string address)
    : schedule_(schedule), name_(std::move(name)), address_(std::move(address)) {
    status_.set_face_confidence(900);
}

void SmartDie::Receive(const std::string& bytes) {
    Request request;
    if (!request.ParseFromString(bytes)) {
        engine::LogWarning("[Table] {0} ignores {1} damaged bytes", name_, bytes.size());
        return;
    }
    Response response;
    response.set_id(request.id());
    response.set_cmd(request.cmd());
    if (auto refused = faults.refused.find(request.cmd()); refused != faults.refused.end())
        response.set_status(static_cast<Status>(refused->second));
    else
        Answer(request, response);

    if (faults.lostAnswers > 0) {
        --faults.lostAnswers;
        return;
    }
    schedule_.After(AnswerSeconds + faults.delay, [this, answer = response.SerializeAsString()] {
        if (sendResponse) sendResponse(answer);
    });
}

void SmartDie::Answer(const Request& request, Response& response) {
    switch (request.cmd()) {
        case HELLO:
            response.mutable_hello()->set_protocol_major(1);
            response.mutable_hello()->set_role(request.hello().role());
            FillDock(*response.mutable_hello()->mutable_state());
            break;
        case DEVICE_INFO: {
            DeviceInfoResponse& info = *response.mutable_device_info();
            info.set_name(name_);
            info.set_model("D6");
            info.set_revision(2);
            info.set_mac(address_);
            info.set_led_count(24);
            info.mutable_firmware_version()->set_major(1);
            info.mutable_firmware_version()->set_minor(3);
            break;
        }
        case ACCEL_SLEEP:
            break;
        case DICE_STATUS:
            *response.mutable_dice_status() = status_;
            break;
        case READ_DOCK_STATE:
            FillDock(*response.mutable_read_dock_state());
            break;
        case LED_POWER_CTRL:
            lightPower_ = request.led_pwr_ctrl().power_on();
            break;
        case LED_CTRL:
            for (std::uint32_t word : request.led_ctrl().leds())
                light_ = {static_cast<std::uint8_t>(word >> 16), static_cast<std::uint8_t>(word >> 8),
                          static_cast<std::uint8_t>(word)};
            break;
        case LED_INDICATE:
            indicatesUntil_ = schedule_.Now() + IndicateSeconds;
            break;
        default:
            response.set_status(ERROR_UNSUPPORTED);
    }
}

void SmartDie::FillDock(DockState& state) const {
    state.set_presence(charging_ ? IN : OUT);
    state.mutable_charge()->set_phase(charging_ ? CHARGING : WAITING);
    state.mutable_battery()->set_percent(static_cast<std::uint32_t>(battery_));
}

void SmartDie::Notify(Notification& notification) {
    notification.set_id(nextNotification_++ & MAX);
    if (sendNotification) sendNotification(notification.SerializeAsString());
}

void SmartDie::ReportMotion(const DiceStatus& status) {
    status_ = status;
    Notification notification;
    notification.set_cmd(Notification::DICE_REPORT);
    *notification.mutable_dice_report() = status;
    Notify(notification);
}

void SmartDie::ReportBattery(int percent, bool charging) {
    bool dock = charging != charging_;
    battery_ = percent;
    charging_ = charging;
    Notification notification;
    if (dock) {
        notification.set_cmd(Notification::DOCK_STATE);
        FillDock(*notification.mutable_dock_state());
    } else {
        notification.set_cmd(Notification::POWER_STATUS);
        notification.mutable_power_status()->set_battery_level(static_cast<std::uint32_t>(percent));
        notification.mutable_power_status()->set_charging(charging);
    }
    Notify(notification);
}

void SmartDie::Forget() {
    lightPower_ = false;
    light_ = {};
}

Rgb SmartDie::Light() const {
    double left = indicatesUntil_ - schedule_.Now();
    if (left > 0) return std::fmod(left, 0.5) < 0.25 ? Rgb{255, 255, 255} : Rgb{};
    return lightPower_ ? light_ : Rgb{};
}

}  // namespace simulator
