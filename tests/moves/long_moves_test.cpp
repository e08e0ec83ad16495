// Thousands of moves over a board full of everything, and the books are balanced after each.
#include "engine/core/Random.h"
#include "game/model/TreasureCardService.h"
#include "MoveTest.h"
#include "support/Rounds.h"

namespace Zantor {
namespace {

using engine::Random;

class LongMovesTest : public MoveTest {
protected:
    std::vector<Player> all = Seat({Frog, Duck, Octopus, Rabbit});

    static bool Sometimes(int percent) { return Random::Range(0, 100) < percent; }

    // What cards, events and skills leave on the board and on the players.
    void Stir(const Player& player) {
        for (auto trap : {&PlotData::isHasLuZhang, &PlotData::isHasBanDao, &PlotData::isHasZhaYaoBao,
                          &PlotData::isHasDilei, &PlotData::isHasZhaDanMaiRu})
            if (Sometimes(10)) (*Plot(Random::Range(0, 36))).*trap = true;
        for (auto rounds :
             {&PlayerData::FanZhuanRound, &PlayerData::GuanXingRound, &PlayerData::DoubleStepRound,
              &PlayerData::ChooseDistinationRound, &PlayerData::nextDiceAddStep,
              &PlayerData::nextMoveCollisionRestRound, &PlayerData::misfortuneRemainRound,
              &PlayerData::FreePassRound, &PlayerData::nextRentIncreasePercent})
            if (Sometimes(8)) (*player).*rounds = Random::Range(1, 4);
        for (auto rounds : {&PlayerData::restRoundByEvent, &PlayerData::needStayPrisonRound,
                            &PlayerData::chaFengRound, &PlayerData::ownPlotStopRentRound})
            for (auto& other : all) (*other).*rounds = other != player && Sometimes(5);
        if (Sometimes(10)) Plot(Random::Range(0, 36))->xieYeRound = 1;
        if (Sometimes(5)) player->hasPetBarrier = true;
        if (Sometimes(5)) TreasureCardService::TryBury(player);
        if (Sometimes(5)) TreasureCardService::PlacePublicTreasures();
        if (Sometimes(2)) player->roleSkillNextMoveMine = true;
    }

    int Money() const {
        int money = 0;
        for (auto& player : all) money += player->cash + player->invest;
        return money;
    }

    // There is something to buy again.
    void StartAnew() {
        for (auto& plot : plots.PlotDatas()) plot->owner = plot->level = 0;
        for (auto& player : all) {
            player->plots.clear();
            player->cash = 1500;
            player->invest = 500;
        }
    }

    // What a turn may bring into the game or take out of it, by what it left behind.
    struct Books {
        int money, salaries, treasures, publicTreasures;
        std::vector<std::pair<int, int>> squares;  // owner and level
    };
    Books Open(const Player& player) const {
        Books books{Money(),
                    player->passStartRewardCount,
                    static_cast<int>(player->treasureSquares.size()),
                    static_cast<int>(state.publicTreasureSquares.size()),
                    {}};
        for (auto& plot : plots.PlotDatas()) books.squares.emplace_back(plot->owner, plot->level);
        return books;
    }
    int Expected(const Player& player, const Books& before, int price, int upgrade) {
        int money = before.money;
        for (int pass = before.salaries + 1; pass <= player->passStartRewardCount; ++pass)
            money += ConfigMgr::Instance()->GetPassStartRewardConfig(pass).cash;
        money += 1000 * (before.treasures - static_cast<int>(player->treasureSquares.size()));
        money += 100 * state.curRound *
                 (before.publicTreasures - static_cast<int>(state.publicTreasureSquares.size()));
        const int square = player->curPos;
        const auto [owner, level] = before.squares[static_cast<std::size_t>(square)];
        const bool bought = owner == 0 && Plot(square)->owner == player->roleId;
        const bool raised = owner == player->roleId && Plot(square)->level > level;
        if (bought) money -= price;
        if (raised) money -= upgrade;
        if ((bought || raised) && square == 25) money += 300;
        return money;
    }

    void CheckBoard() {
        for (auto& player : all) {
            std::vector<int> owned;
            for (auto& plot : plots.PlotDatas()) {
                if (plot->owner == player->roleId) owned.push_back(plot->id);
                const auto stands =
                    std::count(plot->playerRoles.begin(), plot->playerRoles.end(), player->roleId);
                EXPECT_EQ(stands, plot->id == player->curPos) << "square " << plot->id;
            }
            EXPECT_THAT(player->plots, testing::UnorderedElementsAreArray(owned));
            EXPECT_GE(player->cash, 0);
            EXPECT_GE(player->invest, 0);
        }
        for (auto& plot : plots.PlotDatas()) EXPECT_TRUE(plot->level >= 0 && plot->level <= 4);
    }
};

TEST_F(LongMovesTest, TheBooksBalance) {
    StartAnew();
    int tolls = 0, bankrupt = 0, purchases = 0;
    for (int round = 0; round < Rounds(10000) && !HasFailure(); ++round) {
        SCOPED_TRACE(round);
        const Player player = all[static_cast<std::size_t>(Random::Range(0, 4))];
        auto& moves = player->MovementService();
        BeginTurn(player);
        Stir(player);
        const Books before = Open(player);

        Roll(player, Random::Range(1, 7), Random::Range(1, 7));
        moves.ContinueAfterDiceResultMove();
        ASSERT_TRUE(StepUntil(6, [&] { return control.Has(PlayGameProcedure::WaitMovePiece); }));
        const int square = player->nextPos;
        const int price = plots.GetBuyPrice(square), upgrade = plots.GetUpgradeCost(square);
        // The piece is lifted and put down while panels show.
        for (int frame = 0; !control.IsOver() && frame < 300; ++frame) {
            for (int i = frame == 0 ? 2 : Random::Range(0, 2); i > 0; --i) moves.PutdownPiece();
            Step();
        }
        StepFor(0.1);

        EXPECT_EQ(control.ended + static_cast<int>(control.bankrupt.size()), 1);
        EXPECT_EQ(player->curPos, square);
        EXPECT_EQ(Money(), Expected(player, before, price, upgrade));
        EXPECT_THAT(GameUIMgr::Instance()->GetAllActivePanel(), testing::IsEmpty());
        CheckBoard();

        tolls += control.Has(PlayGameProcedure::PayTheToll);
        purchases += control.Has(PlayGameProcedure::WaitBuy);
        for (auto& broke : control.bankrupt) broke->cash = 500;
        bankrupt += !control.bankrupt.empty();
        if (round % 200 == 199) StartAnew();
    }
    EXPECT_GT(tolls, 0);
    EXPECT_GT(purchases, 0);
    EXPECT_GT(bankrupt, 0);
}

}  // namespace
}  // namespace Zantor
