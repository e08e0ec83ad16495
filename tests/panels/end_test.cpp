// Somebody has won. What the board shows for him, and what comes after.
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "led/engine/BoardButtonLedController.h"
#include "led/engine/LedTransport.h"
#include "PanelTest.h"
#include "samples/PanelSamples.h"
#include "ui/panels/events/UIPlayAgainParam.h"
#include "ui/panels/events/UIWin.h"

namespace Zantor {
namespace {

class TheEnd : public PanelTest {
protected:
    TheEnd() { sample.StartGame(); }

    void Open(std::shared_ptr<PlayerData> winner, double seconds = 2) {
        auto param = std::make_shared<UIWinParam>();
        param->winPlayer = winner;
        param->losePlayers = {sample.Other()};
        param->onClose = [this] { ++nextGames; };
        Panels().ShowPanel("UIWin", param);
        StepFor(seconds);
    }
    // As the game hands it over.
    void Answer(int button, double after = 1) {
        MessageCenterMgr::Instance()->OnClickButton(button);
        StepFor(after);
    }

    PanelSample sample;
    int nextGames = 0;
};

TEST_F(TheEnd, TheBoardBelongsToTheWinnerUntilSomebodyPresses) {
    Open(sample.Player(), 0.3);
    Answer(Right);  // meant for the last payment
    EXPECT_TRUE(LedTransport::WinnerDisplayActive);
    Answer(Right);  // any of the three
    EXPECT_FALSE(LedTransport::WinnerDisplayActive);
    ASSERT_TRUE(Panels().IsActive("UIPlayAgain"));
    Answer(Middle);
    ASSERT_TRUE(Panels().IsActive("UIPlayAgain"));
    Answer(Left);
    EXPECT_FALSE(Panels().IsActive("UIPlayAgain"));
    EXPECT_EQ(nextGames, 1);
}

TEST_F(TheEnd, TheButtonsStayTheWinnersWhileACardFliesIn) {
    auto& control = *GameControlMgr::Instance();
    auto& players = control.PlayerMgr();
    while (players.PlayerCount() > 2) players.RemovePlayer(players.PlayerDatas().back()->index);
    Panels().ShowPanel("UIMainUI");
    StepFor(1);
    UIPanelMgr::ShowAddCardAnimPanel(sample.Card(), nullptr);
    StepFor(0.5);
    control.BeginBankruptcy(players.PlayerDatas().back());
    StepFor(5);
    ASSERT_TRUE(Panels().IsActive("UIWin"));
    EXPECT_EQ(BoardButtonLedController::CurrentOwner(), Panels().GetPanel("UIWin"));
}

// "One egg mine, freshly laid!"
TEST_F(TheEnd, NoNewsStandOverWhoIsBrokeOrHasWon) {
    auto& control = *GameControlMgr::Instance();
    for (const char* panel : {"UIGoBroke", "UIGoBroke", "UIWin"}) {
        Panels().ShowPanel("UIPassiveActive", sample.For("UIPassiveActive"));
        StepFor(1);
        control.BeginBankruptcy(control.PlayerMgr().PlayerDatas().back());
        ASSERT_TRUE(Panels().IsActive(panel));
        EXPECT_FALSE(Panels().IsActive("UIPassiveActive")) << panel;
        StepFor(8);
    }
}

TEST_F(TheEnd, TheNextWinnerIsLeftLikeTheFirst) {
    for (int game = 0; game < 2; ++game) {
        Open(sample.Player());
        Answer(Right);
        ASSERT_TRUE(Panels().IsActive("UIPlayAgain"));
        Panels().ClosePanel("UIPlayAgain");
    }
}

TEST_F(TheEnd, WhoPressesTwiceHasNotAnsweredWhetherToPlayAgain) {
    for (const double after : {0.2, 0.3, 0.4}) {
        Open(sample.Player());
        Answer(Left, after);
        Answer(Left);
        EXPECT_TRUE(Panels().IsActive("UIPlayAgain")) << after;
        Panels().ClosePanel("UIPlayAgain");
        StepFor(1);
    }
    EXPECT_EQ(nextGames, 0);
}

TEST_F(TheEnd, LeavingBeginsNoGame) {
    Open(sample.Player());
    Answer(Left);
    Answer(Right);
    EXPECT_EQ(nextGames, 0);
    EXPECT_TRUE(StepUntil(5, [] { return Panels().IsActive("UISelectGame"); }));
}

TEST_F(TheEnd, SomebodyCanGoOnWhateverIsMissing) {
    ExpectLog("[UIWin] There is no winner.");
    Open(nullptr);
    EXPECT_TRUE(Panels().IsActive("UIPlayAgain"));
    EXPECT_FALSE(LedTransport::WinnerDisplayActive);
}

TEST_F(TheEnd, WhoeverClosesItGetsTheBoardBack) {
    Open(sample.Player());
    Panels().ClosePanel("UIWin");
    StepFor(0.5);
    EXPECT_FALSE(LedTransport::WinnerDisplayActive);
    EXPECT_FALSE(Panels().IsActive("UIPlayAgain"));
    EXPECT_THROW(UIWin::StartWinnerLightCombination(5), std::out_of_range);
}

}  // namespace
}  // namespace Zantor
