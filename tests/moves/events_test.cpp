// What random events do, without anything that is seen of them. The frog stands on the event square beside
// the first street (squares 1 to 3).
#include "engine/core/EnumName.h"
#include "game/GameUtil_Cards.h"
#include "game/model/GameControlData.h"
#include "MoveTest.h"
#include "ui/panels/events/EventEffect.h"

namespace Zantor {
namespace {

using enum RandomEventType;

constexpr int EventSquare = 4;

class EventRules : public MoveTest {
protected:
    EventRules() {
        Seat({Frog, Duck, Octopus, Rabbit});
        frog = Who(Frog);
        for (auto& player : save->playerDatas) Place(player, EventSquare + 4 * player->index);
        BeginTurn(frog);
    }

    Player Who(int role) { return players.GetPlayerDataByRoleId(role); }

    // Until the turn goes on.
    std::shared_ptr<EventEffect> Meet(RandomEventType type, int param = -1) {
        BeginTurn(frog);
        RandomEvent event = *EventEffect::Find(static_cast<int>(type));
        if (param >= 0) event.param = param;
        const auto effect = EventEffect::Begin(event);
        effect->Finish();
        EXPECT_TRUE(StepUntil(5, [this] {
            return control.ended + static_cast<int>(control.states.size()) > 0;
        })) << engine::EnumName(type);
        return effect;
    }
    bool HasToMove() const { return control.Has(PlayGameProcedure::WaitMovePiece) && control.ended == 0; }

    Player frog;
};

TEST_F(EventRules, MoneyComesAndGoes) {
    using Money = std::vector<int>;
    struct Case {
        RandomEventType event;
        int param;
        Money cash, after;
        Money invest = {0, 0, 0, 0}, investAfter = {0, 0, 0, 0};
    };
    const Case cases[] = {
        {IllegalFundraising, 0, {10, 0, 150, 900}, {360, 0, 0, 700}},
        {IllegalFundraising, 0, {10, 0, 0, 0}, {10, 0, 0, 0}},
        {ShiJinBuMei, 300, {10, 1, 2, 3}, {310, 1, 2, 3}},
        {CharityDonation, 301, {1000, 70, 90, 70}, {699, 221, 90, 220}},
        {CharityDonation, 300, {100, 70, 90, 80}, {0, 170, 90, 80}},
        {EstateTax, 0, {399, 1, 2, 3}, {0, 1, 2, 3}},
        {RedPacket, 0, {450, 0, 0, 0}, {0, 200, 200, 50}},
        {IncomeTax, 0, {1000, 150, 0, 200}, {800, 0, 0, 0}},
        {AntiMoneyLaundering, 1000, {1000, 1001, 5, 9000}, {1000, 1000, 5, 1000}},
        {FundsFreeze, 25, {1001, 5, 5, 5}, {750, 5, 5, 5}},
        {FundsFreeze, 100, {2147483647, 5, 5, 5}, {0, 5, 5, 5}},
        {FinalDuel, 0, {1000, 0, 7, 5}, {0, 0, 0, 0}},
        {BankRebates, 0, {1, 1, 1, 1}, {1, 1, 1, 1}, {101, 9, 9, 9}, {122, 9, 9, 9}},
        {BankBadDebt, 0, {1, 1, 1, 1}, {1, 1, 1, 1}, {101, 9, 9, 9}, {85, 9, 9, 9}},
        {InvestReduceAll, 0, {1, 1, 1, 1}, {1, 1, 1, 1}, {5, 0, 100, 11}, {4, 0, 90, 9}},
    };
    for (const Case& test : cases) {
        for (auto& player : save->playerDatas)
            std::tie(player->cash, player->invest) =
                std::tuple(test.cash[player->index], test.invest[player->index]);
        Meet(test.event, test.param);
        Money cash, invest;
        for (auto& player : save->playerDatas) {
            cash.push_back(player->cash);
            invest.push_back(player->invest);
        }
        EXPECT_EQ(cash, test.after) << engine::EnumName(test.event);
        EXPECT_EQ(invest, test.investAfter) << engine::EnumName(test.event);
        EXPECT_EQ(control.ended, 1);
    }
}

// What nobody owns can't fall, though it keeps the level that it had.
TEST_F(EventRules, TheWreckingBallHitsTheNearestOwnedSquare) {
    Plot(3)->level = 2;
    Give(Who(Duck), {2, 6}, 3);
    Give(frog, {8}, 1);
    Meet(NearestPlotDown);
    EXPECT_EQ(std::tuple(Plot(3)->level, Plot(2)->level, Plot(6)->level), std::tuple(2, 2, 3));
    Plot(2)->owner = Plot(6)->owner = 0;
    Meet(NearestPlotDown);
    EXPECT_EQ(std::tuple(Plot(2)->level, Plot(8)->level), std::tuple(2, 0));
    Meet(NearestPlotDown);
    EXPECT_EQ(std::tuple(Plot(2)->level, Plot(8)->level, control.ended), std::tuple(2, 0, 1));
}

TEST_F(EventRules, ASquareForNothingMayCompleteAStreet) {
    Give(frog, {1, 3}, 1);
    Meet(GetPlot);
    EXPECT_EQ(Plot(2)->owner, Frog);
    EXPECT_EQ(std::count(frog->plots.begin(), frog->plots.end(), 2), 1);
    EXPECT_EQ(std::tuple(Plot(1)->level, Plot(2)->level, Plot(3)->level), std::tuple(2, 1, 2));
    Meet(GetPlot);
    EXPECT_EQ(std::tuple(Plot(1)->level, frog->plots.size(), control.ended), std::tuple(2, 3U, 1));
}

TEST_F(EventRules, TheLastFreeSquaresAreSharedOut) {
    for (auto& plot : plots.PlotDatas())
        if (plot->CanUpOrDownType() && plot->id > 5) Give(Who(Duck), {plot->id});
    Meet(AllPlayersGetRandomPlot);
    for (auto& player : save->playerDatas) EXPECT_EQ(player->plots.size(), player->roleId == Duck ? 25U : 1U);
    EXPECT_FALSE(control.CanTriggerSkyDeed());

    const RandomEvent* instead =
        EventEffect::Choose(EventEffect::Find(static_cast<int>(AllPlayersGetRandomPlot)));
    ASSERT_TRUE(instead);
    EXPECT_NE(instead->id, static_cast<int>(AllPlayersGetRandomPlot));
}

TEST_F(EventRules, SquaresRise) {
    Give(frog, {1, 5, 6, 7}, 3);
    Give(Who(Duck), {10, 11}, 1);
    Give(Who(Octopus), {19}, 4);
    const auto levels = [this](std::vector<int> squares) {
        for (int& square : squares) square = Plot(square)->level;
        return squares;
    };
    using Levels = std::vector<int>;

    Meet(MiracleBuilding);  // all too high for two more
    EXPECT_EQ(levels({1, 5, 6, 7}), Levels({3, 3, 3, 3}));
    Meet(EstateCensus);
    EXPECT_EQ(levels({1, 10, 11, 19}), Levels({3, 2, 2, 4}));
    Meet(EndgameDevelopment);
    EXPECT_EQ(levels({1, 5, 6, 7, 10, 11, 19}), Levels({4, 4, 4, 4, 3, 3, 4}));
    Plot(5)->level = 0;
    Plot(6)->level = 1;
    Meet(ConstructionBoom);
    EXPECT_EQ(levels({5, 6}), Levels({2, 1}));
    EXPECT_EQ(Plot(10)->level + Plot(11)->level, 7);
    Plot(11)->level = Plot(10)->level = 0;
    Plot(5)->level = Plot(6)->level = 4;
    Meet(StreetRevival);
    EXPECT_EQ(levels({10, 11, 12}), Levels({1, 1, 0}));
    Meet(RecoverNearestPlot);
    EXPECT_EQ(std::tuple(Plot(5)->owner, frog->plots), std::tuple(0, std::vector{1, 6, 7}));
}

TEST_F(EventRules, ALandmarkComesWithTwoLevels) {
    for (auto& plot : plots.PlotDatas())
        if (plot->CanUpOrDownType() && plot->id != 20) Give(Who(Duck), {plot->id});
    Plot(20)->level = 1;
    Meet(CityCard);
    EXPECT_EQ(std::tuple(Plot(20)->owner, Plot(20)->level), std::tuple(+Frog, 2));
}

TEST_F(EventRules, ThePieceIsSentOn) {
    Meet(Forward12, 12);
    EXPECT_TRUE(HasToMove());
    EXPECT_EQ(frog->nextPos, 16);
    frog->FanZhuanRound = 2;
    Meet(Forward6, 6);
    EXPECT_EQ(std::tuple(frog->nextPos, HasToMove()), std::tuple(34, true));
    frog->FanZhuanRound = 0;
    Meet(RandomTransmit);
    EXPECT_TRUE(HasToMove());
    EXPECT_NE(frog->nextPos, EventSquare);
    Place(frog, 16);  // is one of the special squares itself
    for (int i = 0; i < 20; ++i) {
        Meet(ForcedConsumption);
        EXPECT_TRUE(frog->nextPos == 7 || frog->nextPos == 25 || frog->nextPos == 34) << frog->nextPos;
    }
}

// A card takes the shorter way, which may lead against the direction of travel.
TEST_F(EventRules, TimeGoesBackTheWayThePieceCame) {
    for (const int reversed : {0, 3})
        for (const int from : {1, 9}) {
            SCOPED_TRACE(engine::Format("from {0}, reversed {1}", from, reversed));
            Place(frog, from);
            frog->FanZhuanRound = reversed;
            frog->MovementService().SetCardDestinationByShortestPath(EventSquare);
            plots.MovePlayer(*frog, EventSquare);
            Meet(TimeRewind);
            EXPECT_EQ(std::tuple(frog->nextPos, HasToMove()), std::tuple(from, true));
        }
}

// A card has kept him on the square of the event, which makes his next move.
TEST_F(EventRules, ACrashWaitsForTheMoveThatAnEventMakes) {
    frog->nextMoveCollisionRestRound = 1;
    Meet(Forward12, 4);
    frog->MovementService().PutdownPiece();
    EXPECT_EQ(std::tuple(Who(Duck)->restRoundByEvent, Who(Octopus)->restRoundByEvent), std::tuple(1, 0));
}

TEST_F(EventRules, ARestEndsTheSuperJump) {
    for (const auto& [event, rounds] : {std::pair(StopMoveOneDay, 2), std::pair(StopMoveTwoDays, 3)}) {
        frog->SuperSkipRemainRound = 2;
        frog->restRoundByEvent = 1;
        Meet(event);
        EXPECT_EQ(std::tuple(frog->SuperSkipRemainRound, frog->restRoundByEvent, control.ended),
                  std::tuple(0, rounds, 1));
    }
}

// Nobody can lift a piece for no step.
TEST_F(EventRules, WithoutAWayToGoTheTurnEnds) {
    Who(Duck)->hasPetBarrier = true;
    Who(Duck)->petBarrierPos = EventSquare;
    frog->curMoveStep = 0;
    for (const RandomEventType event : {Forward12, TimeRewind}) {
        Meet(event, 0);
        EXPECT_EQ(std::tuple(control.ended, HasToMove()), std::tuple(1, false)) << engine::EnumName(event);
    }
}

TEST_F(EventRules, RoadBlocksStandWhereNothingElseDoes) {
    for (auto& plot : plots.PlotDatas()) plot->isHasDilei = plot->id != 2 && plot->id != EventSquare;
    Plot(2)->bombDuckDileiOwnerRoleId = Duck;
    EXPECT_EQ(Meet(HardToMove)->TargetSquares(), std::vector{2});
    EXPECT_EQ(std::tuple(Plot(2)->isHasLuZhang, Plot(2)->IsHasBombDuckDiLei()), std::tuple(true, false));
    EXPECT_TRUE(Meet(HardToMove)->TargetSquares().empty());
}

TEST_F(EventRules, CardsComeAsLongAsThereIsRoom) {
    frog->cards = {{1, 3}};
    Meet(GetTwoSrCards);
    EXPECT_EQ(frog->FinanceService().GetNormalCardCount(), 4);
    Meet(AllGetRandomCard);
    EXPECT_EQ(frog->FinanceService().GetNormalCardCount(), 4);
    for (int role : {Duck, Octopus, Rabbit}) EXPECT_EQ(Who(role)->FinanceService().GetCardCount(), 1);
}

// The ultimate card stays with its owner.
TEST_F(EventRules, CardsChangeHandsAndTurnIntoOthers) {
    const Player duck = Who(Duck);
    frog->cards = {{1001, 1}, {16, 2}};
    Meet(GiveNearestCard);
    EXPECT_EQ(std::tuple(frog->FinanceService().GetCardCount(16), duck->FinanceService().GetCardCount(16)),
              std::tuple(1, 1));
    Meet(BirthdayGift);
    EXPECT_EQ(frog->FinanceService().GetCardCount(16), 2);
    Meet(BirthdayGift);
    EXPECT_EQ(frog->FinanceService().GetCardCount(), 3);

    Meet(RefreshRandomCards);
    EXPECT_EQ(std::tuple(frog->FinanceService().GetCardCount(16), frog->FinanceService().GetCardCount()),
              std::tuple(0, 3));
    Meet(LoseOneCard);
    EXPECT_EQ(frog->FinanceService().GetCardCount(), 2);
    const int cash = frog->cash;
    frog->cards = {{1001, 1}, {16, 2}};
    Meet(CardsToCash);
    EXPECT_EQ(frog->cash, cash + 2 * ConfigMgr::Instance()->GetCardItem(16)->buyPrice);
    EXPECT_EQ(frog->FinanceService().GetCardCount(), 1);
    Meet(GiveNearestCard);
    Meet(LoseOneCard);
    EXPECT_EQ(frog->FinanceService().GetCardCount(), 1);

    duck->cards = {{1, 4}};
    frog->cards = {{16, 1}};
    Meet(GiveNearestCard);
    EXPECT_EQ(frog->FinanceService().GetCardCount(), 1);
}

}  // namespace
}  // namespace Zantor
