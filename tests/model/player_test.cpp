/*
 * Covers the per-player record, the list of seats and the services made for each seat. PlayerTest
 * seats two roles, writes fields straight into the records, calls one method and reads the fields
 * back. SeatsTest builds its own seatings, then binds, fills, removes or resumes seats and checks
 * that each index still equals the position in save->playerDatas. Both fixtures work on the save
 * and state objects of the base class. Comparisons through WriteJson look at a whole object at
 * once, so they notice a field that was reset or kept by mistake as long as it is written out.
 */
#include "cards/PlayerCardService.h"
#include "engine/core/Json.h"
#include "support/ModelTest.h"

namespace Zantor {
namespace {

using testing::ElementsAre;

class PlayerTest : public ModelTest {
protected:
    Player player = Seat({RoleId::JumpFrog, RoleId::BombDuck})[0];
    // Members are initialised in the order they are declared, so Seat has already filled
    // playerDatas when index 1 is read. Swapping the two declarations would read the list too
    // early.
    Player other = save->playerDatas[1];
};

TEST_F(PlayerTest, ANewSeatKeepsOnlyWhatOutlivesIt) {
    // The separators are mixed, one full-width and one ASCII semicolon. The cash expected below is
    // 3000, so the full-width one must end the first number too.
    Set("startCash", "3000；4000;5000");
    player->isBot = true;
    player->occurredRandomEventIds = {7};
    player->dice1 = 3;
    player->nextPos = 9;
    player->IsPassedStart = true;
    player->petBarrierPos = 4;
    player->BuffActorId = 12;
    player->totalMoveStep = 40;
    player->cards = {{1, 1}};
    // Init clears the cards, the step total, the pet square and the buff actor, but leaves the bot
    // flag, the events already seen, the first die, nextPos and IsPassedStart as they were.
    player->Init(2);

    PlayerData expected;
    // Both numbers start as the seat number. They part later: when a lower seat is removed, index
    // moves down and fixedIndex stays.
    expected.fixedIndex = expected.index = 2;
    expected.cash = 3000;
    expected.isBot = true;
    expected.occurredRandomEventIds = {7};
    expected.dice1 = 3;
    expected.nextPos = 9;
    expected.IsPassedStart = true;
    EXPECT_EQ(engine::WriteJson(*player), engine::WriteJson(expected));
    EXPECT_EQ(player->petBarrierPos, -1);
    EXPECT_EQ(player->BuffActorId, -1);
}

TEST_F(PlayerTest, RestsRunSideBySide) {
    player->needStayPrisonRound = 1;
    player->restRoundByDaoDan = 2;
    player->isExtraRound = true;
    // Rests overlap instead of adding up: 1 round of prison and 2 of the other rest keep the
    // player out for 2 rounds, not 3.
    EXPECT_EQ(player->TotalRestRound(true), 2);
    // One call takes a round off each running rest. The counts are logged before the subtraction,
    // so the log says 1 and 2 while the fields end at 0 and 1.
    player->SkipRound();
    EXPECT_TRUE(HasLogged("跳过回合  还需待在监狱的回合数：1"));
    EXPECT_TRUE(HasLogged("跳过回合  还需导弹休息的回合数：2"));
    EXPECT_FALSE(player->isExtraRound);
    EXPECT_EQ(player->needStayPrisonRound, 0);
    EXPECT_EQ(player->restRoundByDaoDan, 1);

    player->needStayPrisonRound = 3;
    EXPECT_EQ(player->TotalRestRound(true), 3);
    // Passing false leaves prison out of the maximum, so the other rest with its 1 remaining round
    // decides.
    EXPECT_EQ(player->TotalRestRound(false), 1);
    player->ClearRestRound();
    EXPECT_EQ(player->TotalRestRound(true), 0);
}

TEST_F(PlayerTest, AnEffectCoversThisTurnAndEndsAtItsLastTurnBegin) {
    player->FanZhuanRound = 2;
    player->FreePassRound = 3;
    player->chaFengRound = 1;
    player->UsedMoveCardThisRound = true;
    // Counters behave differently at a turn begin: FanZhuanRound goes from 2 to 1, while
    // FreePassRound drops from 3 straight to 0. The mark for a used move card is lifted as well.
    player->EnterRound();
    EXPECT_EQ(player->FanZhuanRound, 1);
    EXPECT_EQ(player->FreePassRound, 0);
    EXPECT_EQ(player->chaFengRound, 0);
    EXPECT_FALSE(player->IsMoveCardBlocked());
    player->EnterRound();
    // The counter is already 0 here, so this extra call shows that it does not go below zero.
    player->EnterRound();
    EXPECT_EQ(player->FanZhuanRound, 0);
}

TEST_F(PlayerTest, MisfortuneLastsFourTurnEndsAfterTheOneItCameIn) {
    player->ApplyMisfortune(0);
    int turnEnds = 0;
    // The turn end of the round in which the misfortune arrived is free, then four more count
    // down, which makes five ticks. The loop relies on the counter reaching 0 to finish.
    for (; player->misfortuneRemainRound > 0; ++turnEnds) player->TickMisfortuneOnTurnEnd();
    EXPECT_EQ(turnEnds, 5);
    EXPECT_EQ(player->misfortuneTollIncreasePercent, 0);
}

TEST_F(PlayerTest, MisfortuneRaisesTollsAndRoundsUp) {
    // Without remaining rounds the toll passes through unchanged.
    EXPECT_EQ(player->ApplyMisfortuneToToll(101), 101);
    player->misfortuneRemainRound = 1;  // a percent of 0 counts as 30
    struct {
        int toll, paid;
    } cases[] = {{101, 132}, {100, 130}, {0, 0}, {-5, -5}, {2147483647, 2147483647}};
    for (auto& [toll, paid] : cases) EXPECT_EQ(player->ApplyMisfortuneToToll(toll), paid) << toll;
}

TEST_F(PlayerTest, PassingMisfortuneOnCostsOneRound) {
    EXPECT_FALSE(player->TryTransferMisfortuneTo(other));
    player->ApplyMisfortune(50);
    EXPECT_FALSE(player->TryTransferMisfortuneTo(player));
    EXPECT_FALSE(player->TryTransferMisfortuneTo(nullptr));
    EXPECT_TRUE(player->TryTransferMisfortuneTo(other));
    EXPECT_EQ(player->misfortuneRemainRound, 0);
    // A new misfortune holds 4 rounds and handing it on costs one, so the receiver gets 3. The
    // percentage travels along unchanged.
    EXPECT_EQ(other->misfortuneRemainRound, 3);
    EXPECT_EQ(other->misfortuneTollIncreasePercent, 50);

    player->ApplyMisfortune(50);
    EXPECT_FALSE(player->TryTransferMisfortuneTo(other)) << "one misfortune is enough";
    player->misfortuneRemainRound = 0;
    // With one round left the cost uses up the rest, 1 - 1 = 0. The transfer still reports success
    // because the giver is rid of it, but the receiver ends with no rounds and no percentage.
    other->misfortuneRemainRound = 1;
    EXPECT_TRUE(other->TryTransferMisfortuneTo(player));
    EXPECT_EQ(player->misfortuneRemainRound, 0);
    EXPECT_EQ(player->misfortuneTollIncreasePercent, 0);
}

TEST_F(PlayerTest, ANewGameKeepsTheDice) {
    Set("startRate", "8");
    state.diceIds = {11, 12};
    state.bankruptBombDuckSkillUseCount = 2;
    state.seatTurnStage = SeatTurnStage::Due;
    state.goBrokePlayers = {other};
    state.completedGuides = {1};
    RandomEvent once;
    once.id = 5;
    once.noRepeat = 1;
    RandomEvent often;
    often.id = 6;
    // Both events are recorded, but just the one with noRepeat set is blocked afterwards.
    for (auto* event : {&once, &often}) state.RecordNoRepeatEvent(event);
    EXPECT_FALSE(state.CanTriggerRandomEvent(&once));
    EXPECT_TRUE(state.CanTriggerRandomEvent(&often));
    EXPECT_FALSE(state.CanTriggerRandomEvent(nullptr));

    state.Reset();
    // The expected object starts from defaults and names what differs after Reset: the rate read
    // from startRate, the price index of 100, and the two values that survive, the dice ids and
    // the skill count.
    GameControlData expected;
    expected.robotCount = 0;
    expected.curRate = 8;
    expected.priceIndex = 100;
    expected.diceIds = {11, 12};
    expected.bankruptBombDuckSkillUseCount = 2;
    EXPECT_EQ(engine::WriteJson(state), engine::WriteJson(expected));
}

class SeatsTest : public ModelTest {
protected:
    std::vector<int> Roles() const {
        std::vector<int> roles;
        for (auto& player : save->playerDatas) roles.push_back(player->roleId);
        return roles;
    }
    // Other code finds a player by position, so index must be renumbered whenever the list
    // changes.
    void ExpectSeatsInOrder() const {
        for (std::size_t i = 0; i < save->playerDatas.size(); ++i)
            EXPECT_EQ(save->playerDatas[i]->index, static_cast<int>(i));
    }
};

TEST_F(SeatsTest, TheSeatBeingBoundIsAddedOnce) {
    Heard<AddPlayerEvent> heard;
    // AddPlayer takes the seat number from curPlayerIndex. The second call finds that seat already
    // there, so it adds nothing and sends no event.
    state.curPlayerIndex = 1;
    players.AddPlayer();
    players.AddPlayer();
    EXPECT_EQ(save->playerDatas.size(), 1u);
    ASSERT_EQ(heard.Count(), 1u);
    EXPECT_EQ(heard.events[0].index, 1);
    EXPECT_EQ(players.PlayerCount(), 0) << "a seat without a role is not a player yet";
}

TEST_F(SeatsTest, BotsTakeTheFreeSeats) {
    struct {
        std::vector<int> people;
        int bots;
        // With people {1, 0, 3} and two bots, the first bot takes the empty middle seat with role
        // 2 and the second is appended with role 4. Three bots for {1, 2, 4} yield one, since a
        // single role is free. Counts of 0 and -1 add none.
        std::vector<int> roles;
    } cases[] = {{{1, 0, 3}, 2, {1, 3, 2, 4}}, {{1, 2, 4}, 3, {1, 2, 4, 3}}, {{2}, 0, {2}}, {{2}, -1, {2}}};
    for (auto& [people, bots, roles] : cases) {
        players.ResetPlayerData();
        Seat(people);
        state.robotCount = bots;
        players.FillEmptySeatsWithBots();
        EXPECT_EQ(Roles(), roles);
        EXPECT_EQ(state.curPlayerIndex, static_cast<int>(roles.size()) - 1);
        ExpectSeatsInOrder();
    }
}

TEST_F(SeatsTest, FourBotsSitInAnyOrder) {
    std::vector<std::vector<int>> seen;
    for (int game = 0; game < 20; ++game) {
        players.ResetPlayerData();
        state.robotCount = 4;
        players.FillEmptySeatsWithBots();
        seen.push_back(Roles());
        EXPECT_THAT(Roles(), testing::UnorderedElementsAre(1, 2, 3, 4));
    }
    // There are 24 orders of four roles. If they are equally likely, twenty identical games in a
    // row are practically impossible, so a fixed order shows up here.
    EXPECT_GT(std::count_if(seen.begin(), seen.end(), [&](auto& roles) { return roles != seen[0]; }), 0);
}

TEST_F(SeatsTest, RemovingASeatClosesTheGap) {
    auto seated = Seat({4, 3, 2, 1});
    Heard<RemovePlayer> heard;
    seated[1]->hasPetBarrier = true;
    seated[1]->bombDuckSkillUseCount = 3;
    // There is no seat 7, so this call changes nothing and sends no event, which is why one event
    // is counted below.
    players.RemovePlayer(7);
    players.RemovePlayer(1);
    EXPECT_EQ(Roles(), (std::vector{4, 2, 1}));
    ExpectSeatsInOrder();
    EXPECT_EQ(seated[3]->fixedIndex, 3);
    EXPECT_FALSE(seated[1]->hasPetBarrier);
    // The leaving player's skill count is copied into the game state, where it outlives the seat.
    EXPECT_EQ(state.bankruptBombDuckSkillUseCount, 3);
    ASSERT_EQ(heard.Count(), 1u);
    EXPECT_EQ(heard.events[0].index, 1);
    // The services are looked up by role id here and go away with the seat; a failed lookup
    // returns null and logs it.
    EXPECT_EQ(PlayerServiceManager::Instance().GetFinanceService(3), nullptr);
    EXPECT_TRUE(HasLogged("FinanceService not found for player 3"));
}

// Two seats without a role look alike: the one that was given up goes.
TEST_F(SeatsTest, RemovesTheVerySeat) {
    auto seated = Seat({0, 0, 1});
    players.RemovePlayer(1);
    // Comparing roles could not tell the two empty seats apart, so the entries themselves are
    // compared.
    EXPECT_EQ(save->playerDatas, (std::vector{seated[0], seated[2]}));
}

TEST_F(SeatsTest, AnEliminatedPlayerCanStillBePaid) {
    auto seated = Seat({1, 2, 3});
    players.RemovePlayer(1);
    seated[1]->FinanceService().AddCash(10);
    state.goBrokePlayers = {seated[1]};
    EXPECT_EQ(control.GetPlayerDataByRoleIdIncludingGoBroke(2), seated[1]);
}

TEST_F(SeatsTest, StartingCardsComeByRoleAndSeat) {
    // Both commas and semicolons separate entries. The unknown card 999 and the skill card 1002
    // are logged and skipped, and reading goes on to card 3.
    Row(&ConfigMgr::mRoleList, 2).defaultCards2 = "5,999;1002,3";
    auto seated = Seat({1, 2});
    players.GiveDefaultCards();
    std::vector<int> cards;
    for (auto& held : seated[1]->cards) cards.push_back(held.id);
    EXPECT_THAT(cards, ElementsAre(5, 3));
    EXPECT_TRUE(HasLogged("Role 2 defaultCards2 has invalid prop card: 999"));
    EXPECT_TRUE(HasLogged("Role 2 defaultCards2 has invalid prop card: 1002"));
}

// The tutorial asks for a card in the first turn.
TEST_F(SeatsTest, SomeStartingCardCanBeUsedAtOnce) {
    std::vector roles{1, 2, 3, 4};
    for (int seating = 0; seating < 4; ++seating) {
        save->playerDatas.clear();
        const auto seated = Seat(roles);
        players.GiveDefaultCards();
        for (auto& player : seated)
            EXPECT_TRUE(player->CardService().HasUsableRoundAction())
                << "role " << player->roleId << ", seat " << player->index;
        // Shifting the roles by one each time brings every role to every seat once, 16 pairs in
        // four seatings.
        std::ranges::rotate(roles, roles.begin() + 1);
    }
}

TEST_F(SeatsTest, ResumingMakesOneSetOfServices) {
    auto seated = Seat({1, 2});
    auto& before = seated[0]->FinanceService();
    seated[0]->hasPetBarrier = true;
    seated[0]->petBarrierPos = 20;
    seated[1]->curPos = 5;
    // Just the plot's owner field is set. Initialize has to rebuild the player's plot list from
    // it, and each square's list of standing roles from curPos.
    plots.GetPlotData(3)->owner = 1;
    PlayerServiceManager::Instance().Initialize(save->playerDatas);
    EXPECT_NE(&seated[0]->FinanceService(), &before);
    EXPECT_EQ(&seated[0]->FinanceService(), PlayerServiceManager::Instance().GetFinanceServiceByIndex(0));
    // The stored square 20 is discarded: the owner stands on 0, and one step back on the ring of
    // 36 squares is 35.
    EXPECT_EQ(seated[0]->petBarrierPos, 35) << "behind its owner";
    EXPECT_THAT(seated[0]->plots, ElementsAre(3));
    EXPECT_THAT(plots.GetPlotData(5)->playerRoles, ElementsAre(2));
    EXPECT_EQ(PlayerServiceManager::Instance().GetAllCardServices().size(), 2u);
}

}  // namespace
}  // namespace Zantor
