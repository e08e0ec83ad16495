// For tests of moves. A turn begins when the test says so, and every square behind a turn state of its own
// ends it at once.
#pragma once
#include "foundation/CoroutineCaller.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelBase.h"
#include "game/model/PlayerMovementService.h"
#include "support/ModelTest.h"
#include "ui/panels/property/UIPassStartParams.h"

namespace Zantor {

// Game control that writes down each state it is asked to enter. States that wait for the player
// or for a payment stay open until the movement code goes on; the salary state opens its panel,
// and other states end the turn at once.
class NotedTurns : public GameControlMgr {
public:
    std::vector<PlayGameProcedure> states;  // entered in this turn
    // Filled by BeginBankruptcy, which does nothing else, so the player keeps the seat and the
    // test can still inspect it.
    std::vector<std::shared_ptr<PlayerData>> bankrupt;
    int ended = 0;  // how often this turn came to its end

    void ChangeGameState(PlayGameProcedure state) override {
        states.push_back(state);
        switch (state) {
            case PlayGameProcedure::WaitMovePiece:
            case PlayGameProcedure::WaitBuy:
            case PlayGameProcedure::WaitUpgrade:
            case PlayGameProcedure::PayTheToll:
                break;
            case PlayGameProcedure::PassStartGetSalary:
                PaySalary();
                break;
            default:
                NextPlayer();
        }
    }
    // Can be called more than once in a turn. If the movement service still has a pass-start
    // reward to show, the turn is not over, and ended stays as it is. A pending misfortune
    // transfer is started before the end is counted.
    void NextPlayer() override {
        auto& moves = *CurMovementService();
        if (moves.TryShowPassStartRewardAfterDestination()) return;
        if (moves.HasPendingMisfortuneTransferAfterDestination())
            CoroutineCaller::Instance()->Call(moves.SettleMisfortuneAfterDestination());
        ++ended;
    }
    void BeginBankruptcy(const std::shared_ptr<PlayerData>& player) override { bankrupt.push_back(player); }

    // A bankruptcy ends the waiting as well, because it does not raise ended.
    bool IsOver() const { return ended > 0 || !bankrupt.empty(); }
    bool Has(PlayGameProcedure state) const {
        return std::find(states.begin(), states.end(), state) != states.end();
    }

private:
    void PaySalary() {
        auto param = std::make_shared<UIPassStartParams>();
        // Counted up before it is handed over, so the first time past the start the panel receives
        // 1.
        param->passStartRewardCount = ++CurPlayerData()->passStartRewardCount;
        // The turn goes on from here and not from PaySalary, since the reward is complete when the
        // panel closes. The callback holds this object, which must therefore still exist at that
        // time.
        param->onClose = [this] { CurMovementService()->CompletePassStartRewardAfterDestination(); };
        GameUIMgr::Instance()->ShowPanel("UIPassStart", param);
    }
};

class MoveTest : public ModelTestWith<NotedTurns> {
protected:
    static constexpr int Frog = RoleId::JumpFrog, Duck = RoleId::BombDuck, Octopus = RoleId::CrazyOctopus,
                         Rabbit = RoleId::HackerRabbit;

    MoveTest() { state.curRound = 2; }

    // Sets nextPos together with the position, so that no target of an earlier move is left over.
    void Place(const Player& player, int square) {
        plots.MovePlayer(*player, square);
        player->nextPos = square;
    }
    std::shared_ptr<PlotData> Plot(int square) { return plots.GetPlotData(square); }
    // Ownership has two sides: the plot's owner and level are written here, and the player's
    // finance service is told separately through BuyPlot.
    void Give(const Player& player, std::vector<int> squares, int level = 0) {
        for (int square : squares) {
            Plot(square)->owner = player->roleId;
            Plot(square)->level = level;
            player->FinanceService().BuyPlot(square);
        }
    }

    void BeginTurn(const Player& player) {
        state.curPlayerIndex = player->index;
        player->EnterRound();
        // The notes are cleared after EnterRound, so whatever the turn begin itself recorded does
        // not count as part of the move.
        control.states.clear();
        control.bankrupt.clear();
        control.ended = 0;
    }
    void Roll(const Player& player, int dice1, int dice2) {
        player->MovementService().SetNextPos(dice1, dice2, true, true, true, true, false);
    }
    // From the dice to the end of the turn.
    void Move(const Player& player, int dice1, int dice2) {
        BeginTurn(player);
        Roll(player, dice1, dice2);
        player->MovementService().ContinueAfterDiceResultMove();
        // The piece can be put down once the dice result has led to WaitMovePiece; PutDown right
        // after the call would come too early if that takes several steps.
        EXPECT_TRUE(StepUntil(2, [&] { return control.Has(PlayGameProcedure::WaitMovePiece); }));
        PutDown(player);
    }
    // Waits until the turn has ended or somebody went bankrupt, and fails the test if neither
    // happens within the limit.
    void PutDown(const Player& player) {
        player->MovementService().PutdownPiece();
        EXPECT_TRUE(StepUntil(5, [&] { return control.IsOver(); }));
    }

    // The parameter of an open panel.
    template <class Param>
    static std::shared_ptr<Param> Shown(const std::string& panel) {
        // Gives null for a panel that was not created, is not active, or holds a parameter of
        // another type, so a test can check all three with one comparison.
        auto* open = GameUIMgr::Instance()->GetPanel(panel);
        return open && GameUIMgr::Instance()->IsActive(panel)
                   ? std::dynamic_pointer_cast<Param>(open->BotParameters())
                   : nullptr;
    }
};

}  // namespace Zantor
