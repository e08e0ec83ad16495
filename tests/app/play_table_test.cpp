// The app was started for so many people and bots: nobody sets up a game, whichever way it begins.
#include "app/PlayTable.h"
#include "board_link/TableTest.h"
#include "bots/BotTurnRunner.h"
#include "thin_panels/ThinPanel.h"

namespace Zantor {
namespace {

class ForSoMany : public TableTest {
protected:
    ForSoMany() {
        ThinPanel::StandInForAll(false);
        BotTurnRunner::Install();
    }

    // The app begins with its menu.
    void Start(int withPeople, int withBots) {
        people = withPeople;
        bots = withBots;
        app = std::make_unique<PlayTable>(table);
        control.ReturnToGameSelection();
    }
    bool Run(double limit, const std::function<bool()>& condition = [] { return false; }) {
        return StepUntil(limit, [&] {
            app->SetOutSavedGame();
            app->KeepPlaying(people, bots);
            return condition();
        });
    }
    void Press(std::initializer_list<int> buttons) {
        for (const int button : buttons) {
            Do("button " + std::to_string(button));
            Run(1);
        }
    }
    static bool Shows(const char* panel) { return GameUIMgr::Instance()->IsActive(panel); }
    // Who is there when somebody may throw: "PPB" are two people and a bot.
    std::string Players() {
        if (!Run(30, [&] { return Now() == State::WaitUsePropOrThrowDice; })) return "nobody";
        std::string seats;
        for (auto& player : control.PlayerMgr().PlayerDatas()) seats += player->isBot ? 'B' : 'P';
        return seats;
    }

    int people = 0, bots = 0;
    std::unique_ptr<PlayTable> app;
};

TEST_F(ForSoMany, ANewGameFromTheMenuIsForAsManyAgain) {
    Connect();
    for (const auto& [withPeople, withBots] : {std::pair(0, 4), {1, 1}, {1, 3}, {2, 0}, {4, 0}}) {
        const std::string all = std::string(withPeople, 'P') + std::string(withBots, 'B');
        Start(withPeople, withBots);  // the saved game is for others
        EXPECT_EQ(Players(), all);
        control.ReturnToGameSelection();
        Run(2);
        ASSERT_TRUE(Shows("UISelectGame")) << all;
        Press({2, 3});  // without the tutorial
        EXPECT_EQ(Players(), all);
    }
}

TEST_F(ForSoMany, BotsThatWereChosenPlay) {
    Connect();
    for (const auto& [withPeople, withBots, all] : {std::tuple(0, 4, "PB"), {4, 0, "PPBB"}, {1, 1, "PBB"}}) {
        Start(withPeople, withBots);
        Players();
        control.ReturnToGameSelection();
        Run(1);
        Press({3, 2});
        ASSERT_TRUE(Shows("UISelectRobot"));
        Press({3, 2, 3});  // one more than last time, after three one
        EXPECT_EQ(Players(), all);
    }
}

TEST_F(ForSoMany, TheDiceOfAnotherBoardAreHeard) {
    Do("exchange board");
    Connect();
    Start(2, 0);
    EXPECT_EQ(Players(), "PP");
    Run(3);
    EXPECT_EQ(Played("pleaseChargeDice"), 0) << "they are charged";
    Do("throw 3 5");
    EXPECT_TRUE(StepUntilState(State::WaitMovePiece));
}

TEST_F(ForSoMany, NoButtonIsLitWhileALeftGameIsCharged) {
    Connect();
    Start(2, 0);
    EXPECT_EQ(Players(), "PP");
    time->Advance(16 * 60);
    Start(2, 0);
    ASSERT_TRUE(Run(2, [] { return Shows("UIDiceChargeTips"); }));
    Run(1);
    EXPECT_EQ(ButtonLamps(), "---");
    for (const char* thing : {"die1", "die2", "frog", "duck"}) {
        Do(std::string("charge ") + thing + " 95");
        Run(3);
    }
    EXPECT_EQ(Players(), "PP");
}

}  // namespace
}  // namespace Zantor
