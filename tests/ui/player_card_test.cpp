// The players' cards on the main screen: what they show, and how they show that it changed.
#include "engine/assets/Catalogue.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "game/model/RoleChargeUtil.h"
#include "support/ModelTest.h"
#include "ui/effects/UIRoleTurnEffect.h"
#include "ui/panels/main_screen/MisfortuneMarkers.h"
#include "ui/widgets/RoleInfoItem.h"
#include "ui/widgets/RoleSpinePlayer.h"
#include "ui/widgets/UIImageSweepLight.h"

namespace Zantor {
namespace {

struct ControlInState : GameControlMgr {
    PlayGameProcedure turn = PlayGameProcedure::WaitUsePropOrThrowDice;
    PlayGameProcedure GetCurrentState() const override { return turn; }
};

class PlayerCardTest : public ModelTestWith<ControlInState> {
protected:
    PlayerCardTest() : seats(Seat({1, 2, 3})) {
        for (auto& player : seats) player->cash = 1000;
        screen = &engine::Scene::App().CreateRect("screen");
        screen->Add<MisfortuneMarkers>();
        card = &AddCard(seats[0]);
    }

    RoleInfoItem& AddCard(const Player& player) {
        auto* object = engine::Catalogue::Instantiate("Assets/Prefabs/Pieces/RoleInfoItem.prefab", screen);
        auto& item = *object->Get<RoleInfoItem>();
        item.Init(player);
        return item;
    }
    engine::SceneObject& Part(const std::string& name) const { return *card->Object().FindBelow(name); }
    bool Shows(const std::string& name) const { return Part(name).IsActiveInHierarchy(); }
    std::string Cash() const {
        EXPECT_EQ(Part("smallCash").Get<engine::Text>()->GetText(),
                  Part("bigCash").Get<engine::Text>()->GetText());
        return Part("bigCash").Get<engine::Text>()->GetText();
    }
    float Charge() const { return Part("skillSlider").Get<engine::Slider>()->Fraction(); }

    std::vector<Player> seats;
    engine::SceneObject* screen;
    RoleInfoItem* card;
};

TEST_F(PlayerCardTest, IsMarkedForItsTurnAndLetGo) {
    const auto& mark = *Part("turnEffect").Get<UIRoleTurnEffect>();
    const auto scale = [&] { return Part("bigBg").GetTransform().LocalScale().x; };
    EXPECT_LT(scale(), 1);  // it pops out from here
    EXPECT_EQ(mark.SparkCount(), 24);
    card->Refresh();
    EXPECT_EQ(mark.SparkCount(), 24);
    StepFor(0.3);
    EXPECT_GT(scale(), 1.03f);
    GameControlMgr::Instance()->GameControlData()->curPlayerIndex = 1;
    card->Refresh();
    EXPECT_EQ(scale(), 1);
    EXPECT_EQ(mark.SparkCount(), 0);
}

TEST_F(PlayerCardTest, ShowsAChangeOfCashAndThenCounts) {
    EXPECT_EQ(Cash(), "1000");
    card->PlayCashChangeAnim(500);
    EXPECT_EQ(Cash(), "1000");
    StepFor(0.3);
    EXPECT_EQ(Cash(), "<color=#46E878>+500</color>");
    seats[0]->cash += 200;  // nobody tells of it
    StepFor(0.2);
    EXPECT_EQ(Cash(), "<color=#46E878>+700</color>");
    StepFor(0.9);
    EXPECT_NEAR(std::stoi(Cash()), 1350, 20);
    EXPECT_TRUE(StepUntil(0.7, [&] { return Cash() == "1700"; }));

    StepFor(0.1);
    card->PlayCashChangeAnim(-800);
    StepFor(0.3);
    EXPECT_EQ(Cash(), "<color=#FF5364>-800</color>");
}

TEST_F(PlayerCardTest, WaitsWithTheOldAmountWhileItIsHidden) {
    int answers = 0;
    card->PlayCashChangeAnim(500);
    StepFor(0.5);
    screen->SetActive(false);
    EXPECT_EQ(Cash(), "1000");
    card->PlayCashChangeAnim(-200);
    card->PlayCashBalanceAnimation(0, 0, [&] { ++answers; });
    StepFor(3);
    EXPECT_EQ(Cash(), "1000");
    EXPECT_EQ(answers, 1);
    screen->SetActive(true);
    card->Refresh();
    StepFor(0.1);
    EXPECT_EQ(Cash(), "<color=#46E878>+300</color>");

    screen->SetActive(false);
    card->PlayCashChangeAnim(-300);
    screen->SetActive(true);
    StepFor(0.1);
    EXPECT_EQ(Cash(), "1000");  // it has come to nothing

    card->PlayCashChangeAnim(400);
    StepFor(0.7);
    screen->SetActive(false);
    EXPECT_EQ(Cash(), "1400") << "its change has been seen";
}

TEST_F(PlayerCardTest, AnotherPlayerDropsWhatWasStillToBeShown) {
    card->PlayCashChangeAnim(500);
    StepFor(0.1);
    seats[1]->cash = 77;
    card->Init(seats[1]);
    StepFor(0.1);
    EXPECT_EQ(Cash(), "77");

    screen->SetActive(false);
    seats[1]->cash = 177;
    card->Init(seats[1]);  // the same again
    screen->SetActive(true);
    StepFor(0.1);
    EXPECT_EQ(Cash(), "<color=#46E878>+100</color>");
}

TEST_F(PlayerCardTest, TheChargeGrowsWithLightAndFallsWithout) {
    const int limit = RoleChargeUtil::GetChargeLimit(seats[0]);
    ASSERT_GT(limit, 1);
    EXPECT_EQ(Charge(), 0);
    seats[0]->roleChargeProgress = limit;
    Step();
    EXPECT_FALSE(Part("sweepLight").Get<UIImageSweepLight>()->IsSweepActive());
    StepFor(0.4);
    EXPECT_TRUE(Shows("bigNewEnergy"));
    EXPECT_LT(Part("skillSlider").GetTransform().LocalScale().y, 0.83f);
    StepFor(1.6);
    EXPECT_FALSE(Shows("bigNewEnergy"));
    EXPECT_EQ(Part("skillSlider").GetTransform().LocalScale().y, 1);
    EXPECT_EQ(Charge(), 1);
    EXPECT_TRUE(Part("sweepLight").Get<UIImageSweepLight>()->IsSweepActive());

    seats[0]->roleChargeProgress = 0;
    StepFor(0.75);
    EXPECT_NEAR(Charge(), 0.5f, 0.05f);
    EXPECT_FALSE(Shows("bigNewEnergy"));
    EXPECT_TRUE(StepUntil(1.2, [&] { return Charge() == 0; }));

    StepFor(1);  // hidden before it was seen, and after
    for (const auto& [seconds, shown] : {std::pair(0.5, 0), {0.7, 1}}) {
        seats[0]->roleChargeProgress = limit;
        StepFor(seconds);
        screen->SetActive(false);
        EXPECT_EQ(Charge(), shown);
        screen->SetActive(true);
    }
}

TEST_F(PlayerCardTest, IsLargeInItsOwnTurnAndWearsItsMarks) {
    seats[0]->isBot = true;
    seats[0]->BaoHuZhaoRound = 2;
    card->Refresh();
    for (auto [current, shown, hidden] : {std::tuple(0, std::array{"bigBg", "bigRobot", "baohuZhao"},
                                                     std::array{"smallBg", "freepass", "smallRobot"}),
                                          std::tuple(1, std::array{"smallBg", "smallRobot", "smallBaohuZhao"},
                                                     std::array{"bigBg", "smallFreePass", "bigRobot"})}) {
        state.curPlayerIndex = current;
        GameEventMgr::BroadcastNow(PlayerBuffChangedEvent(0));
        for (const char* part : shown) EXPECT_TRUE(Shows(part)) << part;
        for (const char* part : hidden) EXPECT_FALSE(Shows(part)) << part;
        EXPECT_EQ(card->GetTransform().Size(), Part(shown[0]).GetTransform().Size());
    }
    seats[0]->restRoundByFreeze = 1;
    card->Refresh();
    EXPECT_EQ(Part("smallHead").Get<RoleSpinePlayer>()->CurrentAnimationName(), "sad");
}

TEST_F(PlayerCardTest, TellsWhatTheDiceWillNotDecide) {
    const auto sign = [&] {
        card->Refresh();
        return Shows("forceDiceGo") ? Part("forceDiceText").Get<engine::Text>()->GetText() : "";
    };
    EXPECT_EQ(sign(), "");
    seats[0]->FanZhuanRound = 1;
    EXPECT_EQ(sign(), Localization::GetText("UIMainUI.text05"));
    seats[0]->WuGuiRound = 1;
    EXPECT_EQ(sign(), Localization::GetText("UIMainUI.text01"));
    seats[0]->BananaRound = 1;
    EXPECT_EQ(sign(), Localization::GetText("UIMainUI.text02"));
    control.turn = PlayGameProcedure::DiceResult;
    EXPECT_EQ(sign(), "");
    control.turn = PlayGameProcedure::EnterRound;
    EXPECT_NE(sign(), "");
    seats[0]->needStayPrisonRound = 1;
    EXPECT_EQ(sign(), "");
}

TEST_F(PlayerCardTest, BadLuckHangsOnACardAndFliesToTheNext) {
    RoleInfoItem& next = AddCard(seats[1]);
    auto& markers = *screen->Get<MisfortuneMarkers>();
    const auto carries = [](const RoleInfoItem& item) {
        const auto* place = item.MisfortuneBuffParent();
        return place && !place->Children().empty();
    };
    int landed = 0;
    seats[0]->misfortuneRemainRound = 2;
    seats[0]->misfortuneTollIncreasePercent = 45;
    Step();
    ASSERT_TRUE(carries(*card));
    EXPECT_EQ(Part("remainRound").Get<engine::Text>()->GetText(), "45%");

    std::swap(seats[0]->misfortuneRemainRound, seats[1]->misfortuneRemainRound);
    EXPECT_FALSE(markers.TryPlayTransfer(seats[0], seats[0], nullptr));
    EXPECT_FALSE(markers.TryPlayTransfer(seats[0], seats[2], nullptr));  // who has no card
    ASSERT_TRUE(markers.TryPlayTransfer(seats[0], seats[1], [&] { ++landed; }));
    EXPECT_FALSE(markers.TryPlayTransfer(seats[0], seats[1], nullptr));
    StepFor(0.5);
    EXPECT_FALSE(carries(*card) || carries(next) || landed);
    StepFor(0.2);
    EXPECT_TRUE(carries(next));
    EXPECT_EQ(landed, 1);

    ASSERT_TRUE(markers.TryPlayTransfer(seats[1], seats[0], [&] { ++landed; }));
    screen->SetActive(false);  // in the middle of the flight
    EXPECT_EQ(landed, 2);
    seats[1]->misfortuneRemainRound = 0;
    screen->SetActive(true);
    Step();
    EXPECT_FALSE(carries(*card) || carries(next));
}

}  // namespace
}  // namespace Zantor
