#include "simulator/Table.h"

#include <algorithm>
#include <cmath>

namespace simulator {
namespace {

using namespace Zantor::Protocol;
using SmartState = Dice::Protocol::DiceStatus;

constexpr double CarrySeconds = 0.6;         // a piece from square to square
constexpr double ShortestLiftSeconds = 0.2;  // between the two reports of one move
constexpr double StandingRepeatSeconds = 2;
constexpr int MoveMagnitude = 1200, JoltMagnitude = 200;

constexpr double ShakeSeconds = 0.9, ShortestRollSeconds = 1, SettleSeconds = 0.12;
constexpr double MotionRepeatSeconds = 0.3;
constexpr int SureOfFace = 900;

constexpr double ButtonTogetherSeconds = 0.06;
constexpr double ButtonPressSeconds = 0.15;

constexpr double ChargerConnectSeconds = 0.6;
constexpr double ChargerRepeatSeconds = 1;
constexpr int ChargedPerRepeat = 4;

// How much stronger the property lamps are than the squares'.
constexpr int OwnerStripStrength = 6, LevelLampStrength = 14;

}  // namespace

Rgb TableView::Seen(int address) const {
    Rgb color = lamps[static_cast<std::size_t>(address)];
    int offset = address - PropertyBegin;
    if (offset < 0 || offset >= SquareCount * PropertiesPerSquare) return color;
    // One factor for all channels: effects over whole properties are stronger on the level lamps, and would
    // change their hue.
    const int strength = offset % PropertiesPerSquare == OwnerStrip ? OwnerStripStrength : LevelLampStrength;
    const int strongest = std::max({color.r, color.g, color.b, std::uint8_t{1}});
    const double factor = std::min<double>(strength, 255.0 / strongest);
    auto channel = [&](int value) { return static_cast<std::uint8_t>(std::lround(value * factor)); };
    return {channel(color.r), channel(color.g), channel(color.b)};
}

Table::Table(Schedule& schedule)
    : board(schedule),
      smartDice{SmartDie(schedule, "dice-A17C", "E0:16:3D:72:A1:7C"),
                SmartDie(schedule, "dice-B25E", "E0:16:3D:72:B2:5E")},
      schedule_(schedule) {
    auto list = [](DeviceInfoResponse& info, DeviceType type, std::uint32_t id) {
        DeviceInfo& device = *info.add_devices();
        device.set_type(type);
        device.set_id(id);
        device.set_mac("D2:00:00:00:0" + std::to_string(type) + ":" + std::to_string(10 + id));
        device.mutable_firmware_version()->set_minor(9);
        device.mutable_firmware_version()->set_build(4);
    };
    board.listDice = [this, list](DeviceInfoResponse& info) {
        for (std::uint32_t id : dieHardwareIds) list(info, DICE, id);
    };
    board.listPieces = [list](DeviceInfoResponse& info) {
        for (std::uint32_t id = 0; id < PieceCount; ++id) list(info, PIECE, id);
    };
}

std::size_t Table::Index(int number, int count) {
    return static_cast<std::size_t>(std::clamp(number, 0, count - 1));
}

int& Table::Battery(Device device) {
    return device.kind == Device::Piece ? pieces_[Index(device.index, PieceCount)].battery
                                        : dice_[Index(device.index, DieCount)].battery;
}

void Table::SetPlace(Device device, Place place) {
    if (onCharger_ == device && place != Place::Charger) {
        onCharger_.reset();
        ++chargerChange_;
        ReportCharger(ChargerStatus::NONE);
        if (device.kind == Device::Die)
            smartDice[Index(device.index, DieCount)].ReportBattery(Battery(device), false);
    }
    auto set = [&](auto& thing) {
        thing.place = place;
        ++thing.change;
    };
    if (device.kind == Device::Piece)
        set(pieces_[Index(device.index, PieceCount)]);
    else
        set(dice_[Index(device.index, DieCount)]);
}

// Pieces

void Table::ReportPiece(int piece, bool lifted, int magnitude) {
    if (!board.IsRadioUp()) return;
    Notification notification;
    notification.set_cmd(Notification::PIECE_REPORT);
    PieceStatus& status = *notification.mutable_piece_report();
    status.set_id(static_cast<std::uint32_t>(piece));
    status.set_battery_level(static_cast<std::uint32_t>(pieces_[Index(piece, PieceCount)].battery));
    status.set_status(lifted);
    status.set_max_magnitude(magnitude);
    board.Notify(notification);
}

void Table::Lift(int piece) {
    PieceState& state = pieces_[Index(piece, PieceCount)];
    if (state.place == Place::Hand) return;
    SetPlace({Device::Piece, piece}, Place::Hand);
    state.square = -1;
    state.toldLiftAt = schedule_.Now();
    ReportPiece(piece, true, MoveMagnitude / 2);

    int neighbour = std::exchange(jolted_, -1);
    if (neighbour < 0 || neighbour == piece || pieces_[Index(neighbour, PieceCount)].place != Place::Square)
        return;
    schedule_.After(0.05, [=, this] { ReportPiece(neighbour, true, JoltMagnitude / 2); });
    schedule_.After(0.35, [=, this] { ReportPiece(neighbour, false, JoltMagnitude); });
}

void Table::PutDown(int piece, int square) {
    PieceState& state = pieces_[Index(piece, PieceCount)];
    if (state.place != Place::Hand) Lift(piece);
    SetPlace({Device::Piece, piece}, Place::Square);
    state.square = (square % SquareCount + SquareCount) % SquareCount;
    TellLetGo(piece);
}

void Table::TellLetGo(int piece) {
    PieceState& state = pieces_[Index(piece, PieceCount)];
    double early = state.toldLiftAt + ShortestLiftSeconds - schedule_.Now();
    schedule_.After(std::max(0.0, early), [this, piece, &state, change = state.change] {
        if (state.change != change) return;
        ReportPiece(piece, false, MoveMagnitude);
        RepeatStanding(piece);
    });
}

void Table::RepeatStanding(int piece) {
    PieceState& state = pieces_[Index(piece, PieceCount)];
    schedule_.After(StandingRepeatSeconds, [this, piece, &state, change = state.change] {
        if (state.change != change) return;
        ReportPiece(piece, false, 0);
        RepeatStanding(piece);
    });
}

void Table::PutAway(int piece) {
    PieceState& state = pieces_[Index(piece, PieceCount)];
    const bool wasHeld = state.place == Place::Hand;
    SetPlace({Device::Piece, piece}, Place::Away);
    state.square = -1;
    if (wasHeld) TellLetGo(piece);  // beside the board it feels the same
}

void Table::Move(int piece, int square) {
    Lift(piece);
    PieceState& state = pieces_[Index(piece, PieceCount)];
    schedule_.After(CarrySeconds, [this, piece, square, &state, change = state.change] {
        if (state.change == change) PutDown(piece, square);
    });
}

void Table::Stand(int piece, int square) {
    SetPlace({Device::Piece, piece}, Place::Square);
    pieces_[Index(piece, PieceCount)].square = square;
    RepeatStanding(piece);
}

// Dice

void Table::ReportDie(int die, DiceStatus::State boardState) {
    DieState& state = dice_[Index(die, DieCount)];
    if (state.silent) return;
    bool atRest = boardState == DiceStatus::RESOLVED;
    auto face = static_cast<std::uint32_t>(atRest ? state.face - 1 : schedule_.Random(6));
    int confidence = atRest ? SureOfFace : schedule_.Random(300);
    auto duration = static_cast<std::uint32_t>((schedule_.Now() - state.pickedUpAt) * 1000);

    if (board.IsRadioUp()) {
        Notification notification;
        notification.set_cmd(Notification::DICE_REPORT);
        DiceStatus& status = *notification.mutable_dice_report();
        status.set_id(dieHardwareIds[die]);
        status.set_battery_level(static_cast<std::uint32_t>(state.battery));
        status.set_status(boardState);
        status.set_face(face);
        status.set_face_confidence(confidence);
        status.set_duration(duration);
        status.set_rolled(atRest);
        status.set_face_change_count(duration / 150);
        status.set_roll_id(state.rollId);
        board.Notify(notification);
    }

    SmartState smart;
    smart.set_status(atRest ? SmartState::RESULT : state.rolling ? SmartState::ROLL : SmartState::HOLD);
    smart.set_face(face);
    smart.set_face_confidence(confidence);
    smart.set_rolled(atRest);
    smart.set_duration(duration);
    smart.set_face_change_count(duration / 150);
    smartDice[Index(die, DieCount)].ReportMotion(smart);
}

void Table::PickUp(int die) {
    DieState& state = dice_[Index(die, DieCount)];
    if (state.place == Place::Hand) return;
    SetPlace({Device::Die, die}, Place::Hand);
    state.rolling = false;
    state.pickedUpAt = schedule_.Now();
    if (++state.rollId == 0) state.rollId = 1;
    ReportDie(die, DiceStatus::PRE_CAST);
    KeepMoving(die);
}

void Table::KeepMoving(int die) {
    DieState& state = dice_[Index(die, DieCount)];
    schedule_.After(MotionRepeatSeconds, [this, die, &state, change = state.change] {
        if (state.change != change) return;
        ReportDie(die, DiceStatus::KINETIC);
        KeepMoving(die);
    });
}

void Table::Drop(int die, int face) {
    PickUp(die);
    DieState& state = dice_[Index(die, DieCount)];
    SetPlace({Device::Die, die}, Place::Away);
    state.rolling = true;
    state.face = face >= 1 && face <= 6 ? face : 1 + schedule_.Random(6);
    ReportDie(die, DiceStatus::RELEASE_CONFIRMED);
    KeepMoving(die);

    schedule_.After(ShortestRollSeconds + schedule_.Random(500) / 1000.0,
                    [this, die, &state, change = state.change] {
                        if (state.change != change) return;
                        ReportDie(die, DiceStatus::STABILIZED);
                        schedule_.After(SettleSeconds, [this, die, &state, change = ++state.change] {
                            if (state.change != change) return;
                            state.rolling = false;
                            ReportDie(die, DiceStatus::RESOLVED);
                        });
                    });
}

void Table::Throw(int face1, int face2) {
    ThrowOne(0, face1);
    ThrowOne(1, face2);
}

void Table::ThrowOne(int die, int face) {
    PickUp(die);
    schedule_.After(ShakeSeconds, [this, die, face, change = dice_[Index(die, DieCount)].change] {
        if (dice_[Index(die, DieCount)].change == change) Drop(die, face);
    });
}

// Buttons and cards

void Table::HoldButtons(int mask) {
    buttonsHeld_ = mask & 7;
    buttonsNoticed_ |= buttonsHeld_;
    if (buttonsWaiting_) return;
    buttonsWaiting_ = true;
    schedule_.After(ButtonTogetherSeconds, [this] { ReportButtons(); });
}

void Table::ReportButtons() {
    buttonsWaiting_ = false;
    int state = std::exchange(buttonsNoticed_, 0);
    if (state != buttonsTold_) {
        ButtonEvent event;
        event.set_time(static_cast<std::uint32_t>(schedule_.Now() * 1000));
        event.set_state(static_cast<ButtonMask>(state));
        Notification notification;
        notification.set_cmd(Notification::BUTTON_EVENT);
        if (std::exchange(buttonsOverflow_, false)) {
            notification.mutable_button_events()->set_overflow(true);
            *notification.mutable_button_events()->add_events() = event;
        } else {
            *notification.mutable_button_event() = event;
        }
        board.Notify(notification);
        buttonsTold_ = state;
    }
    if (buttonsHeld_ != buttonsTold_) HoldButtons(buttonsHeld_);
}

void Table::Press(int mask) {
    HoldButtons(buttonsHeld_ | mask);
    schedule_.After(ButtonPressSeconds, [this, mask] { HoldButtons(buttonsHeld_ & ~mask); });
}

void Table::Swipe(int card) {
    Notification notification;
    notification.set_cmd(Notification::CARD_EVENT);
    notification.mutable_card_event()->set_cardid(static_cast<std::uint32_t>(card));
    board.Notify(notification);
}

// Charger

void Table::ReportCharger(ChargerStatus::State state) {
    charger_ = state;
    Notification notification;
    notification.set_cmd(Notification::CHARGER_EVENT);
    ChargerStatus& status = *notification.mutable_charger_status();
    status.set_state(state);
    if (state == ChargerStatus::CONNECTED && onCharger_) {
        bool isPiece = onCharger_->kind == Device::Piece;
        status.set_dev_type(isPiece ? PIECE : DICE);
        status.set_dev_id(isPiece ? static_cast<std::uint32_t>(onCharger_->index)
                                  : dieHardwareIds[onCharger_->index]);
        status.set_battery_level(static_cast<std::uint32_t>(Battery(*onCharger_)));
    }
    board.Notify(notification);
}

void Table::Charge(Device device, std::optional<int> battery) {
    if (battery) Battery(device) = *battery;
    if (onCharger_ == device) return;
    TakeOffCharger();
    SetPlace(device, Place::Charger);
    if (device.kind == Device::Piece)
        pieces_[Index(device.index, PieceCount)].square = -1;
    else
        dice_[Index(device.index, DieCount)].rolling = false;
    onCharger_ = device;
    ++chargerChange_;
    ReportCharger(ChargerStatus::DETECTED);
    KeepCharging();
}

void Table::KeepCharging() {
    bool first = charger_ == ChargerStatus::DETECTED;
    schedule_.After(first ? ChargerConnectSeconds : ChargerRepeatSeconds,
                    [this, first, change = chargerChange_] {
                        if (chargerChange_ != change || !onCharger_) return;
                        int& battery = Battery(*onCharger_);
                        if (!first && battery < 100) battery = std::min(100, battery + ChargedPerRepeat);
                        ReportCharger(ChargerStatus::CONNECTED);
                        if (onCharger_->kind == Device::Die)
                            smartDice[Index(onCharger_->index, DieCount)].ReportBattery(battery, true);
                        KeepCharging();
                    });
}

void Table::TakeOffCharger() {
    if (onCharger_) SetPlace(Device(*onCharger_), Place::Away);
}

void Table::BreakCharger(ChargerStatus::State state) {
    ++chargerChange_;
    if (state != ChargerStatus::CONNECTED) return ReportCharger(state);
    ReportCharger(onCharger_ ? ChargerStatus::DETECTED : ChargerStatus::NONE);
    if (onCharger_) KeepCharging();
}

void Table::SetBattery(Device device, int percent) {
    Battery(device) = percent;
    if (device.kind == Device::Die)
        smartDice[Index(device.index, DieCount)].ReportBattery(percent, onCharger_ == device);
}

TableView Table::View() const {
    TableView view;
    view.lamps = board.Colors();
    for (std::size_t i = 0; i < pieces_.size(); ++i)
        view.pieces[i] = {{pieces_[i].place, pieces_[i].battery}, pieces_[i].square};
    for (std::size_t i = 0; i < dice_.size(); ++i)
        view.dice[i] = {
            {dice_[i].place, dice_[i].battery}, dice_[i].face, dice_[i].rolling, smartDice[i].Light()};
    view.charger = charger_;
    view.buttonsHeld = buttonsHeld_;
    view.connected = static_cast<bool>(board.sendNotification);
    view.restarting = board.IsRestarting();
    return view;
}

}  // namespace simulator
