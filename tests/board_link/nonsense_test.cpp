// A board that has gone mad says anything, in well-formed messages and in others. The game goes on.
#include "board_link/TableTest.h"
#include "support/Rounds.h"

namespace Zantor {
namespace {

using Protocol::Notification;

// Makes one message at a time: it draws a command, fills the part that belongs to it with a
// mixture of sensible and extreme values, and sometimes spoils a byte of the finished text. So
// both the parser and the code behind it get something to refuse.
class MadBoard {
public:
    // Has a generator of its own, so the same seed tells the same nonsense however many numbers
    // the game draws meanwhile.
    explicit MadBoard(int seed) : chance_(static_cast<std::uint64_t>(seed)) {}

    std::string Say() {
        Notification said;
        // The number is cast without asking whether the switch below knows it. The others go out
        // through default with nothing but their command.
        said.set_cmd(static_cast<Notification::Cmd>(Below(8)));
        switch (said.cmd()) {
            case Notification::DICE_REPORT: {
                auto& die = *said.mutable_dice_report();
                // Mostly the id of a real die, as reports of unknown dice alone might never reach
                // the rules of the game.
                die.set_id(Either(simulator::DieHardwareIds[Below(simulator::DieCount)]));
                die.set_battery_level(Odd());
                die.set_status(static_cast<Protocol::DiceStatus::State>(Below(9)));
                die.set_face(Odd());
                die.set_face_confidence(static_cast<int>(Odd()));
                die.set_roll_id(Odd());
                break;
            }
            case Notification::PIECE_REPORT: {
                auto& piece = *said.mutable_piece_report();
                piece.set_id(Either(Below(simulator::PieceCount)));
                piece.set_battery_level(Odd());
                piece.set_status(Either(Below(2)));
                piece.set_min_magnitude(static_cast<int>(Odd()));
                piece.set_max_magnitude(static_cast<int>(Odd()));
                break;
            }
            case Notification::CARD_EVENT:
                said.mutable_card_event()->set_cardid(Odd());
                break;
            case Notification::BUTTON_EVENT:
                // From none to three events in a message, so an empty list is tried as well.
                for (int i = Below(4); i > 0; --i)
                    said.mutable_button_events()->add_events()->set_state(
                        static_cast<Protocol::ButtonMask>(Either(Below(8))));
                break;
            case Notification::CHARGER_EVENT: {
                auto& charger = *said.mutable_charger_status();
                charger.set_state(static_cast<Protocol::ChargerStatus::State>(Below(6)));
                // Each of these fields is left out one time in four, so a charger also speaks with
                // parts missing.
                if (Below(4)) charger.set_dev_type(static_cast<Protocol::DeviceType>(Below(6)));
                if (Below(4)) charger.set_dev_id(Either(Below(simulator::PieceCount)));
                if (Below(4)) charger.set_battery_level(Odd());
                break;
            }
            default:
                break;
        }
        std::string bytes = said.SerializeAsString();
        // One message in ten has a single byte changed. The XOR with a number other than 0 makes
        // sure that the byte really differs: 0x08 becomes 0x5d. An empty text has no byte to
        // change and would leave Below nothing to draw from.
        if (!bytes.empty() && Below(10) == 0)
            bytes[static_cast<std::size_t>(Below(static_cast<int>(bytes.size())))] ^= 0x55;
        return bytes;
    }

private:
    // From 0 up to but not including count, which is why the results can serve as indices.
    int Below(int count) { return chance_.Range(0, count); }
    // Holds small numbers beside the ends of the integer range. Cast to int, 0x80000000 becomes
    // the smallest value and 0xffffffff becomes -1, so signed fields get negative numbers, too.
    std::uint32_t Odd() {
        static constexpr std::uint32_t odd[] = {0,   1,   5,    6,          15,         16,        36,
                                                100, 255, 1001, 0x7fffffff, 0x80000000, 0xffffffff};
        return odd[Below(std::size(odd))];
    }
    // Two times in three the sensible value, otherwise one from the table, which may happen to be
    // sensible as well.
    std::uint32_t Either(std::uint32_t sensible) { return Below(3) ? sensible : Odd(); }

    engine::RandomGenerator chance_;
};

TEST_F(TableTest, AMadBoardStopsNobody) {
    // These complaints may come but need not, since the draws decide which nonsense is told.
    for (const char* part :
         {"Error parsing notification", "本次投骰数据无效", "本轮投骰结果无效", "[Dice][Diagnostics]"})
        AllowLog(part);
    Connect();
    const int games = Rounds(100);
    for (int seed = 0; seed < games; ++seed) {
        // One board for each game, seeded with the game's number.
        MadBoard board(seed);
        Begin(2);
        for (int said = 0; said < 400; ++said) {
            // Goes straight to the parser, past the simulated table.
            Board().ParseNotificationMessage(board.Say());
            // 400 messages with 0.05 seconds after each make 20 seconds of play, so time-outs get
            // their chance between the messages.
            Step(0.05);
        }
        control.ReturnToGameSelection();
        StepFor(1);
    }
    // Played on the connection that has heard all the nonsense, so this fails if any of it left
    // the game unable to take an ordinary throw.
    Begin(2);
    Do("throw 3 4");
    EXPECT_TRUE(StepUntilState(State::WaitMovePiece)) << "it talks sense again";
}

}  // namespace
}  // namespace Zantor
