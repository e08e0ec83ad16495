// The panels on which squares are bought and tolls are paid, as people meet them: with the board's buttons,
// in a game of four in its sixth round.
#include "engine/core/Lists.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GameEvents.h"
#include "game/model/GuideUtil.h"
#include "game/model/PanelRecords.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotMgr.h"
#include "game/model/SpecialPlotExtraRewardUtil.h"
#include "PanelTest.h"
#include "samples/PanelSamples.h"
#include "ui/panels/property/UIBuyPlotParam.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {
namespace {

// Plays purchases, upgrades and tolls through their panels and compares cash, owners and levels
// afterwards. The base fixture starts a sample game and picks a player, another player and a
// square; BuyPanel and TollPanel add the opening of their own panel. The tests then press board
// buttons, let time pass or close the panel, and look at the shared game data. The counter answers
// tells how often onClose was called and is not reset within a test, so a second opening expects
// 2.
class PropertyPanels : public PanelTest {
protected:
    PropertyPanels() {
        sample.StartGame();
        // The tutorial would speak up in the purchases and wait to be heard, so it is off unless a
        // test turns it on.
        GuideUtil::SetGuideEnabled(false);
        player = sample.Player();
        owner = sample.Other();
        plot = sample.Plot();
    }

    bool StepUntilClosed(const std::string& panel, double limit = 20) {
        return StepUntil(limit, [&] { return !Panels().IsActive(panel); });
    }
    // Takes the first text at or below the named object. The panel and the object must exist, as
    // neither is checked for null.
    static std::string TextOf(const std::string& panel, const std::string& name) {
        return Panels().GetPanel(panel)->Object().FindBelow(name)->GetInChildren<engine::Text>()->GetText();
    }

    PanelSample sample;
    std::shared_ptr<PlayerData> player, owner;
    std::shared_ptr<PlotData> plot;
    int answers = 0;
};

class BuyPanel : public PropertyPanels {
protected:
    // Read while the square is still unowned. The base constructor has already chosen plot by now.
    BuyPanel() { price = GameControlMgr::Instance()->PlotMgr().GetBuyPrice(plot->id); }

    void Open() {
        auto param = std::make_shared<UIBuyPlotParam>();
        param->plotData = plot;
        param->onClose = [this] { ++answers; };
        Panels().ShowPanel("UIBuyPlot", param);
        StepFor(0.5);
    }

    int price = 0;
};

TEST_F(BuyPanel, TheLeftButtonBuysAndTheRightOneLeavesIt) {
    const int cash = player->cash;
    Open();
    Press(Middle);
    EXPECT_TRUE(Panels().IsActive("UIBuyPlot"));
    Press(Right);
    EXPECT_FALSE(Panels().IsActive("UIBuyPlot"));
    EXPECT_EQ(std::tuple(player->cash, plot->owner, answers), std::tuple(cash, 0, 1));

    // The first yes counts: neither a second press on the left button nor a late no changes it,
    // and the price is taken once.
    Open();
    Press(Left);
    Press(Left);
    Press(Right);
    EXPECT_TRUE(Panels().IsActive("UIBuyPlot"));
    EXPECT_TRUE(StepUntilClosed("UIBuyPlot"));
    EXPECT_EQ(std::tuple(player->cash, plot->owner, answers), std::tuple(cash - price, player->roleId, 2));
}

TEST_F(BuyPanel, TheSealIsNotSeenBeforeItLands) {
    Open();
    const engine::SceneObject* seal = Panels().GetPanel("UIBuyPlot")->Object().FindBelow("tag_success");
    // The 0 replaces the usual time after a press, so that the seal can be caught in the first
    // step in which it is active.
    Press(Left, 0);
    ASSERT_TRUE(StepUntil(1, [&] { return seal->IsActiveSelf(); }));
    EXPECT_LT(seal->Get<engine::Image>()->Color().a, 0.2f);
}

TEST_F(BuyPanel, WhoCantPayIsToldSoAndSentOn) {
    // One short of the price is refused, and the panel closes by itself with the square still
    // free. Exactly the price is enough further down and leaves 0.
    player->cash = price - 1;
    Open();
    Press(Left);
    StepFor(1.5);
    EXPECT_TRUE(Panels().IsActive("UIBuyPlot"));
    StepFor(0.5);
    EXPECT_FALSE(Panels().IsActive("UIBuyPlot"));
    EXPECT_EQ(std::tuple(player->cash, plot->owner, answers), std::tuple(price - 1, 0, 1));
    player->cash = price;
    Open();
    Press(Left);
    EXPECT_TRUE(StepUntilClosed("UIBuyPlot"));
    EXPECT_EQ(std::tuple(player->cash, plot->owner, answers), std::tuple(0, player->roleId, 2));
}

// Whether it is closed before the money has gone, or opened for the next question.
TEST_F(BuyPanel, AYesCountsHoweverThePanelEnds) {
    const int cash = player->cash;
    Open();
    Press(Left);
    // The money is still there after the press. It goes when ClosePanel is called, with no step in
    // between, so closing has to settle a pending yes itself.
    EXPECT_EQ(player->cash, cash);
    Panels().ClosePanel("UIBuyPlot");
    EXPECT_EQ(std::tuple(player->cash, plot->owner, answers), std::tuple(cash - price, player->roleId, 1));

    // The square now belongs to the player, so the same panel offers an upgrade, and its cost is
    // asked after the purchase.
    const int upgrade = GameControlMgr::Instance()->PlotMgr().GetUpgradeCost(plot->id);
    Open();
    Press(Left);
    // Opening again while the yes is pending settles it first, which makes the second answer. The
    // two seconds that follow show that the cost isn't taken again.
    Open();
    EXPECT_EQ(std::tuple(player->cash, plot->level, answers), std::tuple(cash - price - upgrade, 1, 2));
    StepFor(2);
    EXPECT_EQ(player->cash, cash - price - upgrade);
}

TEST_F(BuyPanel, AFullStreetRisesBeforeTheGameGoesOn) {
    const auto street = GameControlMgr::Instance()->PlotMgr().GetCityStreetPlots(plot->id);
    // The player gets the rest of the street at level 1, so buying plot completes it. Every square
    // then rises by one: the others to 2, the new one to 1.
    for (auto& other : street)
        if (other != plot) std::tie(other->owner, other->level) = std::tuple(player->roleId, 1);
    Open();
    Press(Left);
    EXPECT_TRUE(StepUntilClosed("UIBuyPlot"));
    // Waited for separately, since the answer may come later than the closing of the buying panel.
    EXPECT_TRUE(StepUntil(20, [&] { return answers == 1; }));
    for (auto& other : street) EXPECT_EQ(other->level, other == plot ? 1 : 2);
}

// It has something to say about the first square, and about the second one of a street, for which it doesn't
// wait until the money has been counted.
TEST_F(BuyPanel, TheTutorialClosesItWhenItHasSpoken) {
    GuideUtil::SetGuideEnabled(true);
    const auto street = GameControlMgr::Instance()->PlotMgr().GetCityStreetPlots(plot->id);
    for (const bool second : {false, true}) {
        // The condition covers both parts before the question mark, so plot itself is free in both
        // rounds and can be bought again at the same price.
        for (auto& other : street) other->owner = second && other != plot ? player->roleId : 0;
        // Keeps the purchase from completing the street in the second round, provided that plot is
        // not the last square itself.
        street.back()->owner = 0;
        const int cash = player->cash;
        Open();
        Press(Left);
        EXPECT_TRUE(HearTutorial());
        EXPECT_TRUE(StepUntilClosed("UIBuyPlot"));
        EXPECT_EQ(std::tuple(player->cash, answers), std::tuple(cash - price, second ? 2 : 1));
    }
}

class TollPanel : public PropertyPanels {
protected:
    // Each number is one step of the toll. No time passes here, so the tests count theirs from the
    // moment of opening.
    void Open(std::vector<int> count) {
        auto param = std::make_shared<PassExpenseData>();
        param->GiveRole = player;
        param->GetRole = owner;
        param->PlotDatas = GameControlMgr::Instance()->PlotMgr().GetCityStreetPlots(plot->id);
        param->Count = std::move(count);
        param->OnClose = [this] { ++answers; };
        param->OnPaySuccessWithAmount = [this](int amount) { paid.push_back(amount); };
        Panels().ShowPanel("UIPassExpense", param);
    }

    std::vector<int> paid;
};

TEST_F(TollPanel, PaysInStepsCashFirst) {
    std::tie(player->cash, player->invest, owner->cash) = std::tuple(300, 200, 1000);
    Open({100, 250, 50});
    // The sums run 100, 100 + 250 = 350 and 350 + 50 = 400. They are looked for at 0.74, 1.48 and
    // 2.22 seconds, when each must not be shown yet and no cash has moved.
    for (const char* shown : {"100", "350", "400"}) {
        StepFor(0.74);
        EXPECT_EQ(player->cash, 300);
        EXPECT_NE(TextOf("UIPassExpense", "count"), shown);
    }
    EXPECT_TRUE(StepUntilClosed("UIPassExpense"));
    // Of the 400, cash gives its 300 and invest the missing 100, which leaves 100 of 200. The
    // owner goes from 1000 to 1400, and the amount is reported once, as a whole.
    EXPECT_EQ(std::tuple(player->cash, player->invest, owner->cash), std::tuple(0, 100, 1400));
    EXPECT_THAT(paid, testing::ElementsAre(400));
    EXPECT_EQ(answers, 1);
}

TEST_F(TollPanel, WhoCantPayItAllGoesBroke) {
    std::tie(player->cash, player->invest, owner->cash) = std::tuple(100, 50, 1000);
    Open({300, 100});
    StepFor(1.2);
    EXPECT_EQ(TextOf("UIPassExpense", "count"), "400");
    EXPECT_TRUE(StepUntilClosed("UIPassExpense", 1));
    // The toll is 400, but the player has only 100 + 50, so the owner gets 150. onClose is not
    // called; the bankruptcy takes over and leaves three of the four players.
    EXPECT_EQ(std::tuple(player->cash, player->invest, owner->cash), std::tuple(0, 0, 1150));
    EXPECT_EQ(answers, 0);
    auto& players = GameControlMgr::Instance()->PlayerMgr().PlayerDatas();
    EXPECT_TRUE(StepUntil(10, [&] { return players.size() == 3; })) << "his bankruptcy has not begun";
}

TEST_F(TollPanel, IsPaidOnceHoweverThePanelEnds) {
    std::tie(player->cash, owner->cash) = std::tuple(1000, 0);
    Open({100});
    // The second toll arrives while the first is still on show, and the first is paid at once.
    // Together they move 300, from 1000 to 700.
    Open({200});
    EXPECT_THAT(paid, testing::ElementsAre(100));
    StepFor(1.6);
    const auto& payer = *Panels().GetPanel("UIPassExpense")->Object().FindBelow("giveRole");
    EXPECT_EQ(payer.GetInChildren<RoleSpinePlayer>()->CurrentAnimationName(), "sad");
    Panels().ClosePanel("UIPassExpense");
    StepFor(1);
    EXPECT_THAT(paid, testing::ElementsAre(100, 200));
    EXPECT_EQ(std::tuple(player->cash, owner->cash, answers), std::tuple(700, 300, 2));
}

// The first square of the special street that is offered to a player explains itself.
TEST_F(PropertyPanels, OnePressEndsTheTutorialAndBuys) {
    GuideUtil::SetGuideEnabled(true);
    auto param = std::make_shared<UIBuyPlotParam>();
    param->plotData = GameControlMgr::Instance()->PlotMgr().GetPlotData(16);
    param->plotData->owner = 0;
    param->onClose = [this] { ++answers; };
    auto& game = *GameControlMgr::Instance()->GameControlData();

    player->cash = 10;
    Panels().ShowPanel("UIBuySpecialPlot", param);
    // Far longer than a refusal takes without the tutorial. The one press then ends guide 7 and
    // answers the question, and the square stays free for want of cash.
    StepFor(8);
    EXPECT_TRUE(Panels().IsActive("UIBuySpecialPlot")) << "it waits for him, though he can't pay";
    EXPECT_EQ(game.curGuideId, 7);
    Press(Left);
    EXPECT_TRUE(engine::Contains(game.completedGuides, 7));
    EXPECT_TRUE(StepUntilClosed("UIBuySpecialPlot", 4));
    EXPECT_EQ(param->plotData->owner, 0);

    // Forgetting the finished guide lets it start again, this time for a player who can pay.
    game.completedGuides.clear();
    player->cash = 5000;
    Panels().ShowPanel("UIBuySpecialPlot", param);
    StepFor(0.6);
    Press(Left);
    StepFor(1);
    EXPECT_EQ(param->plotData->owner, player->roleId);
    EXPECT_EQ(game.curGuideId, 0);
    GuideUtil::SetGuideEnabled(false);
    EXPECT_TRUE(StepUntil(20, [this] { return answers == 2; }));
}

TEST_F(PropertyPanels, AYesToASpecialSquareCountsWhenItIsClosed) {
    auto param = std::make_shared<UIBuyPlotParam>();
    param->plotData = GameControlMgr::Instance()->PlotMgr().GetPlotData(25);
    param->plotData->owner = player->roleId;
    param->plotData->level = 1;
    // Asked after owner and level are set and before the upgrade, since afterwards the level is
    // another.
    const int cash = player->cash, cost = GameControlMgr::Instance()->PlotMgr().GetUpgradeCost(25);
    Panels().ShowPanel("UIUpSpecailPlot", param);
    StepFor(0.6);
    Press(Left);
    Panels().ClosePanel("UIUpSpecailPlot");
    EXPECT_EQ(param->plotData->level, 2);
    // The upgrade also brings a bonus, so the cost alone doesn't explain the new cash.
    EXPECT_EQ(player->cash, cash - cost + SpecialPlotExtraRewardUtil::DreamFactoryExtraCash);
}

}  // namespace
}  // namespace Zantor
