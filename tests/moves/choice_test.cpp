#include "game/model/PlayerServices.h"
#include "MoveTest.h"
#include "ui/panels/cards/UISelectPlotParam.h"

namespace Zantor {
namespace {

class ChoiceTest : public MoveTest {
protected:
    Player player = Seat({Frog, Duck}).front();
    PlayerMovementService& moves = player->MovementService();

    std::vector<int> Offered() {
        shown = Shown<UISelectPlotParam>("UISelectPlot");
        std::vector<int> ids;
        if (shown)
            for (auto& plot : shown->plots) ids.push_back(plot->id);
        return ids;
    }
    void Choose(int square) {
        const auto ids = Offered();
        const auto index = std::find(ids.begin(), ids.end(), square) - ids.begin();
        std::exchange(shown->conformSelected, nullptr)(static_cast<int>(index));
    }
    void FrogFires(bool fires) { Row(&ConfigMgr::mRoleList, Frog).passive = fires ? "100" : "0"; }

    std::shared_ptr<UISelectPlotParam> shown;
};

TEST_F(ChoiceTest, WhatCardsAndTheFrogOffer) {
    const struct {
        const char* name;
        int from;
        bool reversed, frogFires;
        int PlayerData::* card;  // none: the frog alone
        int cardValue, dice1, dice2;
        std::vector<int> offered, passive;
        int choose, total;  // and by how much totalMoveStep grows
    } cases[] = {
        {"GuanXing", 30, false, false, &PlayerData::GuanXingRound, 1, 1, 3, {34, 35, 0}, {}, 0, 10},
        {"SuiXin", 10, false, false, &PlayerData::ChooseDistinationRound, 1, 2, 5, {12, 15, 17}, {}, 15, 5},
        {"SuiXin with a pair",
         10,
         true,
         false,
         &PlayerData::ChooseDistinationRound,
         1,
         2,
         2,
         {8, 6},
         {},
         8,
         2},
        {"the frog at the start", 32, false, true, nullptr, 0, 2, 2, {35, 0, 1}, {35, 0, 1}, 35, 7},
        {"the frog with a sprint",
         10,
         false,
         true,
         &PlayerData::nextDiceAddStep,
         3,
         2,
         2,
         {16, 17, 18},
         {16, 18},
         18,
         8},
        {"the frog with a double step",
         10,
         false,
         true,
         &PlayerData::DoubleStepRound,
         1,
         2,
         2,
         {17, 18, 19},
         {17, 19},
         17,
         7},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.name);
        FrogFires(c.frogFires);
        Place(player, c.from);
        BeginTurn(player);
        player->FanZhuanRound = c.reversed;
        player->totalMoveStep = 100;
        player->GuanXingRound = player->ChooseDistinationRound = player->DoubleStepRound = 0;
        if (c.card) (*player).*c.card = c.cardValue;
        Roll(player, c.dice1, c.dice2);
        moves.ContinueAfterDiceResultMove();
        EXPECT_EQ(Offered(), c.offered);
        ASSERT_TRUE(shown);
        EXPECT_EQ(shown->passiveWaPlotIds, c.passive);
        EXPECT_FALSE(control.Has(PlayGameProcedure::WaitMovePiece));
        Choose(c.choose);
        EXPECT_EQ(player->nextPos, c.choose);
        EXPECT_EQ(player->totalMoveStep, 100 + c.total);
        EXPECT_TRUE(control.Has(PlayGameProcedure::WaitMovePiece));
        moves.RevertNextPos();
        EXPECT_EQ(player->totalMoveStep, 100);
        StepFor(0.1);
    }
}

TEST_F(ChoiceTest, ADoubleStepCountsOnce) {
    FrogFires(false);
    Place(player, 30);
    player->DoubleStepRound = 1;
    player->totalMoveStep = 100;
    Roll(player, 3, 4);
    moves.ContinueAfterDiceResultMove();
    EXPECT_EQ(player->nextPos, 8);
    EXPECT_EQ(player->totalMoveStep, 114);
    EXPECT_TRUE(player->IsPassedStart);
    EXPECT_TRUE(control.Has(PlayGameProcedure::WaitMovePiece));
}

// A trap that stopped the dice leaves nothing to choose. One on the chosen way is shown only after SuiXin,
// whose way nobody has looked at before.
TEST_F(ChoiceTest, TrapsOnTheWay) {
    FrogFires(false);
    auto& cards = player->CardService();
    const struct {
        int PlayerData::* card;
        int trap;
        bool offered, armed;
    } cases[] = {
        {&PlayerData::GuanXingRound, 12, false, true},
        {&PlayerData::GuanXingRound, 15, true, false},
        {&PlayerData::ChooseDistinationRound, 12, true, true},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.trap);
        Place(player, 10);
        BeginTurn(player);
        player->GuanXingRound = player->ChooseDistinationRound = 0;
        (*player).*c.card = 1;
        Plot(c.trap)->isHasZhaYaoBao = true;
        Roll(player, 2, 2);
        moves.ContinueAfterDiceResultMove();
        EXPECT_EQ(!Offered().empty(), c.offered);
        if (c.offered) Choose(Offered().back());
        EXPECT_EQ(player->nextPos, c.trap);
        EXPECT_FALSE(Plot(c.trap)->isHasZhaYaoBao);
        EXPECT_EQ(cards.ConsumePendingZhaYaoBaoAfterPutdown(), c.armed);
        EXPECT_TRUE(control.Has(PlayGameProcedure::WaitMovePiece));
        StepFor(0.1);
    }
}

// Where a trap has stopped the sprint there is nothing to choose, and the Clover is kept.
TEST_F(ChoiceTest, TheFrogIsAskedOnlyWhereItCanChoose) {
    FrogFires(true);
    Place(player, 10);
    player->nextDiceAddStep = 3;
    player->nextPassiveMustTrigger = true;
    Plot(12)->isHasLuZhang = true;
    Roll(player, 2, 2);
    moves.ContinueAfterDiceResultMove();
    EXPECT_TRUE(Offered().empty());
    EXPECT_TRUE(player->nextPassiveMustTrigger);
    EXPECT_FALSE(GameUIMgr::Instance()->IsActive("UIPassiveActive"));
}

}  // namespace
}  // namespace Zantor
