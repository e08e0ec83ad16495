// Whole matches for two at the table, in which people and devices do what they shouldn't. None may get stuck,
// and every throw and every move counts once.
#include "board_link/TableTest.h"
#include "engine/core/EnumName.h"
#include "support/Rounds.h"

namespace Zantor {
namespace {

using engine::Random;

// Counts what reaches the game.
class CountingProcessor : public MessageProcessor {
public:
    // Grows through all the matches and is never emptied, so users compare its size with an
    // earlier one.
    std::vector<std::pair<int, int>> results;

protected:
    // Notes the result and then passes it on; without the call to the base class the match would
    // not go on.
    void OnDiceResult(int dice1, int dice2) override {
        results.emplace_back(dice1, dice2);
        MessageProcessor::OnDiceResult(dice1, dice2);
    }
};
ZANTOR_CLASS(CountingProcessor, "CountingProcessor");

// Plays by looking at the state of the game: Play sometimes plans a disturbance, then throws or
// moves as the state asks. Throw and Move wait for the effect and check that it came at most once,
// and exactly once when nothing has disturbed the table lately.
class LongTableMatch : public TableTest {
protected:
    static constexpr double Frame = 0.05;
    static constexpr const char* Menu = "UIMenu";

    LongTableMatch() {
        // Moves and knocks are counted from the log, by the start of a line and by a part of it.
        // Whoever changes the wording of those lines has to change it here too, or moves will seem
        // to be lost.
        listener_ = engine::Log::AddListener([this](const engine::LogLine& line) {
            arrivals_ += line.text.starts_with("[PieceMove] ");
            knocks_ += line.text.find("event=reject_sync") != std::string::npos;
        });
        AllowLog("本次投骰数据无效");  // one die was thrown alone
        AllowLog("本轮投骰结果无效");  // one fell silent
        ExpectLog("[Dice][Diagnostics]");
    }
    // The listener holds this fixture's address, so it must go before the counters do.
    ~LongTableMatch() override { engine::Log::RemoveListener(listener_); }

    bool HasEnded() const { return control.MainProcedure() != GameMainProcedure::PlayGame; }
    // The cast holds only after Connect<CountingProcessor>() has made the board of this type.
    CountingProcessor& Counting() const { return static_cast<CountingProcessor&>(Board()); }
    bool WantsDice() const {
        return MessageProcessor::IsDiceInputAllowed(control.MainProcedure(), control.BindDiceProcedure(),
                                                    Now());
    }

    void Play() {
        // Range leaves out its upper end, so this happens one time in eight.
        if (Random::Range(0, 8) == 0) Disturb();
        if (WantsDice())
            Throw();
        else if (Now() == State::WaitMovePiece || Now() == State::PickUpPiece)
            Move();
        // Lets a silenced die be heard again, so that one disturbance doesn't spoil all the throws
        // that follow.
        Do("silence none");
    }

    // Strict checks need both: enough actions and enough time. Throw and Move add to quiet_ before
    // they ask, so after a disturbance the fourth action is the first that can be quiet.
    bool IsQuiet() const { return quiet_ > 3 && engine::Clock::RealTime() > disturbedUntil_; }

    // Somewhere in what the player does next.
    void Disturb() {
        static const std::vector<std::string> disturbances = {
            "cut link",  "board off",      "silence die1",   "silence die2",   "throw die1", "jolt frog",
            "jolt duck", "battery die1 4", "battery frog 4", "battery duck 4", "overflow",   "button 1 3",
            "button 2",  "swipe 16",       "swipe 2",        "lift frog",      Menu};
        const auto& what = disturbances[static_cast<std::size_t>(Random::Range(0, int(disturbances.size())))];
        // Between 0 and 2.9 seconds from now, so it may strike before, during or after the next
        // action.
        const double after = Random::Range(0, 30) * 0.1;
        quiet_ = 0;
        // Four seconds cover the repairs below. With a delay of 1.5 the board goes off at 1.5 and
        // comes back at 5.5, which is just when the disturbance counts as over.
        disturbedUntil_ = engine::Clock::RealTime() + after + 4;
        // The menu belongs to the game and not to the table's script, so only its time is noted;
        // WaitFor opens it.
        if (what == Menu)
            menuAt_ = engine::Clock::RealTime() + after;
        else
            table.Play(engine::Format("{0} {1}", after, what));
        // What was switched off or lifted has to come back, or the match could not be played to
        // its end.
        if (what == "board off") table.Play(engine::Format("{0} board on", after + 4));
        if (what == "lift frog") table.Play(engine::Format("{0} put frog 0", after + 2));
    }

    void Throw() {
        ++quiet_;
        auto& results = Counting().results;
        const std::size_t before = results.size();
        const auto state = Now();
        // Asked before the throw. Afterwards the waiting itself could have carried the clock past
        // disturbedUntil_, and a disturbed throw would be judged as a quiet one.
        const bool isQuiet = IsQuiet();
        Do(engine::Format("throw {0} {1}", Random::Range(1, 7), Random::Range(1, 7)));
        // A throw may also end without a result, when the state changes to one that wants no dice.
        // In a disturbed throw running into the limit is no failure.
        WaitFor([&] { return results.size() > before || (Now() != state && !WantsDice()); }, 14);
        const auto lie = table.View().dice;
        // One more second gives a second count of the same throw the time to show itself.
        StepFor(1, Frame);
        ASSERT_LE(results.size(), before + 1) << "a throw counted twice";
        if (isQuiet) ASSERT_EQ(results.size(), before + 1) << "a throw was not seen";
        // The last result must be the faces that lay on the table, in the order of the dice.
        if (results.size() > before) ASSERT_EQ(results.back(), std::pair(lie[0].face, lie[1].face));
    }

    void Move() {
        ++quiet_;
        // Both counters run on through all matches, so only the difference to these values tells
        // of this move.
        const int before = arrivals_, knocksBefore = knocks_;
        const bool isQuiet = IsQuiet();
        MoveCurrentPiece();
        WaitFor([&] { return arrivals_ > before; }, 3);
        StepFor(1, Frame);
        ASSERT_LE(arrivals_, before + 1) << "a move counted twice";
        // Two pieces that rise together tell of a knock at the table; the player moves his once more.
        if (isQuiet && knocks_ == knocksBefore) ASSERT_EQ(arrivals_, before + 1) << "a move was not seen";
    }

    // Steps the game until the condition holds or the limit is over. The menu is opened from
    // inside the condition because that is looked at while the game steps. A menu that fell due
    // between two waits opens in the next one.
    void WaitFor(const std::function<bool()>& condition, double limit) {
        StepUntil(
            limit,
            [&] {
                if (engine::Clock::RealTime() >= menuAt_) {
                    // Cleared before the panel is shown, so one disturbance opens it once.
                    menuAt_ = 1e300;
                    GameUIMgr::Instance()->ShowPanel(Menu);
                }
                return condition();
            },
            Frame);
    }

    int arrivals_ = 0, knocks_ = 0, listener_ = 0;
    // So far off that no menu is due.
    double menuAt_ = 1e300;
    int quiet_ = 0;  // throws and moves since something went wrong
    double disturbedUntil_ = 0;
};

TEST_F(LongTableMatch, ComesToItsEnd) {
    Connect<CountingProcessor>();
    const int matches = Rounds(200);
    for (int seed = 0; seed < matches; ++seed) {
        // The match number seeds the draws and is named in the failure messages. The fixture's own
        // fields, such as quiet_ and menuAt_, carry over from the match before.
        Random::Seed(seed);
        Begin(2);
        int turn = -1, turns = 0, tries = 0;
        // A fatal failure inside Throw or Move only leaves that helper, so the loop has to look
        // for it.
        while (!HasEnded() && !HasFatalFailure()) {
            Play();
            Step(Frame);
            // Round and player in one number: round 3 and player 1 give 31. It stays unambiguous
            // as long as the player's index is below 10.
            const int now = Data().curRound * 10 + Data().curPlayerIndex;
            tries = now == turn ? tries + 1 : 0;
            turns += now != turn;
            turn = now;
            // Two ways of not ending: tries counts the passes within one turn and catches a game
            // that hangs, turns counts the changes of turn and catches one that goes on without a
            // winner.
            ASSERT_LT(tries, 600) << "seed " << seed << ": round " << Data().curRound << " hangs in "
                                  << engine::EnumName(Now());
            ASSERT_LT(turns, 5000) << "seed " << seed << " goes on for ever";
        }
        ASSERT_FALSE(HasFatalFailure()) << "seed " << seed;
        control.ReturnToGameSelection();
    }
}

}  // namespace
}  // namespace Zantor
