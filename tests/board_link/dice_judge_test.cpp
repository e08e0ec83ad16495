// The judge of the throws, with a game that only notes what it hears.
#include "board_link/DiceRollJudge.h"
#include "engine/core/Preferences.h"
#include "foundation/PrefsName.h"
#include "support/Harness.h"

namespace Zantor {
namespace {

using Report = Protocol::DiceStatus;
constexpr auto PRE_CAST = Report::PRE_CAST, KINETIC = Report::KINETIC, STABILIZED = Report::STABILIZED,
               RESOLVED = Report::RESOLVED, CANCELLED = Report::CANCELLED,
               RELEASE_CONFIRMED = Report::RELEASE_CONFIRMED;

// The fixture is the judge's Game itself. Tell hands a report to the judge, the judge calls back
// into the overrides, and each callback adds a word to heard, so a test can compare the words,
// their order and their number.
class DiceJudgeTest : public engine::EngineTest, protected DiceRollJudge::Game {
protected:
    using Words = std::vector<std::string>;

    // Both questions are answered with yes, so what a case hears depends on its reports and on the
    // judge's own state.
    bool IsValidDiceState() const override { return true; }
    bool CanShowRelease() const override { return true; }
    void OnAllDiceRolling() override { heard.push_back("rolling"); }
    void OnDiceReleased(const std::string& source) override { heard.push_back(source); }
    void OnDiceResult(int dice1, int dice2) override {
        heard.push_back(std::to_string(dice1) + "+" + std::to_string(dice2));
    }
    void OnThrowBegunAnew() override { heard.push_back("anew"); }
    // Keeps the reason up to its first space, as the rest is free text. A reason without a space
    // is kept whole, because substr accepts npos as a length.
    void OnOneDieThrown(const std::string& reason) override {
        heard.push_back(reason.substr(0, reason.find(' ')));
    }

    void Tell(int die, Report::State state, unsigned face = 0, int confidence = 0, unsigned rollId = 0) {
        Report report;
        report.set_status(state);
        report.set_face(face);
        report.set_face_confidence(confidence);
        report.set_roll_id(rollId);
        judge.UpdateDiceStatus(report, die);
    }
    // Reading empties the list, so the next expectation sees only what was heard since.
    Words Heard() { return std::exchange(heard, {}); }

    // Constructed before heard, so the judge may keep the reference it gets here but must not call
    // back from its constructor.
    DiceRollJudge judge{*this};
    Words heard;
};

// The defaults let a case name only what matters to it. Where no roll id is given, the reports
// carry 0.
struct Told {
    int die;
    Report::State state;
    unsigned face = 0;
    int confidence = 0;
    unsigned rollId = 0;
};

// Each case feeds its reports to one judge and compares all that was heard. A result may come once
// in a throw: in the first case die 1 tells face 2 with 900 after the result is out, and 1+6
// stands.
TEST_F(DiceJudgeTest, MakesOneResultOfAThrow) {
    struct Case {
        const char* name;
        bool exact;
        std::vector<Told> told;
        Words heard;
    };
    // Reports count faces from 0 and results from 1, so faces 0 and 5 are heard as 1+6.
    const Words both = {"rolling", "all-valid-results-fallback", "1+6"};
    // Without the exact check a confidence of 700 is enough and 699 is not, and even CANCELLED can
    // bring a face. With it, CANCELLED at 900 is passed over while RESOLVED counts at 100 and at
    // 0. Face 6 is out of range and leaves the die open for a later report. A release told before
    // both dice roll is kept back and heard right after "rolling". A report with roll id 0 is
    // accepted although the die rolls under 3, whereas 6 is ignored while 7 rolls.
    const std::vector<Case> cases = {
        {"both roll and stop",
         false,
         {{0, PRE_CAST}, {1, PRE_CAST}, {0, RESOLVED, 0, 700}, {1, RESOLVED, 5, 700}, {1, RESOLVED, 2, 900}},
         both},
        {"a result that came too weak first",
         false,
         {{0, KINETIC}, {1, KINETIC}, {0, RESOLVED, 3, 699}, {0, CANCELLED, 0, 700}, {1, RESOLVED, 5, 700}},
         both},
        {"no such face",
         false,
         {{0, PRE_CAST}, {1, PRE_CAST}, {0, RESOLVED, 6, 900}, {0, RESOLVED, 0, 900}, {1, RESOLVED, 5, 900}},
         both},
        {"a stopped die keeps its face when it tells nonsense",
         false,
         {{0, PRE_CAST},
          {1, PRE_CAST},
          {0, RESOLVED, 0, 900},
          {0, STABILIZED, 10, 900},
          {1, RESOLVED, 5, 900}},
         both},
        {"and takes a better one",
         false,
         {{0, PRE_CAST},
          {1, PRE_CAST},
          {0, RESOLVED, 3, 900},
          {0, STABILIZED, 0, 900},
          {1, RESOLVED, 5, 900}},
         both},
        {"released before both are known to roll",
         false,
         {{0, PRE_CAST}, {0, RELEASE_CONFIRMED}, {1, RELEASE_CONFIRMED}, {1, KINETIC}},
         {"rolling", "buffered-RELEASE_CONFIRMED"}},
        {"exact: only these states count",
         true,
         {{0, KINETIC},
          {1, PRE_CAST},
          {0, PRE_CAST},
          {0, CANCELLED, 3, 900},
          {0, RESOLVED, 0, 100},
          {1, RESOLVED, 5, 0}},
         both},
        {"reports of another throw are not heard",
         false,
         {{0, PRE_CAST, 0, 0, 7},
          {1, PRE_CAST, 0, 0, 3},
          {0, RESOLVED, 4, 900, 6},
          {0, RESOLVED, 0, 900, 7},
          {1, RESOLVED, 5, 900, 0}},
         both},
        {"thrown again while it rolls",
         false,
         {{0, PRE_CAST, 0, 0, 7},
          {1, PRE_CAST, 0, 0, 3},
          {0, PRE_CAST, 0, 0, 8},
          {1, PRE_CAST, 0, 0, 4},
          {0, RESOLVED, 0, 900, 8},
          {1, RESOLVED, 5, 900, 4}},
         {"rolling", "anew", "rolling", "all-valid-results-fallback", "1+6"}},
        {"thrown again after it stopped",
         false,
         {{0, PRE_CAST},
          {1, PRE_CAST},
          {0, RESOLVED, 4, 900},
          {0, PRE_CAST},
          {1, KINETIC},
          {0, RESOLVED, 0, 900},
          {1, RESOLVED, 5, 900}},
         {"rolling", "anew", "rolling", "all-valid-results-fallback", "1+6"}},
        {"no such die", false, {{2, PRE_CAST}, {-1, PRE_CAST}}, {}},
    };
    for (auto& c : cases) {
        // The preference outlives a case, so each one sets it, also when it wants false.
        engine::GamePreferences::SetBool(PrefsName::diceExactStateCheck, c.exact);
        // The judge is shared by all cases. Without these two calls the dice of the last case
        // would still be rolling or stopped, and the next PRE_CAST could be heard as "anew".
        judge.ForgetDice();
        judge.ResetDiceJudgeState();
        for (auto& told : c.told) Tell(told.die, told.state, told.face, told.confidence, told.rollId);
        EXPECT_EQ(Heard(), c.heard) << c.name;
    }
}

TEST_F(DiceJudgeTest, AsksForBothDice) {
    ExpectLog("本次投骰数据无效");
    Tell(0, PRE_CAST);
    // Die 1 never rolled, so a good face of die 0 ends the throw at once instead of waiting for a
    // partner.
    Tell(0, RESOLVED, 2, 800);
    EXPECT_EQ(Heard(), Words{"pair_not_rolling"});
    // No reset in between: the failed throw must have left the judge ready for a new one.
    for (int die : {0, 1}) Tell(die, PRE_CAST);
    for (int die : {0, 1}) Tell(die, RESOLVED, 2, 800);
    EXPECT_EQ(Heard(), (Words{"rolling", "all-valid-results-fallback", "3+3"})) << "the next throw counts";
}

TEST_F(DiceJudgeTest, HearsNothingMoreOfAThrowThatWasGivenUp) {
    // Both dice roll under number 5, which is the number that VoidRoll has to remember.
    for (int die : {0, 1}) Tell(die, PRE_CAST, 0, 0, 5);
    judge.VoidRoll();
    // Drops "rolling" and whatever giving up the throw has told, so that the next check covers the
    // late reports alone.
    Heard();
    for (int die : {0, 1}) Tell(die, KINETIC, 0, 0, 5);
    for (int die : {0, 1}) Tell(die, RESOLVED, 1, 900, 5);
    EXPECT_EQ(Heard(), Words());
    // A new number ends the silence, with no reset needed.
    for (int die : {0, 1}) Tell(die, PRE_CAST, 0, 0, 6);
    EXPECT_EQ(Heard(), Words{"rolling"});
}

// --- The watchdog. Seconds.

TEST(DiceWatchdog, GivesUpWhenNothingComesAnyMore) {
    struct Case {
        const char* name;
        std::function<void(DiceRollWatchdog&)> events;
        double lastHope;  // still none just before this time, and a reason at it
        std::string reason;
    };
    // Lets both dice report once a second from 101 on. The cases hold it by reference, so it has
    // to be declared before them.
    const auto report = [](DiceRollWatchdog& dog, double until) {
        for (double now = 101; now <= until; ++now)
            for (int die : {0, 1}) dog.Observe(die, now);
    };
    // The watch begins at 100. A die that tells nothing ends it after 3 seconds, at 103, but one
    // that is complete is excused. Dice that keep reporting have 30 seconds, until 130, or 8 from
    // the first release: 102 + 8 = 110, and the second release at 105 doesn't extend it. A pause
    // from 102 to 112 adds its ten seconds, 103 + 10 = 113; the repeated pause at 105 must not
    // restart it, or only seven would be added.
    const std::vector<Case> cases = {
        {"both silent", [](auto&) {}, 103, "骰子0无有效上报，等待=3.0秒"},
        {"the second silent", [](auto& dog) { dog.Complete(0); }, 103, "骰子1无有效上报，等待=3.0秒"},
        {"never released", [&](auto& dog) { report(dog, 140); }, 130,
         "持续上报但结果未到齐，本轮等待=30.0秒，脱手后等待=尚未脱手"},
        {"released", [&](auto& dog) { report(dog, 140), dog.Release(102), dog.Release(105); }, 110,
         "持续上报但结果未到齐，本轮等待=10.0秒，脱手后等待=8.0秒"},
        {"both stopped, but nobody took the result", [](auto& dog) { dog.Complete(0), dog.Complete(1); }, 130,
         "持续上报但结果未到齐，本轮等待=30.0秒，脱手后等待=尚未脱手"},
        {"held up for ten seconds",
         [](auto& dog) { dog.SetPaused(102, true), dog.SetPaused(105, true), dog.SetPaused(112, false); },
         113, "骰子0无有效上报，等待=3.0秒"},
    };
    for (auto& c : cases) {
        // A new dog for each case, first asked before Begin: without a watch even a very late time
        // gives no reason.
        DiceRollWatchdog dog;
        EXPECT_FALSE(dog.TryTimeout(1000)) << "nothing is watched";
        dog.Begin(100);
        c.events(dog);
        // Asking too early must not end the watch, since the same dog is asked again right after.
        EXPECT_FALSE(dog.TryTimeout(c.lastHope - 0.01)) << c.name;
        // The tiny addition keeps rounding in the sums of seconds from putting the time just short
        // of the limit.
        EXPECT_EQ(dog.TryTimeout(c.lastHope + 1e-9), c.reason) << c.name;
    }
}

}  // namespace
}  // namespace Zantor
