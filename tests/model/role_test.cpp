/*
 * Checks how roles gather charge for their skill cards, and how pets block and leave the board. A
 * deed raises roleChargeProgress through one of the Add methods; once the limit is reached, the
 * charge turns into a card, provided that the owner is on turn, is not resting and does not hold
 * the card yet. The control object takes its turn state from the stored game data, so a test picks
 * the moment by assigning a field. The pet tests write the pet's square into the player and call
 * the service directly.
 */
#include "game/model/PetBarrierService.h"
#include "game/model/RoleChargeUtil.h"
#include "support/ModelTest.h"

namespace Zantor {
namespace {

// The turn's state is what the test writes down.
struct ToldState : GameControlMgr {
    // Reads the stored field on each call, so assigning state.playGameProcedure takes effect at
    // once.
    PlayGameProcedure GetCurrentState() const override { return GameControlData()->playGameProcedure; }
};

class ChargeTest : public ModelTestWith<ToldState> {
protected:
    ChargeTest() {
        // A limit list is indexed by skill use: 10 for the first card, then 12.
        for (int role = 1; role <= 4; ++role) SetLimits(role, "10,12");
        Seat({1, 2, 3, 4});
        state.playGameProcedure = PlayGameProcedure::WaitMovePiece;
    }
    static void SetLimits(int role, const std::string& limits) {
        RoleItem& item = Row(&ConfigMgr::mRoleList, role);
        item.charge = limits;
        // With these two blank the limit comes from charge, whatever number of players the game
        // started with.
        item.charge2 = item.charge3 = "";
    }
    Player Role(int role) { return players.GetPlayerDataByRoleId(role); }
};

TEST_F(ChargeTest, EachRoleLivesByItsOwnDeeds) {
    for (int role = 1; role <= 4; ++role) {
        auto player = Role(role);
        state.curPlayerIndex = player->index;
        // Progress is zeroed before each deed, so the return value is that deed's gain alone.
        // Gains stay below the limit of 10, otherwise part of the charge would be spent on a card.
        auto gain = [&](auto deed) {
            player->roleChargeProgress = 0;
            deed();
            return player->roleChargeProgress;
        };
        using Charge = RoleChargeUtil;
        EXPECT_EQ(gain([&] { Charge::AddMoveCharge(player, 7, true); }), role == 1 ? 7 : 0);
        EXPECT_EQ(gain([&] { Charge::AddMoveCharge(player, 7, false); }), 0);
        // The comparison yields true or false, which stands for a gain of 1 or 0.
        EXPECT_EQ(gain([&] { Charge::AddUseCardCharge(player, 5); }), role == 4);
        // Card 1004 is role 4's own skill card, and using it earns nothing even for that role.
        EXPECT_EQ(gain([&] { Charge::AddUseCardCharge(player, 1004); }), 0);
        EXPECT_EQ(gain([&] { Charge::AddBuyOrUpgradeCharge(player); }), role == 3);
        EXPECT_EQ(gain([&] { Charge::AddRentCharge(player); }), role == 2);
        // role % 4 + 1 names the next role, and 4 wraps round to 1. The two calls swap the sides
        // of the purchase: role 2 gains on either one.
        EXPECT_EQ(gain([&] { Charge::AddForcedPurchaseCharge(player, Role(role % 4 + 1)); }), role == 2);
        EXPECT_EQ(gain([&] { Charge::AddForcedPurchaseCharge(Role(role % 4 + 1), player); }), role == 2);
        EXPECT_EQ(gain([&] { Charge::AddBombDuckSpecialTrapTriggerCharge(role); }), role == 2);
        // A fifth of the limit of 10 is 2, for each role.
        EXPECT_EQ(gain([&] { Charge::AddChargePercent(player, 0.2f); }), 2);
        state.curPlayerIndex = (player->index + 1) % 4;
        EXPECT_EQ(gain([&] { Charge::AddBuyOrUpgradeCharge(player); }), 0) << "not in his turn";
    }
}

TEST_F(ChargeTest, AFullChargeBecomesTheCardInTheOwnersTurn) {
    auto frog = Role(1);
    state.curPlayerIndex = 1;
    // 13 is above the limit of 10, but another seat is on turn, so the charge just waits. The next
    // two attempts fail for a rest and for the RestRound state.
    RoleChargeUtil::AddMoveCharge(frog, 13, true);
    EXPECT_FALSE(RoleChargeUtil::TryConvertPendingChargeForCurrentPlayer());
    state.curPlayerIndex = 0;
    frog->restRoundByEvent = 1;
    EXPECT_FALSE(RoleChargeUtil::TryConvertPendingChargeForCurrentPlayer());
    frog->restRoundByEvent = 0;
    state.playGameProcedure = PlayGameProcedure::RestRound;
    EXPECT_FALSE(RoleChargeUtil::TryConvertPendingChargeForCurrentPlayer());
    state.playGameProcedure = PlayGameProcedure::EnterRound;
    EXPECT_TRUE(RoleChargeUtil::TryConvertPendingChargeForCurrentPlayer());
    // The limit is subtracted and the surplus kept, 13 - 10 = 3. The next limit is then the second
    // entry.
    EXPECT_EQ(frog->roleChargeProgress, 3);
    EXPECT_EQ(RoleChargeUtil::GetChargeLimit(frog), 12);
    EXPECT_TRUE(frog->FinanceService().HasCard(1001));

    // While the card is held the charge waits; it converts at once when it fills up at the right moment.
    state.playGameProcedure = PlayGameProcedure::WaitUsePropOrThrowDice;
    RoleChargeUtil::AddMoveCharge(frog, 10, true);
    // 3 + 10 = 13 reaches the limit of 12, yet nothing is taken off while the card is held.
    EXPECT_EQ(frog->roleChargeProgress, 13);
    EXPECT_TRUE(HasLogged("[RoleCharge] Skill card already exists. roleId=1, cardId=1001"));
    frog->FinanceService().ConsumeCardForUse(1001, 1);
    RoleChargeUtil::AddMoveCharge(frog, 1, true);
    // Using up the card converts nothing by itself. The next added step brings 14, and 14 - 12
    // leaves 2.
    EXPECT_EQ(frog->roleChargeProgress, 2);
    EXPECT_EQ(frog->roleSkillUseCount, 2);
}

TEST_F(ChargeTest, LimitsBySkillUseAndPlayers) {
    auto duck = Role(2);
    SetLimits(2, "8");
    Row(&ConfigMgr::mRoleList, 2).charge2 = "20";
    EXPECT_EQ(RoleChargeUtil::GetChargeLimit(duck), 8);
    duck->bombDuckNextChargeDoubleLinePenalty = true;
    EXPECT_EQ(RoleChargeUtil::GetChargeLimit(duck), 13);
    // The penalty lifts the limit from 8 to 13, and the conversion spends exactly 13. It also
    // clears the penalty, so the limit is 8 again.
    duck->roleChargeProgress = 13;
    state.curPlayerIndex = 1;
    EXPECT_TRUE(RoleChargeUtil::TryConvertPendingChargeForCurrentPlayer());
    EXPECT_EQ(duck->roleChargeProgress, 0);
    EXPECT_EQ(RoleChargeUtil::GetChargeLimit(duck), 8);
    // A game started by two players reads charge2 instead.
    state.startPlayerCount = 2;
    EXPECT_EQ(RoleChargeUtil::GetChargeLimit(duck), 20);

    // Without a limit the role gathers no charge at all, neither by steps nor by percentage.
    SetLimits(1, "");
    RoleChargeUtil::AddMoveCharge(Role(1), 5, true);
    RoleChargeUtil::AddChargePercent(Role(1), 1);
    EXPECT_EQ(Role(1)->roleChargeProgress, 0);
}

TEST_F(ChargeTest, SkillCardsNeverLeave) {
    // A role's skill card is bound to that role: it can neither be given away nor held by another.
    // Ordinary cards such as 5 are free to move.
    EXPECT_FALSE(RoleChargeUtil::CanCardLeavePlayer(Role(1), 1001));
    EXPECT_TRUE(RoleChargeUtil::CanCardLeavePlayer(Role(1), 5));
    EXPECT_FALSE(RoleChargeUtil::CanPlayerOwnRoleSkillCard(Role(1), 1002));
    EXPECT_TRUE(RoleChargeUtil::CanPlayerOwnRoleSkillCard(Role(1), 1001));
    EXPECT_TRUE(RoleChargeUtil::CanPlayerOwnRoleSkillCard(Role(1), 5));
    EXPECT_FALSE(RoleChargeUtil::CanPlayerOwnRoleSkillCard(nullptr, 1001));
}

class PetTest : public ModelTest {
protected:
    PetTest() { Seat({1, 2, 3}); }
    void PutPet(int seat, int square) {
        save->playerDatas[seat]->hasPetBarrier = true;
        save->playerDatas[seat]->petBarrierPos = square;
    }
};

TEST_F(PetTest, StopsOthersOnItsSquare) {
    auto mover = save->playerDatas[0];
    mover->curPos = 34;
    PutPet(1, 1);
    PutPet(0, 35);
    struct {
        int steps;
        bool clockwise;
        // From 34 the pet on square 1 is three steps ahead across the wrap, so 8 becomes 3, while
        // the mover's own pet on 35 is ignored. The other way it lies 33 steps off, which cuts 40
        // to 33. Zero and negative counts come back unchanged.
        int got;
    } cases[] = {{8, true, 3},    {3, true, 3},    {2, true, 2}, {8, false, 8},
                 {33, false, 33}, {40, false, 33}, {0, true, 0}, {-4, true, -4}};
    for (auto& [steps, clockwise, got] : cases)
        EXPECT_EQ(PetBarrierService::ClampMoveSteps(mover, steps, clockwise), got) << steps << clockwise;
    EXPECT_EQ(PetBarrierService::GetBehindSquare(0, false), 35);
    EXPECT_EQ(PetBarrierService::GetBehindSquare(0, true), 35);
}

TEST_F(PetTest, VanishesUnderWhoeverStopsThere) {
    PutPet(0, 5);
    PutPet(1, 5);
    Heard<PlotInfoChange> heard;
    // Two pets share the square, and just the one that belongs to somebody else is taken.
    EXPECT_TRUE(PetBarrierService::ConsumeAt(save->playerDatas[0], 5));
    EXPECT_TRUE(save->playerDatas[0]->hasPetBarrier);
    EXPECT_FALSE(save->playerDatas[1]->hasPetBarrier);
    EXPECT_FALSE(PetBarrierService::ConsumeAt(save->playerDatas[0], 5)) << "one's own pet stays";
    PutPet(1, 5);
    // ClearAt asks for no mover, so it removes both pets here, with a single event for the square.
    EXPECT_TRUE(PetBarrierService::ClearAt(5));
    EXPECT_FALSE(PetBarrierService::HasPetAt(5));
    EXPECT_FALSE(PetBarrierService::ClearAt(5));
    EXPECT_EQ(heard.Count(), 2u);
}

}  // namespace
}  // namespace Zantor
