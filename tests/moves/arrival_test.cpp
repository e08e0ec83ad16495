/*
 * Follows a piece from its target square to the end of the turn: rent, special squares, traps,
 * pets and mines laid on the way. Tests place a piece, begin a turn, set the target and put the
 * piece down, then read the states noted by control and the fields of players and plots. Traps
 * come before the square itself, and a settled destination must not be settled again however often
 * the piece is put down. Three roles are seated, the first one moving and the second usually
 * owning plots or pets.
 */
#include "MoveTest.h"
#include "ui/panels/cards/UIBaoZhaParam.h"

namespace Zantor {
namespace {

using testing::ElementsAre;

class ArrivalTest : public MoveTest {
protected:
    std::vector<Player> all = Seat({Octopus, Duck, Rabbit});
    Player player = all.front(), owner = all[1];
    // A reference into the service made by Seat. Initializing the services again would replace it,
    // so no test here may do that after construction.
    PlayerMovementService& moves = player->MovementService();
};

// People lift the piece and put it down again while a panel shows.
TEST_F(ArrivalTest, ADestinationIsSettledOnce) {
    Give(owner, {14});
    Place(player, 10);
    // Square 12 lies between 10 and 14. The mover passes this player, who must then rest for the
    // one round set below.
    Place(all[2], 12);
    owner->cash = 0;
    player->cash = 1000;
    player->nextMoveCollisionRestRound = 1;
    BeginTurn(player);
    Roll(player, 2, 2);
    for (int frame = 0; frame < 30; ++frame) {
        // Sixty calls over thirty steps, before, during and after the settlement. Rent, collision
        // and turn end must each happen once.
        for (int i = 0; i < 2; ++i) moves.PutdownPiece();
        Step();
    }
    EXPECT_THAT(control.states, ElementsAre(PlayGameProcedure::PayTheToll));
    EXPECT_EQ(control.ended, 1);
    const int rent = plots.GetCityPlotPassExpense(14, true);
    EXPECT_EQ(owner->cash, rent);
    EXPECT_EQ(player->cash, 1000 - rent);
    EXPECT_EQ(all[2]->restRoundByEvent, 1);
}

TEST_F(ArrivalTest, AKindOfSquareIsReachedByItselfAsOnArrival) {
    using Moves = PlayerMovementService;
    const struct {
        int square;
        void (Moves::*reach)();
    } kinds[] = {
        {0, &Moves::ReachBank},       {4, &Moves::ReachRandomEvent}, {7, &Moves::ReachShoppingPlaza},
        {9, &Moves::ReachLuckyWheel}, {16, &Moves::ReachHotel},      {25, &Moves::ReachPropFactory},
        {18, &Moves::ReachCardShop},  {27, &Moves::ReachPrison},     {34, &Moves::ReachReturnStation}};
    for (auto& kind : kinds) {
        Place(player, kind.square);
        BeginTurn(player);
        moves.ReachDestination(Plot(kind.square));
        // Takes the states noted on arrival and empties the list, so the direct call below is
        // recorded on its own.
        const auto onArrival = std::exchange(control.states, {});
        (moves.*kind.reach)();
        EXPECT_EQ(control.states, onArrival) << kind.square;
        EXPECT_EQ(onArrival.size(), 1u) << kind.square;
    }
}

TEST_F(ArrivalTest, WithoutStepsOnlyPrisonAndACardSettle) {
    const struct {
        int square;
        bool forced, settles;
    } cases[] = {{1, false, false}, {1, true, true}, {27, false, true}};
    // Putting the piece down with no steps does nothing on square 1, unless a card forces the
    // settlement. The prison on 27 settles even so.
    for (auto& c : cases) {
        SCOPED_TRACE(c.square);
        Place(player, c.square);
        BeginTurn(player);
        moves.SetNextPos(0, 0, false, false, true, true, false);
        player->ForceCurrentPlotSettlement = c.forced;
        for (int i = 0; i < 2; ++i) moves.PutdownPiece();
        StepFor(0.3);
        // The bool is compared with a count, so two calls of PutdownPiece may end the turn once at
        // most.
        EXPECT_EQ(control.ended, c.settles);
        // The flag holds for one settlement; left set, it would settle a later move without steps.
        EXPECT_FALSE(player->ForceCurrentPlotSettlement);
    }
}

TEST_F(ArrivalTest, WhereASquareLeads) {
    const struct {
        int square;
        PlayGameProcedure state;
    } cases[] = {
        {0, PlayGameProcedure::EnterBank},        {1, PlayGameProcedure::WaitBuy},
        {4, PlayGameProcedure::EnterEventPlot},   {7, PlayGameProcedure::WaitBuy},
        {9, PlayGameProcedure::EnterLuckyWheel},  {18, PlayGameProcedure::EnterCardShop},
        {27, PlayGameProcedure::EnterPrisonPlot},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.square);
        // The piece starts three squares back, matching the dice 1 and 2. For square 0 that is -3,
        // which has to wrap to 33.
        Place(player, PlayerMovementService::NormalizePlotPos(c.square - 3));
        BeginTurn(player);
        Roll(player, 1, 2);
        PutDown(player);
        ASSERT_FALSE(control.states.empty());
        // Compares just the first state, as others may follow before the turn ends.
        EXPECT_EQ(control.states.front(), c.state);
        EXPECT_EQ(control.ended, 1);
    }
}

// The traps of a square go off one after the other, and then the square is reached.
TEST_F(ArrivalTest, TrapsGoOffFirst) {
    Place(player, 10);
    Plot(14)->isHasZhaDanMaiRu = true;
    Plot(14)->isHasDilei = true;
    player->SuperSkipRemainRound = 2;
    player->treasureSquares = {14};
    const int cash = player->cash = 5000;
    Move(player, 2, 2);
    EXPECT_FALSE(Plot(14)->isHasDilei || Plot(14)->isHasZhaDanMaiRu);
    // Stepping on 14 picks up the timed bomb, and the mine on the same square sets it off at once.
    // That leaves a rest of one round and no steps on the bomb.
    EXPECT_EQ(player->restRoundByDingShiZhaDan, 1) << "the mine has set the bomb off";
    EXPECT_EQ(player->DingShiZhaDanRemainStep, 0);
    EXPECT_EQ(player->SuperSkipRemainRound, 0);
    EXPECT_TRUE(player->treasureSquares.empty());
    // The treasure square brings 1000 and is used up, and the plot is then bought although traps
    // went off there.
    EXPECT_EQ(player->cash, cash + 1000 - plots.GetBuyPrice(14));
    EXPECT_EQ(Plot(14)->owner, player->roleId);
}

TEST_F(ArrivalTest, AMineOfTheDuckIsAsleepUnderItsOwner) {
    const struct {
        Player mover;
        bool superSkip, goesOff;
        int skipsLeft;
    } cases[] = {{owner, false, false, 2}, {player, false, true, 0}, {player, true, true, 2}};
    Row(&ConfigMgr::mRoleList, Duck).passive = "0";
    for (auto& c : cases) {
        // Laid anew for each case, because in two of the three the mine is gone afterwards.
        Plot(4)->bombDuckDileiOwnerRoleId = Duck;
        Place(c.mover, 1);
        BeginTurn(c.mover);
        c.mover->SuperSkipRemainRound = 2;
        c.mover->MovementService().SetNextPos(3, 0, false, false, true, true, c.superSkip);
        PutDown(c.mover);
        EXPECT_EQ(Plot(4)->IsHasBombDuckDiLei(), !c.goesOff);
        EXPECT_EQ(c.mover->SuperSkipRemainRound, c.skipsLeft);
    }
}

TEST_F(ArrivalTest, ATurnBeginsOnATrap) {
    Place(player, 10);
    player->SuperSkipRemainRound = 2;
    // The null entry is the run without a trap; the others are pointers to the flag that the loop
    // sets and expects to be cleared.
    constexpr bool PlotData::* traps[] = {nullptr, &PlotData::isHasDilei, &PlotData::isHasZhaYaoBao,
                                          &PlotData::isHasZhaDanMaiRu};
    for (auto trap : traps) {
        if (trap) (*Plot(10)).*trap = true;
        int actions = 0;
        // The return value tells whether a trap went off, but the action runs exactly once either
        // way, so the caller must not run it again on false.
        EXPECT_EQ(moves.ActiveDileiEnterRound([&] { ++actions; }), trap != nullptr);
        StepFor(0.3);
        EXPECT_EQ(actions, 1);
        if (trap) EXPECT_FALSE((*Plot(10)).*trap);
    }
    EXPECT_EQ(player->DingShiZhaDanRemainStep, 4);
    // A trap at the start of a turn leaves the skip rounds alone, unlike one met on arrival.
    EXPECT_EQ(player->SuperSkipRemainRound, 2);

    int actions = 0;
    // Here false means that the action was not run, in contrast to ActiveDileiEnterRound, so the
    // caller has to carry on itself.
    EXPECT_FALSE(moves.ActiveBombDuckDileiEnterRound([&] { ++actions; }));
    EXPECT_EQ(actions, 0);
    Plot(10)->bombDuckDileiOwnerRoleId = Duck;
    player->cash = 1000;
    EXPECT_TRUE(moves.ActiveBombDuckDileiEnterRound([&] { ++actions; }));
    StepFor(0.3);
    EXPECT_EQ(actions, 1);
}

TEST_F(ArrivalTest, ThePetStaysBehindItsOwnerAndVanishesUnderOthers) {
    Place(player, 1);
    player->hasPetBarrier = true;
    Move(player, 1, 2);
    // The move ends on 4 and the pet follows one square behind, on 3.
    EXPECT_EQ(player->petBarrierPos, 3);
    Place(owner, 1);
    Move(owner, 5, 5);
    // Ten steps would lead to 11, but the pet on 3 stops the piece after two and is then consumed.
    EXPECT_EQ(owner->curPos, 3);
    EXPECT_FALSE(player->hasPetBarrier);
}

// Only a saved game can hold this skill.
TEST_F(ArrivalTest, ASkillMinesTheWholeWay) {
    Place(player, 10);
    player->roleSkillNextMoveMine = true;
    Plot(12)->isHasBanDao = true;
    moves.SetNextPosByShortestPath(13);
    PutDown(player);
    std::vector<int> mined;
    for (auto& plot : plots.PlotDatas())
        if (plot->bombDuckDileiOwnerRoleId == player->roleId) mined.push_back(plot->id);
    // The way leads over 11, 12 and 13. Square 12 already carries a trap and traps exclude each
    // other, so no mine is laid there. The skill is spent after this one move.
    EXPECT_THAT(mined, ElementsAre(11, 13));
    EXPECT_FALSE(player->roleSkillNextMoveMine);
}

}  // namespace
}  // namespace Zantor
