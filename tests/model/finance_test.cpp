#include "game/model/PanelRecords.h"
#include "support/ModelTest.h"

namespace Zantor {
namespace {

class FinanceTest : public ModelTest {
protected:
    Player player = Seat({RoleId::JumpFrog, RoleId::BombDuck})[0];
    Player other = save->playerDatas[1];
    PlayerFinanceService& finance = player->FinanceService();
};

TEST_F(FinanceTest, CashStaysWithinItsBounds) {
    constexpr int Most = 2147483647;
    struct {
        int cash;
        void (PlayerFinanceService::*change)(int);
        int count, after;
        std::size_t events;
    } cases[] = {
        {300, &PlayerFinanceService::SubCash, 500, 0, 1},
        {300, &PlayerFinanceService::SubCash, -5, 300, 0},
        {300, &PlayerFinanceService::AddCash, 0, 300, 0},
        {Most - 5, &PlayerFinanceService::AddCash, 10, Most, 1},
        {400, &PlayerFinanceService::UpdateCash, -1000, 0, 1},
        {Most, &PlayerFinanceService::UpdateCash, 1, Most, 1},
        {400, &PlayerFinanceService::UpdateCash, 0, 400, 1},
    };
    for (auto& c : cases) {
        Heard<UpdateCashEvent> heard;
        player->cash = c.cash;
        (finance.*c.change)(c.count);
        EXPECT_EQ(player->cash, c.after) << c.cash << " and " << c.count;
        EXPECT_EQ(heard.Count(), c.events);
    }
    EXPECT_TRUE(HasLogged(" 现金300不足500，只能扣到0"));

    player->cash = 300;
    EXPECT_FALSE(finance.SubCashAndCheckGoBroke(300));
    EXPECT_TRUE(finance.SubCashAndCheckGoBroke(1));
}

TEST_F(FinanceTest, TheHandLimitLeavesOutTheSkillCard) {
    Set("maxCardCount", "5");
    finance.EnsureRoleSkillCard(1001);
    finance.UpdateCard(5, 4, false);
    finance.UpdateCard(8, 3, false);
    EXPECT_TRUE(HasLogged("拥有卡片总数将超过上限，只能获取1张"));
    EXPECT_EQ(finance.GetNormalCardCount(), 5);
    EXPECT_EQ(finance.GetCardCount(), 6);
    Heard<UpdateCardsEvent> heard;
    finance.UpdateCard(9, 1, true);
    finance.UpdateCard(9, -1, false);
    EXPECT_TRUE(HasLogged("拥有卡片总数达到上限，无法获取"));
    EXPECT_EQ(heard.Count(), 0u);
    finance.UpdateCard(8, -1, false);
    EXPECT_FALSE(finance.HasCard(8));
    EXPECT_EQ(player->cards.size(), 2u);
}

TEST_F(FinanceTest, SkillCardsStayWithTheirRole) {
    finance.UpdateCard(1002, 1, false);
    EXPECT_TRUE(HasLogged("Role skill card 1002 cannot be added to player 1."));
    finance.UpdateCard(1001, 2, false);
    EXPECT_EQ(finance.GetCardCount(1001), 1);
    Heard<UpdateCardsEvent> heard;
    finance.EnsureRoleSkillCard(1001);
    finance.UpdateCard(1001, -1, false);
    EXPECT_TRUE(HasLogged("Role skill card 1001 cannot be removed from player 1 by UpdateCard."));
    EXPECT_EQ(heard.Count(), 0u);
    EXPECT_TRUE(finance.ConsumeCardForUse(1001, 1));
    EXPECT_FALSE(finance.ConsumeCardForUse(1001, 1));
    finance.EnsureRoleSkillCardWithAnimation(1001);
    EXPECT_EQ(heard.Count(), 2u);
}

TEST_F(FinanceTest, OneDevilAndOneOfWhatComesOnce) {
    other->FinanceService().UpdateCard(39, 1, false);
    finance.UpdateCard(39, 1, true);
    EXPECT_FALSE(finance.HasCard(39));
    EXPECT_TRUE(HasLogged("恶魔卡全场最多存在1张，无法继续添加。"));

    Row(&ConfigMgr::mCardList, 8).getlimit = 2;
    finance.UpdateCard(8, 3, false);
    EXPECT_EQ(finance.GetCardCount(8), 1);
    finance.UpdateCard(8, -1, false);
    finance.UpdateCard(8, 1, false);
    EXPECT_FALSE(finance.HasCard(8)) << "once a player";
    finance.UpdateCard(8, 1, true);
    EXPECT_TRUE(finance.HasCard(8)) << "but others may give it";
    finance.UpdateCard(24, 1, false);
    EXPECT_FALSE(finance.HasCard(24)) << "the time bomb is never gained";
}

TEST_F(FinanceTest, ADisplayWaitsUntilEveryScopeIsGone) {
    auto outer = finance.DeferCashPresentation();
    {
        auto inner = finance.DeferCashPresentation();
        inner.Dispose();
        inner.Dispose();
    }
    EXPECT_TRUE(finance.IsCashPresentationDeferred());
    outer.Dispose();
    EXPECT_FALSE(finance.IsCashPresentationDeferred());
}

TEST_F(FinanceTest, AFullHandIsKnownBeforehand) {
    Set("maxCardCount", "6");
    finance.UpdateCard(5, 5, false);
    EXPECT_FALSE(RewardData::IsCardFullBeforeAdd(player, 0));
    EXPECT_TRUE(RewardData::IsCardFullBeforeAdd(player, 1));
    EXPECT_FALSE(RewardData::IsCardFullBeforeAdd(nullptr, 9));
}

// Each step decides when the next one runs.
TEST(PassExpenseTest, StepsRunInTheOrderOfAdding) {
    PassExpenseData data;
    std::string told;
    Action held;
    data.InvokeBeforeShowContinuation([&] { told += "0"; });
    data.AddBeforeShowContinuation(nullptr);
    data.AddBeforeShowContinuation([&](Action next) { told += "a", next(); });
    data.AddBeforeShowContinuation([&](Action next) { told += "b", held = next; });
    data.AddBeforeShowContinuation([&](Action next) { told += "c", next(); });
    data.InvokeBeforeShowContinuation([&] { told += "!"; });
    EXPECT_EQ(told, "0ab");
    held();
    EXPECT_EQ(told, "0abc!");

    told.clear();
    EXPECT_FALSE(data.HasPaySuccessWithAmountContinuation());
    for (int step : {1, 2, 3})
        data.AddPaySuccessWithAmountContinuation(
            [&, step](int amount, Action next) { told += std::to_string(amount + step), next(); });
    data.InvokePaySuccessWithAmountContinuation(5, [&] { told += "!"; });
    EXPECT_EQ(told, "678!");
}

}  // namespace
}  // namespace Zantor
