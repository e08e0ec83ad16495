// How a bot takes its turn: when it acts, how it moves, whom it answers.
#include "board_link/MessageProcessor.h"
#include "bots/BotMatch.h"
#include "engine/ui/Button.h"
#include "engine/ui/Pointer.h"
#include "foundation/panels/UIPanelMgr.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedBoardEffectAdapter.h"
#include "panels/PanelTest.h"
#include "ui/panels/property/UIBuyPlot.h"
#include "ui/widgets/UIBoardButtonFeedback.h"

namespace Zantor {

ZANTOR_CLASS(FirstPanel, "FirstPanel");
ZANTOR_CLASS(SecondPanel, "SecondPanel");
ZANTOR_CLASS(HighPanel, "HighPanel");

namespace {

using State = PlayGameProcedure;

class BotTurnTest : public BotTest {
protected:
    // A person and a bot, and it is the bot's turn.
    void BeginBotTurn() {
        Begin(1, 1);
        ASSERT_TRUE(PlayUntil(120, [] { return BotTurnRunner::IsBotTurn(); }));
        bot = control.CurPlayerData();
        bot->cards.clear();
    }
    // One that asks nothing and doesn't close.
    static void OpenSilentPanel() {
        ThinPanel::StandInForAll(false);
        UIPanelMgr::Instance()->RegisterPanel<FirstPanel>(PanelDepth::Depth_1);
        const std::string address = GameUIMgr::TemplateAddress("FirstPanel");
        engine::Catalogue::Add(address, engine::Template::Parse("<Canvas/>", address));
        GameUIMgr::Instance()->ShowPanel("FirstPanel");
    }
    bool Reach(State state, double limit = 60) {
        return StepUntil(limit, [&] { return control.GetCurrentState() == state; });
    }
    double SecondsIn(State state) {
        const double began = engine::Clock::Time();
        StepUntil(60, [&] { return control.GetCurrentState() != state; });
        return engine::Clock::Time() - began;
    }
    std::size_t Count(std::string_view part) const {
        return std::ranges::count_if(Logged(),
                                     [&](auto& line) { return line.text.find(part) != std::string::npos; });
    }

    std::shared_ptr<PlayerData> bot;
};

TEST_F(BotTurnTest, TakesTheTimeOfAPerson) {
    BotStrategySettings::Current() = {};  // whatever the game ships with
    BeginBotTurn();
    ASSERT_TRUE(Reach(State::PickUpDices));
    EXPECT_NEAR(SecondsIn(State::PickUpDices), 2.2, 0.1) << "the second look after 1.8 s";
    ASSERT_TRUE(Reach(State::WaitMovePiece));
    bot->curMoveStep = 7;
    EXPECT_NEAR(SecondsIn(State::WaitMovePiece), 0.15 + 7 * 0.08 + 0.15, 0.1);
}

TEST_F(BotTurnTest, HoldsStillInAPause) {
    BeginBotTurn();
    ASSERT_TRUE(Reach(State::PickUpDices));
    GameUIMgr::Instance()->ShowPanel("UIDisconnectBLE");
    StepFor(10);
    EXPECT_EQ(control.GetCurrentState(), State::PickUpDices);
    GameUIMgr::Instance()->ClosePanel("UIDisconnectBLE");
    EXPECT_TRUE(Reach(State::WaitMovePiece, 10));
}

TEST_F(BotTurnTest, LeavesTheMenuToPeople) {
    BeginBotTurn();
    ASSERT_TRUE(Reach(State::PickUpDices));
    EXPECT_TRUE(engine::Pointer::Click(engine::Scene::App(), "UIMainUI/settings"));
    EXPECT_TRUE(GameUIMgr::Instance()->IsLoadingOrActive("UIMenu"));
}

// A smart die may be lost, or found again, at any time.
TEST_F(BotTurnTest, ThrowsOnWhenTheTablesDiceAreOthers) {
    BeginBotTurn();
    for (const State state : {State::PickUpDices, State::DiceStopping}) {
        ASSERT_TRUE(Reach(state));
        MessageProcessor::Instance()->ResetDiceInputSource();
        EXPECT_TRUE(Reach(State::WaitMovePiece, 10)) << engine::EnumName(state);
        ASSERT_TRUE(PlayUntil(120, [] { return !BotTurnRunner::IsBotTurn(); }));
        ASSERT_TRUE(PlayUntil(120, [] { return BotTurnRunner::IsBotTurn(); }));
    }
}

TEST_F(BotTurnTest, LightsEachSquareOfAMoveForTheSameTime) {
    const BotStrategySettings settings;
    const std::pair<int, int> cases[] = {{0, 80},  {1, 80},  {7, 80},  {13, 80},
                                         {15, 80}, {20, 60}, {36, 33}, {99, 20}};
    for (const auto& [steps, speed] : cases)
        EXPECT_EQ(BotTurnRunner::GetMoveExpandSpeedMs(steps, settings), speed) << steps;
}

// What happens to the light of a move that a panel interrupts.
TEST_F(BotTurnTest, GoesOnWithAMoveWhereAPanelStoppedIt) {
    BeginBotTurn();
    ASSERT_TRUE(Reach(State::WaitMovePiece));
    bot->curMoveStep = 10;
    const int from = bot->curPos, to = bot->nextPos;
    const auto lit = [&](int square) {
        return LedBoardEffectAdapter::Instance().IsLedAnimated(LedAddressing::PathLed(square));
    };
    ASSERT_TRUE(StepUntil(1, [&] { return lit(from + 10); }));
    EXPECT_TRUE(lit(from + 1));
    StepFor(0.34);

    OpenSilentPanel();
    StepFor(5);
    EXPECT_FALSE(lit(from + 10));
    EXPECT_EQ(control.GetCurrentState(), State::WaitMovePiece);

    GameUIMgr::Instance()->ClosePanel("FirstPanel");
    ASSERT_TRUE(StepUntil(1, [&] { return lit(from + 10); }));
    EXPECT_FALSE(lit(from + 4));
    EXPECT_TRUE(lit(from + 5));
    EXPECT_TRUE(StepUntil(5, [&] { return bot->curPos == to; }));
}

// A press counts for nothing when the button can't be pressed at its end.
TEST_F(BotTurnTest, PressesAgainUntilItHasCounted) {
    BeginBotTurn();
    ASSERT_TRUE(Reach(State::WaitUsePropOrThrowDice));
    ThinPanel::StandInForAll(false);
    auto param = std::make_shared<UIBuyPlotParam>();
    param->plotData = control.PlotMgr().GetPlotData(1);
    bot->cash = 10;  // then there is nothing to press, but the log says what he leaves
    GameUIMgr::Instance()->ShowPanel("UIBuyPlot", param);
    EXPECT_TRUE(StepUntil(10, [] { return !GameUIMgr::Instance()->IsActive("UIBuyPlot"); }));
    EXPECT_EQ(Count("放弃买地（地块1）"), 1);

    bot->cash = 100000;
    GameUIMgr::Instance()->ShowPanel("UIBuyPlot", param);
    auto* panel = GameUIMgr::Instance()->GetPanel<UIBuyPlot>();

    ASSERT_TRUE(StepUntil(10, [&] { return UIBoardButtonFeedback::IsBusy(panel); }));
    auto* buy = UIBoardButtonFeedback::Find(panel, "OnBuyBtnClick");
    EXPECT_FALSE(engine::Pointer::Click(buy->Object())) << "nobody else answers";
    buy->SetInteractable(false);
    StepFor(4);
    EXPECT_EQ(param->plotData->owner, 0);
    buy->SetInteractable(true);
    EXPECT_TRUE(StepUntil(10, [&] { return param->plotData->owner == bot->roleId; }));
    EXPECT_EQ(Count("执行买地（地块1）"), 1);
}

TEST_F(BotTurnTest, SaysWhenItStandsStill) {
    BeginBotTurn();
    ASSERT_TRUE(Reach(State::WaitUsePropOrThrowDice));
    OpenSilentPanel();
    StepFor(55);
    engine::Clock::SetScale(0);
    StepFor(20);
    EXPECT_FALSE(HasLogged("has stood in state"));
    engine::Clock::SetScale(1);
    StepFor(60);
    EXPECT_EQ(Count("has stood in state WaitUsePropOrThrowDice for 60 s, panel: FirstPanel"), 1);
}

using BotPanelTest = PanelTest;

TEST_F(BotPanelTest, TheTopmostPanelIsAnswered) {
    const auto top = [] {
        const UIPanelBase* panel = BotTurnRunner::FindModalPanel();
        return panel ? panel->Object().Name() : "";
    };
    Panels().ShowPanel("UIGameLauncher");
    EXPECT_EQ(top(), "");
    Panels().ShowPanel("SecondPanel");
    Step();
    Panels().ShowPanel("FirstPanel");
    EXPECT_EQ(top(), "FirstPanel");
    Panels().ShowPanel("HighPanel");
    Step();
    Panels().ShowPanel("SecondPanel");
    EXPECT_EQ(top(), "HighPanel");
    Panels().ClosePanel("HighPanel");
    EXPECT_EQ(top(), "SecondPanel");
}

}  // namespace
}  // namespace Zantor
