/*
 * Checks what the board reports about a square: rent, prices, street ownership, running effects
 * and traps. The fixture seats roles 1 and 2, then each test writes config rows and plot fields
 * directly and asks plots or the plot itself for the result. An owner is stored as a role id and 0
 * means nobody. Effects are counters of rounds that PassRound lowers, so setting one to 1 makes it
 * end at the next call.
 */
#include "support/ModelTest.h"

namespace Zantor {
namespace {

using testing::ElementsAre;

class PlotTest : public ModelTest {
protected:
    PlotTest() { Seat({1, 2}); }

    static PlotItem& Item(int id) { return Row(&ConfigMgr::mPlotItemList, id); }
    PlotData& Plot(int id) { return *plots.GetPlotData(id); }
    // Writes the owner field alone. No purchase takes place, so no event is sent and the players'
    // own plot lists stay as they are.
    void Own(std::vector<int> ids, int role) {
        for (int id : ids) Plot(id).owner = role;
    }
};

TEST_F(PlotTest, RentFollowsItsFactorsInOrder) {
    // For 150 at index 110 the steps are 165, doubled by the season to 330, raised 30 percent to
    // 429, then halved to 214 with the half dropped. The appreciation step rounds 71.5 up to 72.
    // Base 10 at 105 is cut to 10 before doubling, hence 20 and not 21. Season and street double
    // together still only double, and huge rents stop at the largest int.
    struct {
        int base, index, level;
        bool season, streetDouble, appreciation, offSeason;
        int rent;
    } cases[] = {
        {150, 110, 2, false, false, false, false, 165},
        {150, 110, 2, true, false, false, false, 330},
        {150, 110, 2, true, false, true, false, 429},
        {150, 110, 2, true, false, true, true, 214},
        {55, 100, 0, false, false, true, false, 72},
        {10, 105, 1, false, false, false, false, 10},
        {10, 105, 3, true, false, false, false, 20},
        {100, 100, 4, true, true, false, false, 200},
        {0, 100, 0, true, true, true, false, 0},
        {2000000000, 200, 0, true, false, true, false, 2147483647},
    };
    for (auto& c : cases) {
        PlotItem& item = Item(1);
        // The columns not under test hold -1, so reading the wrong level's column gives a visibly
        // wrong rent.
        item.passExpens = item.passExpens1 = item.passExpens2 = item.passExpens3 = item.passExpens4 = -1;
        int PlotItem::* column[] = {&PlotItem::passExpens, &PlotItem::passExpens1, &PlotItem::passExpens2,
                                    &PlotItem::passExpens3, &PlotItem::passExpens4};
        item.*column[c.level] = c.base;
        state.priceIndex = c.index;
        Plot(1).level = c.level;
        Plot(1).owner = 1;
        Plot(1).tourismSeasonRound = c.season;
        Plot(1).streetDoubleRound = c.streetDouble;
        Plot(1).tourismOffSeasonRound = c.offSeason;
        save->playerDatas[0]->plotAppreciationRound = c.appreciation;
        save->playerDatas[1]->plotAppreciationRound = !c.appreciation;  // the payer's does not count
        EXPECT_EQ(plots.GetCityPlotPassExpense(1), c.rent) << c.base << " at " << c.index;
    }
    // A level without a rent column yields 0.
    Plot(1).level = 9;
    EXPECT_EQ(plots.GetCityPlotPassExpense(1), 0);
}

TEST_F(PlotTest, PricesAndCosts) {
    PlotItem& item = Item(1);
    item.buyPrice = 1001;
    item.upCost1 = 10;
    item.upCost2 = 20;
    item.upCost3 = 30;
    item.upCost4 = 40;
    EXPECT_EQ(plots.GetBuyPrice(1), 1001);
    state.housePriceBubbleRound = 1;
    // The bubble halves the price and drops the fraction, 1001 to 500.
    EXPECT_EQ(plots.GetBuyPrice(1), 500);
    Plot(1).level = 3;
    // The total counts the full price even during the bubble: 1001 + 10 + 20 + 30 = 1061 at level
    // 3.
    EXPECT_EQ(plots.GetPlotTotalExpense(1), 1061);
    // This is the cost of the next step, from level 3 to 4. At level 4 nothing is left to build,
    // so the cost is 0.
    EXPECT_EQ(plots.GetUpgradeCost(1), 40);
    Plot(1).level = 4;
    EXPECT_EQ(plots.GetUpgradeCost(1), 0);
    EXPECT_EQ(plots.GetUpgradeCostByLevel(1, 0) + plots.GetUpgradeCostByLevel(1, 5), 0);
    EXPECT_EQ(plots.GetBuyPrice(99) + plots.GetUpgradeCost(99) + plots.GetPlotTotalExpense(99), 0);
}

TEST_F(PlotTest, AStreetIsOwnedWhole) {
    auto first = plots.GetCityStreetPlots(1);
    ASSERT_EQ(first.size(), 3u);
    EXPECT_TRUE(plots.GetCityStreetPlots(0).empty());
    EXPECT_TRUE(plots.GetCityStreetPlots(4).empty()) << "an event square is of no street";
    EXPECT_EQ(plots.GetCityStreetPlots(7).size(), 4u) << "the special street has four";
    Own({1, 2, 3}, 2);
    EXPECT_TRUE(plots.IsCityStreetAllOwner(2, 2));
    EXPECT_FALSE(plots.IsCityStreetAllOwner(2, 1));
    // Three unowned plots share the value 0, but that must not count as a street owned by 0.
    Own({5, 6, 8}, 0);
    EXPECT_FALSE(plots.IsCityStreetAllOwner(5, 0));
    // Three plots of the special street are not enough; square 34 completes it.
    Own({7, 16, 25}, 1);
    EXPECT_FALSE(plots.IsCityStreetAllOwner(7, 1));
    Own({34}, 1);
    EXPECT_TRUE(plots.IsCityStreetAllOwner(7, 1));
    std::vector<int> ids;
    EXPECT_TRUE(save->playerDatas[0]->FinanceService().StreetAllOwner(16, ids));
    EXPECT_THAT(ids, ElementsAre(7, 16, 25, 34));
}

TEST_F(PlotTest, ThePurchaseThatCompletesAStreetSaysSo) {
    Heard<PlotInfoChange> heard;
    EXPECT_TRUE(plots.BuyPlot(1, 1, false).empty());
    EXPECT_TRUE(plots.BuyPlot(1, 2, false).empty());
    EXPECT_EQ(plots.BuyPlot(1, 3, false).size(), 3u);
    EXPECT_TRUE(plots.BuyPlot(1, 3, false).empty()) << "it was whole already";
    EXPECT_TRUE(plots.BuyPlot(1, 99, false).empty());
    // Four of the five calls change a plot and send an event, including the repeated purchase of
    // 3. Square 99 does not exist and stays silent.
    EXPECT_EQ(heard.Count(), 4u);

    Plot(3).level = 3;
    // The buildings stay when a plot is taken back; just the owner is cleared and the flag set,
    // until the next purchase removes the flag.
    plots.RecoverPlot(3);
    EXPECT_EQ(Plot(3).level, 3);
    EXPECT_EQ(Plot(3).owner, 0);
    EXPECT_TRUE(Plot(3).isRecovered);
    plots.BuyPlot(2, 3, false);
    EXPECT_FALSE(Plot(3).isRecovered);
}

TEST_F(PlotTest, ARoundCountsTheEffectsDown) {
    Heard<PlotInfoChange> heard;
    Plot(1).teamFogRound = 1;
    Plot(1).teamGuidedFogTargetRoleId = 2;
    Plot(1).tourismSeasonRound = 1;
    Plot(2).xieYeRound = 2;
    plots.PassRound();
    EXPECT_FALSE(Plot(1).IsHasTrap());
    EXPECT_EQ(Plot(2).xieYeRound, 1);
    // Plot 1 had two effects run out in the same round but is announced once. Plot 2 merely
    // counted from 2 to 1, so nothing is sent for it.
    ASSERT_EQ(heard.Count(), 1u);
    EXPECT_EQ(heard.events[0].plotId, 1);
}

TEST_F(PlotTest, TrapsExcludeEachOther) {
    PlotData& plot = Plot(1);
    plot.bombDuckDileiOwnerRoleId = 2;
    EXPECT_FALSE(plot.CanPlaceBombDuckSpecialTrap());
    EXPECT_TRUE(plot.CanPlaceTrapOverBombDuckSpecial(CardType::DiLei)) << "the duck's mine gives way";
    plot.isHasBanDao = true;
    EXPECT_FALSE(plot.CanPlaceTrapOverBombDuckSpecial(CardType::DiLei));
    plot.streetDoubleRound = 3;
    plot.owner = 1;
    plot.level = 2;
    plot.CleanTrap();
    EXPECT_FALSE(plot.IsHasTrap());
    // Packs two checks into one number: owner 1 and level 2 make 12, so cleaning has left both
    // alone.
    EXPECT_EQ(plot.owner * 10 + plot.level, 12);

    save->playerDatas[0]->hasPetBarrier = true;
    save->playerDatas[0]->petBarrierPos = 1;
    // The pet is stored with the player and not with the plot, so HasBoardEffect has to look at
    // the players too, while IsHasTrap does not count it.
    EXPECT_TRUE(plot.HasBoardEffect());
    EXPECT_FALSE(plot.IsHasTrap());
}

}  // namespace
}  // namespace Zantor
