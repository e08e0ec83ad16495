// Everything that lies on the table: the board, four pieces, two dice, the cards and the charger, and what
// people do with them. Their hands are the verbs below; what the devices notice of it goes out as the
// messages that real ones send. Nobody here knows what a game is.
//
// Plain logic without threads. Time is the schedule's.
#pragma once
#include <array>
#include <optional>
#include <string>

#include "simulator/Board.h"
#include "simulator/Schedule.h"
#include "simulator/SmartDie.h"

namespace simulator {

constexpr int PieceCount = 4;  // frog, duck, octopus, rabbit
constexpr int DieCount = 2;
constexpr std::uint32_t DieHardwareIds[DieCount] = {21, 34};  // a piece's is its index

// Away is off the board: the box for pieces, the tray for dice.
enum class Place { Away, Hand, Square, Charger };

struct Device {
    enum Kind { Piece, Die } kind;
    int index;
    bool operator==(const Device&) const = default;
};

// What a window draws, copied at one moment.
struct TableView {
    struct Thing {
        Place place = Place::Away;
        int battery = 80;  // percent; 255 says nothing
    };
    struct PieceView : Thing {
        int square = -1;
    };
    struct DieView : Thing {
        int face = 1;  // 1 to 6
        bool rolling = false;
        Rgb light;
    };

    LampColors lamps{};
    std::array<PieceView, PieceCount> pieces;
    std::array<DieView, DieCount> dice;
    Zantor::Protocol::ChargerStatus::State charger = Zantor::Protocol::ChargerStatus::NONE;
    int buttonsHeld = 0;                         // bits 0 to 2
    bool connected = false, restarting = false;  // the board

    // The colour as an eye sees it: the lamps of the properties are far stronger than the squares', so the
    // app sends them darker.
    Rgb Seen(int address) const;
};

class Table {
public:
    explicit Table(Schedule& schedule);

    // Pieces. A put-down that follows its lift too fast is told a moment later.
    void Lift(int piece);
    void PutDown(int piece, int square);
    void PutAway(int piece);
    void Move(int piece, int square);   // lifts it and puts it down
    void Stand(int piece, int square);  // as if it had stood there before anybody looked

    // Dice. One in the hand is shaken until it is thrown. Faces are 1 to 6, 0 is chance.
    void PickUp(int die);
    void Drop(int die, int face = 0);
    void Throw(int face1 = 0, int face2 = 0);  // both, from the tray to their rest
    void ThrowOne(int die, int face = 0);

    // Buttons, as bits 0 to 2. Those pressed within a moment are told together.
    void HoldButtons(int mask);
    void Press(int mask);  // and lets go

    void Swipe(int card);

    // The charger holds one thing; what lay there goes away.
    void Charge(Device device, std::optional<int> battery = {});
    void TakeOffCharger();

    // What goes wrong.
    void BreakCharger(Zantor::Protocol::ChargerStatus::State state);  // CONNECTED mends it
    void SetBattery(Device device, int percent);
    void Silence(int die, bool silent) { dice_[Index(die, DieCount)].silent = silent; }
    void JoltWithNextLift(int piece) { jolted_ = piece; }
    void OverflowButtons() { buttonsOverflow_ = true; }

    TableView View() const;

    std::array<std::uint32_t, DieCount> dieHardwareIds = std::to_array(DieHardwareIds);
    Board board;
    std::array<SmartDie, DieCount> smartDice;

private:
    struct PieceState {
        Place place = Place::Away;
        int battery = 80, square = -1;
        double toldLiftAt = 0;
        int change = 0;  // raised with every change of place: what was planned before it is void
    };
    struct DieState {
        Place place = Place::Away;
        int battery = 80, face = 1;
        bool rolling = false, silent = false;
        std::uint32_t rollId = 0;
        double pickedUpAt = 0;
        int change = 0;
    };

    static std::size_t Index(int number, int count);
    void ReportPiece(int piece, bool lifted, int magnitude);
    void TellLetGo(int piece);
    void RepeatStanding(int piece);
    void ReportDie(int die, Zantor::Protocol::DiceStatus::State state);
    void KeepMoving(int die);
    void ReportCharger(Zantor::Protocol::ChargerStatus::State state);
    void KeepCharging();
    void ReportButtons();
    int& Battery(Device device);
    void SetPlace(Device device, Place place);

    Schedule& schedule_;
    std::array<PieceState, PieceCount> pieces_;
    std::array<DieState, DieCount> dice_;

    std::optional<Device> onCharger_;
    Zantor::Protocol::ChargerStatus::State charger_ = Zantor::Protocol::ChargerStatus::NONE;
    int chargerChange_ = 0;

    int buttonsHeld_ = 0, buttonsNoticed_ = 0, buttonsTold_ = 0;
    bool buttonsWaiting_ = false, buttonsOverflow_ = false;
    int jolted_ = -1;
};

}  // namespace simulator
