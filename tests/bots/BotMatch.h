// Matches with bots, off-screen. The main screen is real, since bots use their cards through it; thin panels
// stand in for the others unless a test takes them back.
#pragma once
#include "bots/BotStrategySettings.h"
#include "bots/BotTurnRunner.h"
#include "engine/core/Random.h"
#include "flow/Match.h"
#include "game/model/GuideUtil.h"

namespace Zantor {

class BotTest : public FlowTest {
protected:
    BotTest() {
        ThinPanel::StandInForAllBut({"UIMainUI"});
        BotTurnRunner::Install();
        GuideUtil::SetGuideEnabled(false);
    }

    // Bots that don't wait for anybody to follow.
    static void Hurry() {
        auto& settings = BotStrategySettings::Current();
        for (float* delay :
             {&settings.stateThinkSeconds, &settings.actionIntervalSeconds, &settings.panelReadSeconds,
              &settings.diceRollSeconds, &settings.moveStartDelaySeconds, &settings.moveExpandStepSeconds,
              &settings.moveArrivalHoldSeconds})
            *delay = 0;
    }

    std::string OpenPanels() const {
        std::string names;
        for (auto* panel : GameUIMgr::Instance()->GetAllActivePanel()) names += panel->Object().Name() + " ";
        return names;
    }

    // Four bots, to the end, or for so many rounds. False when somebody stands still.
    bool PlayAlone(int seed, int rounds = 1000) {
        engine::Random::Seed(seed);
        GameUIMgr::Instance()->ClosePanel("UISelectGame");
        control.NewAllBotGame();
        int turn = -1;
        double since = 0;
        bool began = false;
        while (!began || (!HasEnded() && Data().curRound <= rounds)) {
            Step(Frame);
            since += Frame;
            began |= control.MainProcedure() == GameMainProcedure::PlayGame;
            const int now = Data().curRound * 10 + Data().curPlayerIndex;
            if (now != turn) {
                turn = now;
                since = 0;
                CheckBooks();
            }
            if (since < 300) continue;
            ADD_FAILURE() << "seed " << seed << ": round " << Data().curRound << " hangs in "
                          << engine::EnumName(control.GetCurrentState()) << " behind " << OpenPanels();
            return false;
        }
        return !HasFailure();
    }

    // A person who presses whatever he feels like, and throws and moves when he must.
    void PressAnything(engine::RandomGenerator& chance) {
        if (chance.Range(0, 5) == 0) MessageCenterMgr::Instance()->OnClickButton(1 << chance.Range(0, 3));
        if (control.GetCurrentState() == PlayGameProcedure::WaitMovePiece || chance.Range(0, 20) == 0) Act();
    }

    // What the bots have written since that line of the log.
    std::vector<std::string> BotLines(std::size_t from) const {
        std::vector<std::string> lines;
        for (std::size_t i = from; i < Logged().size(); ++i)
            if (Logged()[i].text.starts_with("[机器人]")) lines.push_back(Logged()[i].text);
        return lines;
    }
};

}  // namespace Zantor
