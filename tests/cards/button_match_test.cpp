// Whole matches on the real screens, which people answer with the board's buttons as it comes.
#include "cards/CardTest.h"
#include "game/model/GuideUtil.h"
#include "support/Rounds.h"

namespace Zantor {
namespace {

class LongButtonMatchTest : public CardTest {
protected:
    engine::RandomGenerator chance_{3};

    // Now and then he throws; else he presses a button, mostly the one that takes what is offered. In his own
    // turn that is a card.
    void ActOnScreens() {
        const int what = chance_.Range(0, 100);
        const bool mayThrow = Now() == State::WaitUsePropOrThrowDice || Now() == State::InPrison ||
                              GameUIMgr::Instance()->IsActive("UIPrison");
        if (Now() == State::WaitMovePiece || (mayThrow && what < 15)) return Act();
        ClickBoardBtn click;
        click.btnId = what < 65 ? 2 : what < 80 ? 1 : 4;
        GameEventMgr::BroadcastNow(click);
    }

    static std::string OpenPanels() {
        std::string names;
        for (auto& panel : GameUIMgr::Instance()->GetAllActivePanelInfo())
            if (panel.panelScript) names += " " + panel.panelScript->Object().Name();
        return names;
    }
};

TEST_F(LongButtonMatchTest, EveryMatchHasAWinner) {
    engine::Log::SetConsole(false);
    GuideUtil::SetGuideEnabled(false);
    ThinPanel::StandInForAll(false);
    for (int seed = 0; seed < Rounds(20); ++seed) {
        SCOPED_TRACE(seed);
        engine::Random::Seed(seed);
        ASSERT_NO_FATAL_FAILURE(Begin(4));
        int turn = -1;
        double since = 0;
        while (control.MainProcedure() == GameMainProcedure::PlayGame) {
            const int now = Data().curRound * 10 + Data().curPlayerIndex;
            const Player current = control.CurPlayerData();  // nobody while the last seat goes broke
            if (current && std::exchange(turn, now) != now) {
                since = 0;
                CheckBooks();
                for (int i = 0; i < 2; ++i)
                    current->FinanceService().UpdateCard(chance_.Range(1, LastCard() + 1), 1, false);
            }
            ActOnScreens();
            StepFor(0.8, Frame);
            since += 0.8;
            ASSERT_LT(since, 400) << "round " << Data().curRound << " hangs in " << engine::EnumName(Now())
                                  << " with" << OpenPanels();
        }
        ASSERT_TRUE(HasEnded());
        control.ReturnToGameSelection();
        GameUIMgr::Instance()->ClosePanel("UISelectGame");  // the next match's first press would be for it
    }
}

}  // namespace
}  // namespace Zantor
