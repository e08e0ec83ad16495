// The lucky wheel and the prison, in a game of four: what they show is what a player gets, and the turn goes
// on once, however they end.
#include "engine/core/Random.h"
#include "engine/media/Loudspeaker.h"
#include "engine/platform/Device.h"
#include "engine/ui/Input.h"
#include "engine/ui/Text.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "led/sequences/LuckyWheelBoardFill.h"
#include "PanelTest.h"
#include "samples/PanelSamples.h"
#include "ui/effects/UIWheelSparks.h"
#include "ui/panels/events/LuckyWheelRules.h"
#include "ui/panels/events/PrisonRules.h"
#include "ui/panels/events/UIPrison.h"
#include "ui/panels/events/UIPrisonAnimParam.h"

namespace Zantor {
namespace {

// Plays the two event panels inside a running game and checks that the player ends up with what
// the panel showed or the dice said, and that the turn then passes on. The fixture starts the game
// without its guide and remembers the player in turn. Tests bring up a panel, drive it by button,
// dice, key or bot, and step time until StepUntilNextTurn sees somebody else in turn. Again brings
// the turn back, so one test can play several visits in the same game, each starting from what the
// last one left.
class WheelAndPrison : public PanelTest {
protected:
    WheelAndPrison() {
        sample.StartGame();
        GuideUtil::SetGuideEnabled(false);
        player = sample.Player();
    }

    void Open(const char* panel) {
        Panels().ShowPanel(panel);
        StepFor(0.3);
        ASSERT_TRUE(Panels().IsActive(panel));
    }
    static std::shared_ptr<PlayerData> InTurn() { return GameControlMgr::Instance()->CurPlayerData(); }
    bool StepUntilNextTurn() {
        return StepUntil(20, [this] { return InTurn() != player; });
    }
    // Hands the turn back for another visit. A new week may begin on the way, and his turn after its notice.
    void Again() {
        auto& control = *GameControlMgr::Instance();
        while (InTurn() != player) control.NextPlayer();
        // Getting the turn is not enough: the next visit may start only when the game waits for
        // his throw or has him in prison, or its panel would meet a notice still running.
        EXPECT_TRUE(StepUntil(20, [&] {
            const auto step = control.GetCurrentState();
            return step == PlayGameProcedure::WaitUsePropOrThrowDice || step == PlayGameProcedure::InPrison;
        }));
    }

    PanelSample sample;
    std::shared_ptr<PlayerData> player;
};

class Wheel : public WheelAndPrison {
protected:
    // The amount in the sector that stands highest; 0 for one without cash.
    static int CashUnderPointer() {
        const engine::SceneObject& panel = Panels().GetPanel("UILuckyWheel")->Object();
        const engine::SceneObject *top = nullptr, *sector = nullptr;
        for (int i = 1; i <= 12; ++i) {
            sector = panel.FindBelow("sector" + std::to_string(i));
            const auto height = [](const engine::SceneObject& of) {
                return of.FindBelow("cashGo")->GetTransform().Position().y;
            };
            // The first sector always fills top; after that only a strictly greater height
            // replaces it. The height is taken from the cash object, which moves as the wheel
            // turns.
            if (!top || height(*sector) > height(*top)) top = sector;
        }
        const engine::SceneObject* cash = top->FindBelow("cashGo");
        return cash->IsActiveSelf() ? std::stoi(cash->FindBelow("cashCount")->Get<engine::Text>()->GetText())
                                    : 0;
    }
};

TEST_F(Wheel, GivesWhatStandsUnderThePointer) {
    // Seconds until the second press. 0.0 means that there is none, so the wheel must also come to
    // rest by itself.
    for (const double secondPress : {0.0, 1.2, 2.9, 4.0}) {
        const int cash = player->cash;
        Open("UILuckyWheel");
        Press(Middle, 0.5);
        EXPECT_TRUE(LuckyWheelBoardFill::Active());
        Press(Middle, 0);  // too early
        if (secondPress > 0) {
            StepFor(secondPress);
            Press(Middle);
        }
        ASSERT_TRUE(
            StepUntil(12, [] { return Panels().IsActive("UIReward") || Panels().IsActive("UIBadTips"); }));
        EXPECT_FALSE(LuckyWheelBoardFill::Active());
        const int shown = CashUnderPointer();
        EXPECT_EQ(player->cash, cash) << "it is given when the notice has closed";
        ASSERT_TRUE(StepUntilNextTurn());
        EXPECT_EQ(player->cash, cash + shown);
        EXPECT_FALSE(Panels().IsActive("UILuckyWheel"));
        Again();
    }
}

TEST_F(Wheel, GivesWhatWasDrawnWhenItIsClosedEarly) {
    // 1 << 28 is 268435456, so this row is drawn practically every time while the others keep
    // ordinary weights, and their sum still fits in an int.
    Row(&ConfigMgr::mLuckyWheelConfig, 1).weight = 1 << 28;  // 300
    const int cash = player->cash;
    Open("UILuckyWheel");
    Press(Middle, 0.5);
    Panels().ClosePanel("UILuckyWheel");
    // No time is stepped after closing, so the money, the turn and the board must all be settled
    // within ClosePanel.
    EXPECT_EQ(player->cash, cash + 300);
    EXPECT_NE(InTurn(), player);
    EXPECT_FALSE(LuckyWheelBoardFill::Active());
}

TEST_F(Wheel, ThrowsSparksWhileItTurns) {
    Open("UILuckyWheel");
    const auto& sparks =
        *Panels().GetPanel("UILuckyWheel")->Object().FindBelow("wheelSparks")->Get<UIWheelSparks>();
    EXPECT_EQ(sparks.Count(), 0);
    Press(Middle, 1);
    EXPECT_GT(sparks.Count(), 15);
    ASSERT_TRUE(StepUntil(12, [] { return !LuckyWheelBoardFill::Active(); }));
    ASSERT_TRUE(StepUntil(0.7, [&] { return sparks.Count() == 0; }));
}

TEST_F(Wheel, GoesOnWithoutPrizes) {
    auto empty = std::make_shared<LuckyWheelDataList>();
    ConfigMgr::Instance()->mLuckyWheelConfig = empty;
    ExpectLog("[UILuckyWheel]");
    Open("UILuckyWheel");
    EXPECT_TRUE(StepUntilNextTurn());
}

TEST_F(Wheel, IsTurnedByABotToo) {
    player->isBot = true;
    Open("UILuckyWheel");
    ASSERT_TRUE(StepUntil(20, [this] {
        // The panel goes away when the visit ends, so it is looked up anew at each step and may be
        // null.
        if (auto* panel = Panels().GetPanel("UILuckyWheel")) panel->BotStep(player);
        return InTurn() != player;
    }));
    for (auto& sound : engine::Loudspeaker::Played())
        EXPECT_FALSE(sound.address.ends_with("pleaseClickBtn.mp3")) << "nobody else may press";
}

TEST_F(Wheel, DrawsByWeight) {
    LuckyWheelRules::Sectors sectors(4);
    const int weights[] = {-3, 0, 1, 5};
    // A weight below 1 counts as 1, so these act as 1, 1, 1 and 5, together 8. Of 8000 draws the
    // first three get about 1000 each and the last 5000. The standard deviations are about 30 and
    // 43 draws, so margins of 150 and 250 are hardly ever broken by chance.
    for (std::size_t i = 0; i < 4; ++i) sectors[i].weight = weights[i];
    int drawn[4] = {};
    for (int i = 0; i < 8000; ++i) ++drawn[LuckyWheelRules::SelectLuckyWheelDataIndexByWeight(sectors)];
    for (int i : {0, 1, 2}) EXPECT_NEAR(drawn[i], 1000, 150);
    EXPECT_NEAR(drawn[3], 5000, 250);
    EXPECT_EQ(LuckyWheelRules::SelectLuckyWheelDataIndexByWeight({}), -1);
}

class Prison : public WheelAndPrison {
protected:
    static UIPrison& Panel() { return *Panels().GetPanel<UIPrison>(); }
    // Plays a visit up to the fallen dice. Picking them up must start the board fill, and the
    // second result must change nothing, or each punishment would be the one for 1 and 1.
    void Throw(int first, int second) {
        Open("UIPrison");
        Panel().OnDicePickedUp();
        StepFor(0.5);
        EXPECT_TRUE(LuckyWheelBoardFill::Active());
        Panel().OnDiceResult(first, second);
        Panel().OnDiceResult(1, 1);  // the first result holds
    }
};

// The faces choose: 2 cards, 3 takes 10 %, 4 rest; and the factors 0 1 1 2 2 3.
TEST_F(Prison, PunishesAsTheDiceSay) {
    player->cash = 999;
    // Makes three normal cards, two of 1 and one of 16. The card 1000 + roleId is not counted
    // among them and must survive each visit.
    player->cards = {{1, 2}, {16, 1}, {1000 + player->roleId, 1}};
    const auto state = [this] {
        return std::tuple(player->cash, player->restRoundByEvent,
                          player->FinanceService().GetNormalCardCount());
    };
    // The expected values are cash, rest rounds and normal cards, carried from case to case. 3 and
    // 6 take three times 10 % of 999, rounded down to 299, which leaves 700; 3 and 1 take nothing,
    // as the factor is 0. 4 and 4 give 2 rest rounds. 2 and 4 take two of three cards; 2 and 6 ask
    // for three but find one, and the last time none.
    struct Case {
        int first, second;
        std::tuple<int, int, int> after;
    } const cases[] = {
        {3, 6, {700, 0, 3}}, {3, 1, {700, 0, 3}}, {1, 6, {700, 0, 3}}, {4, 4, {700, 2, 3}},
        {2, 4, {700, 2, 1}}, {2, 6, {700, 2, 0}}, {2, 6, {700, 2, 0}},
    };
    for (const Case& c : cases) {
        Throw(c.first, c.second);
        ASSERT_TRUE(StepUntilNextTurn());
        EXPECT_EQ(state(), c.after) << c.first << " " << c.second;
        EXPECT_EQ(player->FinanceService().GetCardCount(1000 + player->roleId), 1);
        // The rest is put aside while the turns go round, so that it neither holds up his return
        // nor gets used up, and is put back for the next case. Cash is reset for the same reason.
        const auto rest = std::exchange(player->restRoundByEvent, 0);
        Again();
        player->cash = 700;
        player->restRoundByEvent = rest;
    }
}

TEST_F(Prison, WhoCantPayGoesBroke) {
    // Face 4 gives the factor 2, so the fine is 120 % of 500, or 600, more than he has.
    Row(&ConfigMgr::mPrisonDataList, 3).count = 60;
    player->cash = 500;
    auto& control = *GameControlMgr::Instance();
    control.ChangeGameState(PlayGameProcedure::PickUpDices);  // as the board does
    Throw(3, 4);
    ASSERT_TRUE(StepUntil(20, [] { return Panels().IsActive("UIGoBroke"); }));
    EXPECT_EQ(InTurn(), player);
    // The state has to be the one that takes dice, or the ignored throw below would prove nothing.
    ASSERT_EQ(control.GetCurrentState(), PlayGameProcedure::PickUpDices);
    control.MainProcedureDiceResult(1, 2);
    EXPECT_EQ(control.GetCurrentState(), PlayGameProcedure::PickUpDices) << "a broke player throws no more";
}

TEST_F(Prison, PunishesAlsoWhenItIsClosedEarly) {
    player->cash = 1000;
    Throw(3, 2);
    Panels().ClosePanel("UIPrison");
    EXPECT_EQ(player->cash, 900);
    EXPECT_NE(InTurn(), player);
    EXPECT_FALSE(LuckyWheelBoardFill::Active());
}

// The gate that shuts on a prisoner hears no dice: a double would lead him out again.
TEST_F(Prison, TakesDiceOnlyAtItsWheels) {
    auto& control = *GameControlMgr::Instance();
    for (const auto& [first, second] : {std::pair(3, 3), std::pair(1, 2)}) {
        // With rounds left to stay, the prison state shows the gate; with 0, as further down, it
        // shows the panel that takes dice.
        player->needStayPrisonRound = 2;
        control.ChangeGameState(PlayGameProcedure::EnterPrisonPlot);
        StepFor(0.5);
        ASSERT_TRUE(Panels().IsActive("UIPrisonAnim"));
        const int place = player->nextPos;
        control.MainProcedureDiceResult(first, second);
        EXPECT_EQ(control.GetCurrentState(), PlayGameProcedure::EnterPrisonPlot);
        EXPECT_EQ(player->nextPos, place);
        ASSERT_TRUE(StepUntilNextTurn());
        const auto next = InTurn();
        StepFor(3);
        EXPECT_EQ(InTurn(), next) << "the turn ended twice";
        Again();
    }

    player->needStayPrisonRound = 0;
    control.ChangeGameState(PlayGameProcedure::EnterPrisonPlot);
    StepFor(0.5);
    ASSERT_TRUE(Panels().IsActive("UIPrison"));
    control.MainProcedureDiceResult(1, 2);
    EXPECT_TRUE(StepUntilNextTurn());
}

TEST_F(Prison, DevelopersThrowWithTheirKeysAlone) {
    auto& control = *GameControlMgr::Instance();
    const auto press = [this](engine::KeyCode key) {
        engine::Input::App().PressKey(key);
        StepFor(0.3);
        engine::Input::App().ReleaseKey(key);
    };
    control.ChangeGameState(PlayGameProcedure::EnterPrisonPlot);
    StepFor(0.5);
    // The order matters: the first pass must change nothing, so that the same panel is still
    // waiting in the second. F5 starts the wheels and F6 brings the result. Without the developer
    // setting, the wait for the next turn runs out in vain.
    for (const bool developer : {false, true}) {
        engine::Device::Settings().developer = developer;
        press(engine::KeyCode::F5);
        EXPECT_EQ(LuckyWheelBoardFill::Active(), developer);
        press(engine::KeyCode::F6);
        EXPECT_EQ(StepUntilNextTurn(), developer);
    }
}

TEST_F(Prison, IsPlayedByABotToo) {
    player->isBot = true;
    Open("UIPrison");
    EXPECT_TRUE(StepUntil(20, [this] {
        // Panel() dereferences what it finds, so it may be called only while the panel is there.
        if (Panels().IsActive("UIPrison")) Panel().BotStep(player);
        return InTurn() != player || Panels().IsActive("UIGoBroke");
    }));
}

TEST_F(Prison, FinesNoMoreThanAnAmountCanBe) {
    // A cash fine is cash * count * factor / 100, rounded down: 999 * 10 * 3 / 100 = 299. It may
    // exceed the cash but stops at INT32_MAX, and a negative count gives 0. In the fourth case the
    // full product does not fit even in 64 bits, so it can't be formed first and cut afterwards.
    // For rest only the factor counts: 7 and 2 give 2.
    struct Case {
        int kind, count, factor, cash, amount;
    } const cases[] = {
        {PrisonRules::Cash, 10, 3, 999, 299},
        {PrisonRules::Cash, 10, 3, 0, 0},
        {PrisonRules::Cash, -10, 3, 999, 0},
        {PrisonRules::Cash, INT32_MAX, INT32_MAX, 99, INT32_MAX},
        {PrisonRules::Cash, 100, 1, INT32_MAX, INT32_MAX},
        {PrisonRules::Cash, INT32_MAX, 1, 1, 21474836},
        {PrisonRules::Rest, 7, 2, 5, 2},
        {9, INT32_MAX, 2, 5, INT32_MAX},
    };
    for (const Case& c : cases) {
        PrisonRules::Sentence sentence;
        sentence.penalty.itemId = c.kind;
        sentence.penalty.count = c.count;
        sentence.coefficient = c.factor;
        player->cash = c.cash;
        EXPECT_EQ(sentence.GetPunishAmount(player), c.amount) << c.count << " " << c.factor << " " << c.cash;
    }
}

TEST_F(WheelAndPrison, TheGateAnswersOnceWhenItStandsStill) {
    for (const int direction : {0, 1}) {
        for (const bool hasPlayer : {true, false}) {
            int answers = 0;
            auto param = std::make_shared<UIPrisonAnimParam>();
            if (hasPlayer) param->Player = player;
            param->EnterOrOut = direction;
            param->onClose = [&answers] { ++answers; };
            Panels().ShowPanel("UIPrisonAnim", param);
            // At 1.2 seconds the gate must still be silent, at 2.2 it must have answered exactly
            // once, with or without a player.
            StepFor(1.2);
            EXPECT_EQ(answers, 0);
            StepFor(1);
            EXPECT_EQ(answers, 1);
        }
    }
}

}  // namespace
}  // namespace Zantor
