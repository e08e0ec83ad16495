// The panels on which players pay each other, in a game of four in its sixth round.
#include "engine/ui/Text.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GameEvents.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotMgr.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedStateStore.h"
#include "PanelTest.h"
#include "samples/PanelSamples.h"
#include "ui/panels/property/PlotTradePanels.h"
#include "ui/panels/property/UICashChange.h"
#include "ui/panels/property/UICollectMoneyParam.h"
#include "ui/panels/property/UIDiceResult.h"
#include "ui/panels/property/UIGiveMoneyParam.h"
#include "ui/panels/property/UIMsgParam.h"
#include "ui/panels/property/UISpecialExpense.h"
#include "ui/widgets/MoneyCounter.h"

namespace Zantor {
namespace {

using testing::ElementsAre;

class MoneyPanels : public PanelTest {
protected:
    MoneyPanels() {
        sample.StartGame();
        GuideUtil::SetGuideEnabled(false);
        player = sample.Player();
        owner = sample.Other();
        third = GameControlMgr::Instance()->PlayerMgr().GetPlayerDataByRoleId(3);
        for (auto& one : {player, owner, third}) one->cash = 1000;
    }

    static std::shared_ptr<PlotData> Plot(int square) {
        return GameControlMgr::Instance()->PlotMgr().GetPlotData(square);
    }
    bool StepUntilClosed(const std::string& panel, double limit = 20) {
        return StepUntil(limit, [&] { return !Panels().IsActive(panel); });
    }
    static int Amount(const std::string& panel, const std::string& name) {
        return Panels().GetPanel(panel)->Object().FindBelow(name)->Get<MoneyCounter>()->Shown();
    }
    static std::size_t PlayersLeft() { return GameControlMgr::Instance()->PlayerMgr().PlayerDatas().size(); }

    PanelSample sample;
    std::shared_ptr<PlayerData> player, owner, third;
    int answers = 0;
    std::vector<int> paid;
};

// --- The special street

class TourPanel : public MoneyPanels {
protected:
    // He stands on 7. 16 is free, 25 and 34 charge.
    void Open(int first, int second) {
        player->curPos = 7;
        for (auto [square, role] : std::map<int, int>{{7, 1}, {16, 0}, {25, 2}, {34, 3}}) {
            Plot(square)->owner = role;
            Plot(square)->level = role ? 1 : 0;
        }
        auto param = std::make_shared<UISpecialExpenseParam>();
        param->GiveRole = player;
        param->SpecialPlots = {Plot(7), Plot(16), Plot(25), Plot(34)};
        param->Receivers = {{owner, first, {Plot(25)}}, {third, second, {Plot(34)}}};
        param->ArrivalInteractionCompleted = true;
        param->OnClose = [this] { ++answers; };
        param->OnPaySuccessWithAmount = [this](int amount) { paid.push_back(amount); };
        Panels().ShowPanel("UISpecialExpense", param);
    }
    static std::string Tip() {
        auto* tip = Panels().GetPanel("UISpecialExpense")->Object().FindBelow("tips");
        return tip->IsActiveInHierarchy() ? tip->Get<engine::Text>()->GetText() : "";
    }
    static RGBColor Light(int square) {
        return LedStateStore::Instance().GetColor(LedAddressing::PathLed(square));
    }
};

TEST_F(TourPanel, DrivesFromHouseToHouseAndPaysAtTheEnd) {
    player->invest = 500;
    const RGBColor before = Light(20);
    Open(700, 400);
    EXPECT_TRUE(StepUntil(3, [] { return !Tip().empty(); }));
    EXPECT_EQ(Tip(), Localization::GetText("UISpecialExpense.extra03"));
    auto* glow = Panels().GetPanel("UISpecialExpense")->Object().FindBelow("rentHouseGlow");
    EXPECT_FALSE(glow->IsActiveInHierarchy());
    EXPECT_TRUE(StepUntil(3, [&] { return Light(20) == LedColorPalette::Player::ByRoleId(1); }));
    EXPECT_EQ(Light(16), LedColorPalette::Path::White);
    EXPECT_EQ(Light(25), LedColorPalette::Player::ByRoleId(2));
    EXPECT_TRUE(StepUntil(3, [] { return Amount("UISpecialExpense", "count") == 700; }));
    EXPECT_EQ(Amount("UISpecialExpense", "cash"), 300);
    EXPECT_TRUE(glow->IsActiveInHierarchy()) << "the house that is paid doesn't sparkle";
    EXPECT_EQ(player->cash, 1000);
    EXPECT_TRUE(StepUntilClosed("UISpecialExpense"));
    EXPECT_EQ(std::tuple(player->cash, player->invest, owner->cash, third->cash),
              std::tuple(0, 400, 1700, 1400));
    EXPECT_THAT(paid, ElementsAre(1100));
    EXPECT_EQ(answers, 1);
    EXPECT_EQ(Light(20), before) << "the way doesn't get its own light back";
}

TEST_F(TourPanel, EndsWhereTheMoneyDoes) {
    Open(600, 700);
    EXPECT_TRUE(StepUntilClosed("UISpecialExpense"));
    EXPECT_EQ(std::tuple(player->cash, owner->cash, third->cash), std::tuple(0, 1600, 1400));
    EXPECT_TRUE(StepUntil(10, [] { return PlayersLeft() == 3; })) << "his bankruptcy has not begun";
    EXPECT_EQ(answers, 0);
}

TEST_F(TourPanel, IsPaidOnceHoweverItEnds) {
    Open(100, 200);
    Open(50, 60);
    EXPECT_THAT(paid, ElementsAre(300));
    StepFor(1.5);
    Panels().ClosePanel("UISpecialExpense");
    StepFor(3);
    EXPECT_THAT(paid, ElementsAre(300, 110));
    EXPECT_EQ(std::tuple(player->cash, owner->cash, third->cash, answers), std::tuple(590, 1150, 1260, 2));
}

TEST_F(TourPanel, GoesOnHoweverTheTutorialEnds) {
    GuideUtil::SetGuideEnabled(true);
    for (const bool heard : {false, true}) {
        player->cash = 1000;
        Open(100, 200);
        ASSERT_TRUE(StepUntil(30, [] { return Panels().IsActive("UIGuide"); }));
        if (heard)
            HearTutorial();
        else
            Panels().ClosePanel("UIGuide");
        EXPECT_TRUE(StepUntil(30, [&] { return answers == (heard ? 2 : 1); }));
        EXPECT_EQ(player->cash, 700);
    }
}

TEST_F(TourPanel, TheLightKeepsPaceWithTheCar) {
    const struct {
        int from, to, msPerSquare;
        std::vector<int> path;
    } cases[] = {{7, 8, 100, {}}, {34, 2, 40, {35, 0, 1}}, {5, 5, 180, {}}};
    for (auto& one : cases) {
        EXPECT_EQ(UISpecialExpense::GetExpenseTravelPath(one.from, one.to), one.path);
        EXPECT_EQ(UISpecialExpense::GetTravelMsPerSquare((one.to - one.from + 36) % 36), one.msPerSquare);
    }
    EXPECT_EQ(UISpecialExpense::GetTravelMsPerSquare(9), 20);
    const std::map<int, int> notes{{0, 3}, {200, 3}, {201, 4}, {1000, 7}, {1801, 12}, {90000, 12}};
    for (auto [amount, count] : notes) EXPECT_EQ(UISpecialExpense::GetNoteCount(amount), count) << amount;
}

// --- From one to another

TEST_F(MoneyPanels, MoneyIsTakenAndTheLoserHeardOut) {
    const struct {
        int cash, invest, cashAfter, investAfter, received;
        double atLeast;
        bool goBroke;
    } cases[] = {{1000, 0, 400, 0, 600, 3.4, false},
                 {200, 500, 0, 100, 600, 3.4, false},
                 {100, 100, 0, 0, 200, 2.9, true}};
    for (auto& one : cases) {
        std::tie(owner->cash, owner->invest, player->cash) = std::tuple(one.cash, one.invest, 0);
        auto param = std::make_shared<UIGiveMoneyParam>();
        param->Count = 600;
        param->GiveRole = owner;
        param->GetRole = player;
        param->OnClose = [this] { ++answers; };
        param->OnPaySuccessWithAmount = [this](int amount) { paid.push_back(amount); };
        Panels().ShowPanel("UIGiveMoney", param);
        StepFor(1.9);
        EXPECT_EQ(player->cash, 0);
        EXPECT_EQ(Amount("UIGiveMoney", "count"), one.received);
        StepFor(one.atLeast - 1.9);
        EXPECT_TRUE(Panels().IsActive("UIGiveMoney"));
        EXPECT_TRUE(StepUntilClosed("UIGiveMoney", 8.1 - one.atLeast));
        EXPECT_EQ(std::tuple(owner->cash, owner->invest, player->cash),
                  std::tuple(one.cashAfter, one.investAfter, one.received));
    }
    EXPECT_THAT(paid, ElementsAre(600, 600, 200));
    EXPECT_EQ(answers, 2);
    EXPECT_TRUE(StepUntil(10, [] { return PlayersLeft() == 3; }));
}

TEST_F(MoneyPanels, WhoeverHearsOfThePaymentMayCloseThePanel) {
    for (const int cash : {1000, 100}) {
        owner->cash = cash;
        owner->invest = 0;
        auto param = std::make_shared<UIGiveMoneyParam>();
        param->Count = 600;
        param->GiveRole = owner;
        param->GetRole = player;
        const std::weak_ptr<UIGiveMoneyParam> alive = param;
        param->OnPaySuccessWithAmount = [this, alive](int amount) {
            Panels().ClosePanel("UIGiveMoney");
            EXPECT_FALSE(alive.expired());
            paid.push_back(amount);
        };
        Panels().ShowPanel("UIGiveMoney", std::exchange(param, nullptr));
        EXPECT_TRUE(StepUntilClosed("UIGiveMoney"));
        StepFor(1);
    }
    EXPECT_THAT(paid, ElementsAre(600, 100));
}

TEST_F(MoneyPanels, ACounterAskedBackTurnsRound) {
    MoneyCounter& cash =
        *engine::Template::Parse(R"(<MoneyCounter number="it"><Text name="it"/></MoneyCounter>)", "test")
             ->Instantiate(engine::Scene::App())
             ->Get<MoneyCounter>();
    cash.Show(100);
    cash.CountTo(50);
    cash.CountTo(100);
    StepFor(1);
    EXPECT_EQ(cash.Shown(), 100);
}

TEST_F(MoneyPanels, EverybodyPaysOnceAlsoWhenItIsClosedEarly) {
    for (const double closedAfter : {0.2, 1.2, 20.0}) {
        std::tie(owner->cash, owner->invest, third->cash, player->cash) = std::tuple(500, 300, 1000, 0);
        auto param = std::make_shared<UICollectMoneyParam>();
        param->GetRole = player;
        param->targets = {{owner, 600}, {nullptr, 600}, {third, 600}, {third, 0}};
        param->OnClose = [this] { ++answers; };
        Panels().ShowPanel("UICollectMoney", param);
        StepUntil(closedAfter, [] { return !Panels().IsActive("UICollectMoney"); });
        Panels().ClosePanel("UICollectMoney");
        EXPECT_EQ(std::tuple(owner->cash, owner->invest, third->cash, player->cash),
                  std::tuple(0, 200, 400, 1200));
    }
    EXPECT_EQ(answers, 3);
}

TEST_F(MoneyPanels, TheFirstWhoCantPayLeavesTheGame) {
    std::tie(owner->cash, owner->invest, third->cash, third->invest) = std::tuple(100, 50, 0, 0);
    auto param = std::make_shared<UICollectMoneyParam>();
    param->GetRole = player;
    param->targets = {{owner, 600}, {third, 600}};
    param->OnClose = [this] { ++answers; };
    Panels().ShowPanel("UICollectMoney", param);
    EXPECT_TRUE(StepUntilClosed("UICollectMoney"));
    EXPECT_EQ(player->cash, 1150);
    EXPECT_TRUE(StepUntil(10, [] { return PlayersLeft() == 3; }));
    EXPECT_EQ(GameControlMgr::Instance()->PlayerMgr().GetPlayerDataByRoleId(owner->roleId), nullptr);
    EXPECT_EQ(answers, 0);
}

// --- A swap of squares

class SwapPanel : public MoneyPanels {
protected:
    void Open(int level, int offeredLevel) {
        auto param = std::make_shared<UIMsgParam>();
        param->plotData1 = Plot(5);
        param->plotData2 = Plot(6);
        for (auto& plot : {param->plotData1, param->plotData2}) plot->owner = 1 + (plot->id == 6);
        param->plotData1->level = level;
        param->plotData2->level = offeredLevel;
        param->onConfirm = [this] { ++answers; };
        param->onCancel = [this] { ++refusals; };
        Panels().ShowPanel("UIMsg", param);
        StepFor(0.5);
    }
    void Press(std::vector<int> buttons) {
        for (int button : buttons) {
            ClickBoardBtn event;
            event.btnId = button;
            GameEventMgr::BroadcastNow(event);
            StepFor(0.3);
        }
    }
    static constexpr int Left = 1, Middle = 2, Right = 4;
    int refusals = 0;
};

TEST_F(SwapPanel, IsAnsweredOnceWithWhatWasChosen) {
    const struct {
        std::vector<int> buttons;
        int answers, refusals;
    } cases[] = {{{Middle, Middle}, 1, 0}, {{Right, Right, Middle}, 2, 0}, {{Left, Middle}, 2, 1}};
    for (auto& one : cases) {
        Open(1, 1);
        Press(one.buttons);
        EXPECT_FALSE(Panels().IsActive("UIMsg"));
        EXPECT_EQ(std::tuple(answers, refusals), std::tuple(one.answers, one.refusals));
    }
    Open(1, 1);
    Panels().ClosePanel("UIMsg");
    EXPECT_EQ(refusals, 2) << "nobody has said yes";
    EXPECT_EQ(std::tuple(Plot(5)->level, Plot(6)->level), std::tuple(1, 1));
}

TEST_F(SwapPanel, BotsRefuseWhatIsWorthLess) {
    player->isBot = true;
    for (const int offered : {0, 4}) {
        Open(2, offered);
        for (int step = 0; step < 4 && Panels().IsActive("UIMsg"); ++step) {
            Panels().GetPanel("UIMsg")->BotStep(player);
            StepFor(0.5);
        }
        EXPECT_FALSE(Panels().IsActive("UIMsg"));
    }
    EXPECT_EQ(std::tuple(answers, refusals), std::tuple(1, 1));

    auto withoutSquares = std::make_shared<UIMsgParam>();
    withoutSquares->onConfirm = [this] { ++answers; };
    Panels().ShowPanel("UIMsg", withoutSquares);
    StepFor(0.5);
    Panels().GetPanel("UIMsg")->BotStep(player);
    StepFor(0.5);
    EXPECT_EQ(answers, 2) << "the bot's turn stands still";
}

TEST_F(MoneyPanels, AForcedPurchaseIsPaidOnceAndFromCashOnly) {
    for (const double closedAfter : {0.5, 20.0}) {
        std::tie(player->cash, player->invest, owner->cash) = std::tuple(300, 900, 0);
        auto param = std::make_shared<UIQiangMaiPlotParam>();
        std::tie(param->buyPlayer, param->sellPlayer, param->plotData) = std::tuple(player, owner, Plot(5));
        param->cost = 500;
        param->payCostInPanel = true;
        param->buyCallback = [this] { ++answers; };
        Panels().ShowPanel("UIQiangMaiPlot", param);
        StepUntil(closedAfter, [] { return !Panels().IsActive("UIQiangMaiPlot"); });
        Panels().ClosePanel("UIQiangMaiPlot");
        EXPECT_EQ(std::tuple(player->cash, player->invest, owner->cash), std::tuple(0, 900, 300));
    }
    EXPECT_EQ(answers, 2);
}

// Nothing opens these three yet, so they have no place among the panels.
TEST_F(MoneyPanels, MoneyOfSeveralPlayersChangesWhenItHasBeenRead) {
    UIPanelMgr::Instance()->RegisterPanel<UICashChange>(PanelDepth::Depth_1);
    UIPanelMgr::Instance()->RegisterPanel<UIDiceResult>(PanelDepth::Depth_1);
    UIPanelMgr::Instance()->RegisterPanel<UITransforPlot>(PanelDepth::Depth_1);
    player->invest = 80;
    auto changes = std::make_shared<UICashChangeParam>();
    changes->cashChanges = {{player, -50, true}, {owner, 200}, {third, -300}, {owner, 10}, {owner, -10}};
    changes->onClose = [this] { ++answers; };
    Panels().ShowPanel("UICashChange", changes);
    StepFor(2.9);
    EXPECT_EQ(player->invest, 80);
    const engine::Transform& all = Panels().GetPanel("UICashChange")->GetTransform();
    const auto rows = all.Object().GetAllInChildren<GeMingItem>();
    ASSERT_EQ(rows.size(), 5u) << "more than the template has";
    for (const GeMingItem* row : rows)
        for (const engine::Vector3& corner : row->GetTransform().WorldCorners())
            EXPECT_TRUE(all.LocalRect().Contains(engine::Vector2(all.ToLocal(corner))));
    EXPECT_TRUE(StepUntilClosed("UICashChange", 0.2));
    EXPECT_EQ(std::tuple(player->invest, owner->cash, third->cash), std::tuple(30, 1200, 700));

    auto dice = std::make_shared<DiceResultData>();
    std::tie(dice->dice1, dice->dice2) = std::tuple(3, 4);
    dice->onClose = [this] { ++answers; };
    Panels().ShowPanel("UIDiceResult", dice);
    auto transfer = std::make_shared<UIUITransforPlotParam>();
    std::tie(transfer->leftPlayer, transfer->rightPlayer, transfer->plotData) =
        std::tuple(player, owner, Plot(5));
    transfer->titleFormat = "{0}";
    transfer->callback = [this] { ++answers; };
    transfer->cost = 700;
    Panels().ShowPanel("UITransforPlot", transfer);
    EXPECT_TRUE(Panels().GetPanel("UITransforPlot")->Object().FindBelow("cost")->IsActiveInHierarchy());
    EXPECT_TRUE(StepUntil(10, [this] { return answers == 3; }));
}

// --- A new week

TEST_F(MoneyPanels, InvestmentsBearInterest) {
    const auto data = GameControlMgr::Instance()->GameControlData();
    data->curRate = 10;
    std::tie(player->invest, owner->invest, third->invest) = std::tuple(1000, 255, 0);
    Panels().ShowPanel("UIInvestSettment", Counting(answers));
    EXPECT_EQ(std::tuple(player->invest, owner->invest, third->invest), std::tuple(1100, 280, 0));
    StepFor(2.9);
    EXPECT_EQ(answers, 0);
    StepFor(0.2);
    EXPECT_EQ(answers, 1);

    data->curRate = 0;
    Panels().ShowPanel("UIInvestSettment", Counting(answers));
    EXPECT_EQ(player->invest, 1100);
    EXPECT_GT(data->curRate, 0);
}

TEST_F(MoneyPanels, TheRichestAndThePoorestGetACard) {
    const auto fourth = GameControlMgr::Instance()->PlayerMgr().GetPlayerDataByRoleId(4);
    std::tie(player->cash, owner->cash, third->cash, fourth->cash) = std::tuple(3000, 1000, 3000, 1500);
    const auto cards = [&] {
        std::vector<int> counts;
        for (auto& one : {player, owner, third, fourth})
            counts.push_back(one->FinanceService().GetNormalCardCount());
        return counts;
    };
    for (auto& one : {player, owner, third, fourth}) one->cards.clear();
    Panels().ShowPanel("UIAssetRank", Counting(answers));
    EXPECT_TRUE(StepUntilClosed("UIAssetRank"));
    EXPECT_THAT(cards(), ElementsAre(0, 0, 0, 0)) << "they have not been shown yet";
    EXPECT_TRUE(StepUntil(20, [this] { return answers == 1; }));
    EXPECT_THAT(cards(), ElementsAre(1, 1, 1, 0));
}

}  // namespace
}  // namespace Zantor
