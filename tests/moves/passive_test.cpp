#include "game/GameUtil_Cards.h"
#include "game/model/RolePassiveUtil.h"
#include "MoveTest.h"

namespace Zantor {
namespace {

using Util = RolePassiveUtil;

class PassiveTest : public MoveTest {
protected:
    std::vector<Player> all = Seat({Frog, Duck, Octopus, Rabbit});
    Player frog = all[0], duck = all[1], octopus = all[2], rabbit = all[3];

    void Chance(int role, const std::string& passive) { Row(&ConfigMgr::mRoleList, role).passive = passive; }
};

TEST_F(PassiveTest, MissesRaiseTheChance) {
    const struct {
        const char* name;
        const char* chances;
        int round, misses;
        bool guaranteed, fires;
        int missesAfter;
    } cases[] = {
        {"never", "0", 2, 0, false, false, 0},
        {"never, not even guaranteed", "0", 2, 0, true, false, 0},
        {"always", "150", 2, 3, false, true, 0},
        {"after two misses", "0,0,100", 2, 2, false, true, 0},
        {"the last one counts on", "0,100", 2, 9, false, true, 0},
        {"guaranteed", "1", 2, 4, true, true, 4},
        {"in the first turn", "100", 1, 0, false, false, 1},
        {"in the first turn, guaranteed", "100", 1, 0, true, false, 1},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.name);
        Chance(Frog, c.chances);
        state.curRound = c.round;
        frog->rolePassiveFailTimes = c.misses;
        frog->nextPassiveMustTrigger = c.guaranteed;
        EXPECT_EQ(Util::TryTriggerJumpFrogPassive(frog), c.fires);
        EXPECT_EQ(frog->rolePassiveFailTimes, c.missesAfter);
        EXPECT_EQ(frog->nextPassiveMustTrigger, c.guaranteed && !c.fires);
        StepFor(0.1);
    }
}

TEST_F(PassiveTest, ARollNotMadeIsNoMiss) {
    for (int role : {Frog, Duck, Octopus, Rabbit}) Chance(role, "1");
    BeginTurn(octopus);
    frog->GuanXingRound = 1;
    Plot(5)->isHasLuZhang = true;
    Give(octopus, {7, 8});
    Plot(8)->level = 4;
    EXPECT_FALSE(Util::TryTriggerJumpFrogPassive(frog) || Util::TryTriggerJumpFrogPassive(rabbit));
    EXPECT_FALSE(Util::TryPlaceBombDuckDilei(duck, Plot(5)));
    for (int square : {1, 7, 8})
        EXPECT_FALSE(Util::TryTriggerCrazyOctopusPassive(octopus, Plot(square), true, true));
    BeginTurn(frog);
    Plot(8)->level = 1;
    EXPECT_FALSE(Util::TryTriggerCrazyOctopusPassive(octopus, Plot(8), true, true));
    for (auto& player : all) EXPECT_EQ(player->rolePassiveFailTimes, 0);
}

TEST_F(PassiveTest, WhatTheyDo) {
    for (int role : {Frog, Duck, Octopus, Rabbit}) Chance(role, "100");
    EXPECT_TRUE(Util::TryPlaceBombDuckDilei(duck, Plot(5)));
    EXPECT_EQ(Plot(5)->bombDuckDileiOwnerRoleId, Duck);

    Give(octopus, {8}, 3);
    BeginTurn(octopus);
    EXPECT_TRUE(Util::TryTriggerCrazyOctopusPassive(octopus, Plot(8), true, true));
    EXPECT_EQ(Plot(8)->level, 4);
    EXPECT_EQ(octopus->crazyOctopusPassiveVersion, 1);

    rabbit->cards.clear();
    EXPECT_TRUE(Util::TryGrantHackerRabbitRandomCard(rabbit, false));
    EXPECT_EQ(rabbit->FinanceService().GetCardCount(), 1);
    ASSERT_TRUE(GameSaveMgr::Instance()->LoadGameData());
    EXPECT_EQ(GameSaveMgr::Instance()->gameSave->playerDatas[rabbit->index]->cards.size(), 1u);
}

// The guarantee of the card that gave it is kept for a hand that has room.
TEST_F(PassiveTest, AFullHandKeepsTheGuarantee) {
    Chance(Rabbit, "0");
    rabbit->nextPassiveMustTrigger = true;
    rabbit->cards = {{1, 50}};
    EXPECT_FALSE(Util::TryGrantHackerRabbitRandomCard(rabbit, true));
    EXPECT_TRUE(rabbit->nextPassiveMustTrigger);
    rabbit->cards.clear();
    EXPECT_TRUE(Util::TryGrantHackerRabbitRandomCard(rabbit, true));
    EXPECT_FALSE(rabbit->nextPassiveMustTrigger);
}

}  // namespace
}  // namespace Zantor
