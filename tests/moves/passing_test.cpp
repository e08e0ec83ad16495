#include "engine/core/Preferences.h"
#include "foundation/PrefsName.h"
#include "MoveTest.h"
#include "ui/panels/cards/UIBaoZhaParam.h"

namespace Zantor {
namespace {

using testing::ElementsAre;

class PassingTest : public MoveTest {
protected:
    std::vector<Player> all = Seat({Octopus, Duck, Rabbit, Frog});
    Player player = all.front();
    PlayerMovementService& moves = player->MovementService();
};

TEST_F(PassingTest, TheFirstTrapStopsAMove) {
    const struct {
        const char* name;
        std::vector<std::pair<int, bool PlotData::*>> traps;
        int pet;  // of another player; -1 for none
        int to;
        bool PlayerData::* active;
    } cases[] = {
        {"none", {}, -1, 18, nullptr},
        {"where it started", {{10, &PlotData::isHasLuZhang}}, -1, 18, nullptr},
        {"a road block", {{12, &PlotData::isHasLuZhang}}, -1, 12, &PlayerData::activeLuZhang},
        {"at the very end", {{18, &PlotData::isHasBanDao}}, -1, 18, &PlayerData::activeBanDao},
        {"two on one square",
         {{13, &PlotData::isHasZhaYaoBao}, {13, &PlotData::isHasBanDao}},
         -1,
         13,
         &PlayerData::activeBanDao},
        {"the nearer one",
         {{15, &PlotData::isHasLuZhang}, {14, &PlotData::isHasZhaYaoBao}},
         -1,
         14,
         &PlayerData::activeZhaYaoBao},
        {"a pet before a trap", {{13, &PlotData::isHasBanDao}}, 13, 13, &PlayerData::activeLuZhang},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.name);
        plots.ResetPlotData();
        for (auto& [square, trap] : c.traps) (*Plot(square)).*trap = true;
        all[1]->hasPetBarrier = c.pet >= 0;
        all[1]->petBarrierPos = c.pet;
        Place(player, 10);
        player->SuperSkipRemainRound = 2;
        Roll(player, 4, 4);
        EXPECT_EQ(player->nextPos, c.to);
        EXPECT_EQ(player->curMoveStep, c.to - 10);
        int active = 0, left = 0;
        for (auto flag :
             {&PlayerData::activeLuZhang, &PlayerData::activeBanDao, &PlayerData::activeZhaYaoBao})
            active += (*player).*flag;
        EXPECT_EQ(active, c.active != nullptr);
        if (c.active) EXPECT_TRUE((*player).*c.active);
        for (auto& [square, trap] : c.traps) left += (*Plot(square)).*trap;
        EXPECT_EQ(left, static_cast<int>(c.traps.size()) - (c.active && c.pet < 0));
        EXPECT_EQ(player->SuperSkipRemainRound, c.active ? 0 : 2);
    }
}

TEST_F(PassingTest, PassingTheCardShopIsTheirChoice) {
    Place(player, 16);
    Roll(player, 2, 3);
    EXPECT_TRUE(player->IsPassedCardShop);
    engine::GamePreferences::SetBool(PrefsName::passoOpenCardShop, false);
    moves.ChangeToWaitMovePieceAfterPassCardShop();
    EXPECT_FALSE(player->IsPassedCardShop);
    EXPECT_TRUE(control.Has(PlayGameProcedure::WaitMovePiece));
    Roll(player, 2, 3);
    EXPECT_FALSE(player->IsPassedCardShop);
    engine::GamePreferences::SetBool(PrefsName::passoOpenCardShop, true);
}

// Once for each pass, when the turn is about to end.
TEST_F(PassingTest, EveryPassOfTheStartIsPaid) {
    Set("passStartReward", "200,0;300,0");
    Place(player, 33);
    BeginTurn(player);
    player->cash = 0;
    player->FreePassRound = 1;
    Roll(player, 1, 2);  // onto the start, and from there once round the board
    moves.PutdownPiece();
    EXPECT_EQ(player->curPos, 0);
    EXPECT_TRUE(moves.PassStartRewardLandedOnStart());
    EXPECT_EQ(control.ended, 0);
    EXPECT_TRUE(StepUntil(2, [&] { return control.ended > 0; }));
    EXPECT_EQ(player->cash, 200);

    BeginTurn(player);
    moves.SetNextPosByCurrentDirection(36);
    PutDown(player);
    EXPECT_EQ(player->cash, 500);
    EXPECT_EQ(player->passStartRewardCount, 2);
}

TEST_F(PassingTest, ACollisionHitsEverybodyOnTheWayOnce) {
    Place(player, 10);
    Place(all[1], 11);
    Place(all[2], 14);
    Place(all[3], 15);
    player->nextMoveCollisionRestRound = 2;
    BeginTurn(player);
    Roll(player, 2, 2);
    moves.PutdownPiece();
    auto param = Shown<UIBaoZhaParam>("UIBaoZha");
    ASSERT_TRUE(param);
    EXPECT_THAT(param->damagePlayers, ElementsAre(all[1], all[2]));
    EXPECT_EQ(player->curPos, 10);  // the piece is settled when the panel has closed
    EXPECT_TRUE(StepUntil(2, [&] { return control.IsOver(); }));
    EXPECT_EQ(player->curPos, 14);
    EXPECT_EQ(all[1]->restRoundByEvent, 2);
    EXPECT_EQ(all[2]->restRoundByEvent, 2);
    EXPECT_EQ(all[3]->restRoundByEvent, 0);
    EXPECT_EQ(player->nextMoveCollisionRestRound, 0);
}

// It goes to the first on the way who has none, and no later move of the turn changes that.
TEST_F(PassingTest, MisfortunePassesOn) {
    Place(player, 10);
    Place(all[1], 11);
    Place(all[2], 12);
    Place(all[3], 20);
    all[1]->misfortuneRemainRound = 1;
    player->misfortuneRemainRound = 3;
    BeginTurn(player);
    Roll(player, 3, 2);
    control.CurPlayerData()->FreePassRound = 1;
    moves.PutdownPiece();
    EXPECT_TRUE(moves.HasPendingMisfortuneTransferAfterDestination());
    moves.SetNextPosByCurrentDirection(21);
    moves.PutdownPiece();
    EXPECT_TRUE(StepUntil(2, [&] { return control.ended > 0; }));
    EXPECT_EQ(player->misfortuneRemainRound, 0);
    EXPECT_GT(all[2]->misfortuneRemainRound, 0);
    EXPECT_EQ(all[3]->misfortuneRemainRound, 0);
}

}  // namespace
}  // namespace Zantor
