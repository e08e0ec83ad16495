// The rules that panels carry out, without the panels.
#include "engine/core/Files.h"
#include "engine/core/Random.h"
#include "MoveTest.h"
#include "support/Rounds.h"
#include "ui/panels/cards/BaoZhaRules.h"
#include "ui/panels/cards/SelectPlotRules.h"
#include "ui/panels/property/BuyPlotRules.h"
#include "ui/panels/property/PassExpenseRules.h"
#include "ui/panels/property/PassStartRules.h"
#include "ui/panels/property/PlotChangeRules.h"
#include "ui/panels/property/RewardRules.h"
#include "ui/panels/property/SpecialExpenseRules.h"

namespace Zantor {
namespace {

using testing::ElementsAre;

class PanelRulesTest : public MoveTest {
protected:
    PanelRulesTest() {
        for (auto& one : all) one->cash = 5000;
    }
    PlotDealResult Deal(int square) {
        Place(player, square);
        BeginTurn(player);
        return BuyPlotRules::BuyOrUpgrade(BuyPlotRules::Offer(Plot(square)));
    }
    std::vector<Player> all = Seat({Frog, Duck, Rabbit});
    Player player = all[0], other = all[1], third = all[2];
};

TEST_F(PanelRulesTest, ACompletedStreetRises) {
    Give(player, {1, 2}, 1);
    int closed = 0;
    const auto result = Deal(3);
    EXPECT_EQ(player->cash, 5000 - plots.GetBuyPrice(3));
    EXPECT_EQ(result.completedStreet.size(), 3u);
    BuyPlotRules::ShowResult(result, [&] { ++closed; });
    EXPECT_EQ(closed, 0);
    EXPECT_TRUE(StepUntil(1, [&] { return closed == 1; }));
    EXPECT_EQ(Plot(1)->level + Plot(2)->level + Plot(3)->level, 5);

    const int cost = plots.GetUpgradeCost(3), cash = player->cash;
    EXPECT_TRUE(Deal(3).completedStreet.empty());
    EXPECT_EQ(player->cash, cash - cost);
    EXPECT_EQ(Plot(3)->level, 2);
    player->cash = plots.GetUpgradeCost(3);
    EXPECT_TRUE(BuyPlotRules::Offer(Plot(3)).isEnough);
    --player->cash;
    EXPECT_FALSE(BuyPlotRules::Offer(Plot(3)).isEnough);
}

TEST_F(PanelRulesTest, SpecialSquaresGiveMore) {
    player->cards.clear();
    const int limit = 10;
    Row(&ConfigMgr::mRoleList, Frog).charge3 = std::to_string(limit);
    player->roleChargeProgress = 1;
    int cash = player->cash;
    for (int square : {7, 16, 25, 34}) {
        cash -= plots.GetBuyPrice(square);
        int closed = 0;
        BuyPlotRules::ShowResult(Deal(square), [&] { ++closed; });
        EXPECT_TRUE(StepUntil(1, [&] { return closed == 1; }));
        if (square != 34) EXPECT_EQ(Plot(square)->level, square == 7);
    }
    EXPECT_EQ(player->cash, cash + 300);
    EXPECT_EQ(player->FinanceService().GetNormalCardCount(), 1);
    EXPECT_EQ(player->roleChargeProgress, 3);
    EXPECT_EQ(Plot(7)->level, 2);  // the last of the four completed the street
}

TEST_F(PanelRulesTest, HowSquaresChange) {
    const struct {
        const char* name;
        UIPlotChangeType type;
        int owner, level, override, after;
    } cases[] = {
        {"up", UIPlotChangeType::Up, 1, 2, 0, 3},
        {"up at the top", UIPlotChangeType::Up, 1, 4, 0, 4},
        {"up by more than there is", UIPlotChangeType::Up, 1, 3, 2, 4},
        {"down", UIPlotChangeType::Down, 1, 2, 0, 1},
        {"down, nobody's", UIPlotChangeType::Down, 0, 2, 0, 2},
        {"to nothing, nobody's", UIPlotChangeType::DownToZero, 0, 3, 0, 0},
        {"obtained", UIPlotChangeType::Obtain, 1, 2, 0, 2},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.name);
        Plot(1)->owner = c.owner;
        Plot(1)->level = c.level;
        UIPlotChangeParam param;
        param.changeType = c.type;
        param.plots = {Plot(1), nullptr};
        param.hasLevelChangeOverride = c.override != 0;
        param.levelChangeOverride = c.override;
        PlotChangeRules::RefreshItems(param);
        EXPECT_EQ(Plot(1)->level, c.after);
    }
}

// Every owner gets exactly what he is owed, spread by the rents of his squares.
TEST_F(PanelRulesTest, TheTourOfTheSpecialStreet) {
    for (auto [square, rent] : {std::pair(7, 300), {16, 100}, {25, 200}, {34, 0}}) {
        Row(&ConfigMgr::mPlotItemList, square).passExpens = rent;
    }
    Give(other, {7, 16});
    Give(third, {25});
    Place(player, 10);
    UISpecialExpenseParam param;
    param.GiveRole = player;
    param.SpecialPlots = {Plot(7), Plot(16), Plot(25), Plot(34)};
    param.Receivers = {{other, 500, {Plot(16), Plot(7)}}, {third, 250, {Plot(25)}}};
    auto amounts = [&] {
        std::vector<int> list;
        for (auto& entry : SpecialExpenseRules::BuildSpecialPlotEntries(param)) list.push_back(entry.Amount);
        return list;
    };
    EXPECT_THAT(amounts(), ElementsAre(125, 250, 0, 375));  // 16, 25, 34, 7

    player->cash = 200;
    player->invest = 100;
    const auto payment =
        SpecialExpenseRules::RealGiveMoney(player, SpecialExpenseRules::BuildSpecialPlotEntries(param));
    EXPECT_TRUE(payment.goBroke);
    EXPECT_EQ(payment.amount, 300);
    EXPECT_EQ(other->cash, 5125);
    EXPECT_EQ(third->cash, 5175);
    EXPECT_EQ(player->cash + player->invest, 0);

    param.FreePassActive = true;
    EXPECT_THAT(amounts(), ElementsAre(0, 0, 0, 0));
}

// Whatever the tour looks like, the payer ends with what he would have left had he paid house by house.
class LongTour : public MoveTest {};

TEST_F(LongTour, TakesWhatPayingHouseByHouseWouldTake) {
    const std::vector<Player> all = Seat({Frog, Duck, Octopus, Rabbit});
    const std::vector<int> street{7, 16, 25, 34};
    engine::RandomGenerator random(22);
    for (int round = 0; round < Rounds(3000); ++round) {
        const Player& payer = all[0];
        Place(payer, random.Range(0, 36));
        UISpecialExpenseParam param;
        param.GiveRole = payer;
        std::map<int, int> rents;
        std::map<int, std::vector<int>> owned;  // squares by seat, in the order of the tour
        for (int step = 0; step < 36; ++step) {
            const int square = (payer->curPos + step) % 36;
            if (std::ranges::find(street, square) == street.end()) continue;
            param.SpecialPlots.push_back(Plot(square));
            rents[square] = Row(&ConfigMgr::mPlotItemList, square).passExpens =
                random.Range(0, 3) ? random.Range(1, 900) : 0;
            const int seat = random.Range(0, 4);
            Plot(square)->owner = seat ? all[static_cast<std::size_t>(seat)]->roleId : 0;
            Plot(square)->level = 0;
            if (seat) owned[seat].push_back(square);
        }
        std::map<int, int> due;
        for (auto& [seat, squares] : owned) {
            const int count = random.Range(0, 1500);
            SpecialExpenseReceiver receiver{all[static_cast<std::size_t>(seat)], count, {}};
            int left = count, sum = 0;
            for (int square : squares) sum += rents[square];
            for (int square : squares) {
                receiver.Plots.insert(receiver.Plots.begin(), Plot(square));
                const float part = sum ? static_cast<float>(rents[square]) / static_cast<float>(sum) : 0;
                due[square] =
                    square == squares.back()
                        ? left
                        : std::min(left, static_cast<int>(std::floor(part * static_cast<float>(count))));
                left -= due[square];
            }
            param.Receivers.push_back(receiver);
        }

        std::vector<int> expected, got;
        for (auto& one : all) expected.push_back(one->cash = random.Range(0, 1500));
        payer->invest = random.Range(0, 2) * random.Range(0, 900);
        int purse = payer->cash + payer->invest;
        bool goesBroke = false;
        for (auto& plot : param.SpecialPlots) {
            const int paid = std::min(purse, due[plot->id]);
            goesBroke |= paid < due[plot->id];
            purse -= paid;
            if (plot->owner) expected[static_cast<std::size_t>(plot->owner - 1)] += paid;
        }
        expected[0] = purse;

        const auto payment =
            SpecialExpenseRules::RealGiveMoney(payer, SpecialExpenseRules::BuildSpecialPlotEntries(param));
        for (auto& one : all) got.push_back(one->cash + (one == payer ? payer->invest : 0));
        ASSERT_EQ(got, expected) << round;
        ASSERT_EQ(payment.goBroke, goesBroke) << round;
    }
}

// The duck's skill is charged by it, and that saves the game.
TEST_F(PanelRulesTest, ATollIsNeverSavedHalfPaid) {
    PassExpenseData toll;
    toll.Count = {700};
    toll.GiveRole = other;
    toll.GetRole = player;
    PassExpenseRules::RealGiveMoney(toll);
    const auto saved = GameSaveMgr::TryLoadGameSave(engine::Files::Read(GameSaveMgr::GetPath()));
    ASSERT_TRUE(saved);
    EXPECT_EQ(saved->playerDatas[0]->cash, 5700);
    EXPECT_EQ(saved->playerDatas[1]->cash, 4300);
}

TEST_F(PanelRulesTest, WhyASquareChargesNothing) {
    Give(other, {7});
    const struct {
        const char* key;
        std::function<void()> arrange;
    } cases[] = {
        {"UISpecialExpense.extra02", [] {}},
        {"UISpecialExpense.extra07", [&] { Plot(7)->xieYeRound = 1; }},
        {"UISpecialExpense.extra06", [&] { other->ownPlotStopRentRound = 1; }},
        {"UISpecialExpense.extra05", [&] { other->chaFengRound = 1; }},
        {"UISpecialExpense.extra10", [&] { other->restRoundByEvent = 1; }},
        {"UISpecialExpense.extra09", [&] { other->needStayPrisonRound = 1; }},
    };
    for (auto& c : cases) {  // each reason goes before those above it
        c.arrange();
        EXPECT_EQ(SpecialExpenseRules::GetNoChargeReason(Plot(7), other, player),
                  Localization::GetText(c.key));
    }
    EXPECT_EQ(SpecialExpenseRules::GetNoChargeReason(Plot(7), nullptr, player),
              Localization::GetText("UISpecialExpense.extra03"));
    EXPECT_EQ(SpecialExpenseRules::GetNoChargeReason(Plot(7), player, player),
              Localization::GetText("UISpecialExpense.extra04"));
}

TEST_F(PanelRulesTest, TheSalaryReturnsAnInvestment) {
    Set("passStartReward3", "200,1;300,2");
    player->cards.clear();
    player->cash = 100;
    EXPECT_FALSE(PassStartRules::CanInvest(*player, {101, 20}) ||
                 PassStartRules::CanInvest(*player, {100, 0}));
    ASSERT_TRUE(PassStartRules::CanInvest(*player, {100, 20}));
    PassStartRules::Invest(player, {100, 20});
    EXPECT_EQ(player->cash, 0);
    auto lines = PassStartRules::GiveReward(player, 1);
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_TRUE(lines[0].passStartInvest);
    EXPECT_EQ(player->cash, 320);
    EXPECT_EQ(player->pendingPassStartInvestReward, 0);
    lines = PassStartRules::GiveReward(player, 9);
    EXPECT_EQ(lines.size(), 3u);
    EXPECT_EQ(player->cash, 620);
    EXPECT_EQ(player->FinanceService().GetCardCount(), 3);
}

TEST_F(PanelRulesTest, EverybodyIsShownOnceAfterAnExplosion) {
    UIBaoZhaParam param;
    param.tips = "!";
    param.damagePlayers = {player, nullptr, player, other};
    param.baohuzhaoPlayers = {other, third, third};
    const auto outcome = GetBaoZhaOutcome(param);
    EXPECT_THAT(outcome.damaged, ElementsAre(player, other));
    EXPECT_THAT(outcome.shielded, ElementsAre(third));
    EXPECT_EQ(std::count(outcome.text.begin(), outcome.text.end(), '\n'), 1);
}

TEST_F(PanelRulesTest, SelectionSkipsWhatCannotBeChosen) {
    UISelectPlotParam param;
    param.plots = {Plot(1), Plot(2), Plot(3)};
    Give(player, {1, 2, 3});
    Plot(2)->level = 2;
    param.isQianFangDown = true;
    EXPECT_EQ(SelectPlotRules::CheckCanSelect(param, 0, true), 1);
    EXPECT_EQ(SelectPlotRules::CheckCanSelect(param, 2, true), 1);
    EXPECT_EQ(SelectPlotRules::CheckCanSelect(param, 0, false), 1);
    Plot(2)->level = 0;
    EXPECT_EQ(SelectPlotRules::CheckCanSelect(param, 2, true), 2);
}

TEST_F(PanelRulesTest, UltimateCardsAreNoReward) {
    std::vector<RewardData> lines(3);
    lines[1].rewardId = 1001;
    lines[2].rewardId = 1;
    EXPECT_EQ(RewardRules::GetShownRewards(lines).size(), 2u);
}

}  // namespace
}  // namespace Zantor
