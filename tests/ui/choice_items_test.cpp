// The cells that lists and selectors are made of.
#include "engine/assets/Catalogue.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Scene.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/Template.h"
#include "engine/ui/Text.h"
#include "support/ModelTest.h"
#include "ui/widgets/HotelItem.h"
#include "ui/widgets/LuckyWheelItem.h"
#include "ui/widgets/LuckyWheelParent.h"
#include "ui/widgets/PlotInfoItem.h"
#include "ui/widgets/RewardItem.h"
#include "ui/widgets/SelectDiceCountItem.h"
#include "ui/widgets/SelectPlotItem.h"
#include "ui/widgets/SelectRoleItem.h"
#include "ui/widgets/UIPlotItem.h"
#include "ui/widgets/UseCardItem.h"

namespace Zantor {
namespace {

class ChoiceItemsTest : public ModelTest {
protected:
    ChoiceItemsTest() : seats(Seat({1, 2})) {}

    template <class Item>
    Item& Make(const std::string& piece) {
        auto* object = engine::Catalogue::Instantiate("Assets/Prefabs/Pieces/" + piece + ".prefab",
                                                      &engine::Scene::App().CreateRect("screen"));
        return *object->Get<Item>();
    }
    static engine::SceneObject& Part(const engine::Component& item, const std::string& name) {
        return *item.Object().FindBelow(name);
    }
    static bool Shows(const engine::Component& item, const std::string& name) {
        return Part(item, name).IsActiveInHierarchy();
    }
    static std::string TextOf(const engine::Component& item, const std::string& name) {
        return Part(item, name).Get<engine::Text>()->GetText();
    }
    std::string NameOf(int square) { return plots.GetPlotData(square)->Config()->LocalizedName(); }

    std::vector<Player> seats;
};

TEST_F(ChoiceItemsTest, ASquaresLevelChangesWithItsCard) {
    auto& item = Make<PlotInfoItem>("PlotInfoItem");
    const auto plot = plots.GetPlotData(1);
    const auto stars = [&] {
        int count = 0;
        for (int i = 1; i <= 4; ++i) count += Shows(item, "star" + std::to_string(i));
        return count;
    };
    plot->owner = 2;
    plot->level = 3;
    item.Init(plot, {.changeType = UIPlotChangeType::Up}, 2);
    EXPECT_FALSE(item.IsAppearanceComplete());
    EXPECT_EQ(item.Object().Get<engine::CanvasGroup>()->Alpha(), 0);
    EXPECT_EQ(std::pair(plot->level, stars()), std::pair(3, 3));
    item.PlayAnim();
    EXPECT_TRUE(StepUntil(1, [&] { return item.IsAppearanceComplete(); }));
    item.Refresh();
    EXPECT_EQ(std::pair(plot->level, stars()), std::pair(4, 4));

    item.Init(plot, {.changeType = UIPlotChangeType::AllGetPlot});
    item.Refresh();
    EXPECT_EQ(plot->level, 4);
    EXPECT_TRUE(Shows(item, "roleImage"));
    EXPECT_FALSE(Shows(item, "levels"));
}

// The head keeps to the corner of the picture's window in the classic style, and to its own place in the
// other.
TEST_F(ChoiceItemsTest, TheOwnersHeadFollowsTheStyleOfThePicture) {
    auto& item = Make<PlotInfoItem>("PlotInfoItem");
    const engine::Transform& head = Part(item, "roleImage").GetTransform();
    const engine::Vector2 own = head.AnchorMin();
    GameUtil::SetAlternatePlotBackground(false);
    item.Init(plots.GetPlotData(19), {});
    const std::string picture = Part(item, "bg").Get<engine::Image>()->GetSprite()->Name();
    const engine::Vector2 corner = head.AnchorMin();
    EXPECT_GT(corner.x, 0.9f) << picture;
    EXPECT_LT(corner.y, 0.07f) << picture;
    EXPECT_EQ(head.Size(), engine::Vector2(160, 160));
    GameUtil::SetAlternatePlotBackground(true);
    EXPECT_EQ(head.AnchorMin(), own);
    GameUtil::SetAlternatePlotBackground(false);
    EXPECT_EQ(head.AnchorMin(), corner);
}

TEST_F(ChoiceItemsTest, OnlySquaresThatCanChangeAreChosen) {
    auto& item = Make<SelectPlotItem>("SelectPlotItem");
    const auto plot = plots.GetPlotData(1);
    const struct {
        int owner, level;
        bool rises, falls;
    } cases[] = {{0, 0, false, false}, {1, 0, true, false}, {1, 2, true, true}, {1, 4, false, true}};
    for (auto& c : cases)
        for (bool up : {true, false}) {
            SCOPED_TRACE(testing::Message() << c.owner << ' ' << c.level << ' ' << up);
            plot->owner = c.owner;
            plot->level = c.level;
            item.Init(0, plot, up, !up);
            item.Refresh(0);
            const bool can = up ? c.rises : c.falls;
            EXPECT_EQ(item.IsCanSelect(), can);
            EXPECT_EQ(Shows(item, "mask"), !can);
            EXPECT_EQ(item.GetTransform().LocalScale().x, can ? SelectPlotItem::SelectedScale : 1);
        }

    const engine::Vector3 place = item.GetTransform().LocalPosition();
    StepFor(0.4);
    EXPECT_GT(item.GetTransform().LocalPosition().y, place.y + 5);
    item.Refresh(1);
    EXPECT_EQ(item.GetTransform().LocalPosition(), place);
    EXPECT_EQ(item.GetTransform().LocalScale().x, 1);
}

TEST_F(ChoiceItemsTest, MarksWhatTheSkillsDoToASquare) {
    auto& item = Make<SelectPlotItem>("SelectPlotItem");
    const auto plot = plots.GetPlotData(1);
    item.Init(0, plot, false, false, true);
    EXPECT_FALSE(Shows(item, "passive_wa") || Shows(item, "warningImg"));
    item.SetPassiveWaOffset(-1);
    EXPECT_TRUE(Shows(item, "passive_wa"));
    Localization::SetLanguage(TextLanguage::EN);
    EXPECT_EQ(TextOf(item, "passive_wa_tips"), Localization::GetText("SelectPlotItem.frogBackOne"));
    EXPECT_EQ(TextOf(item, "plotName"), plot->Config()->LocalizedName());
    plot->bombDuckDileiOwnerRoleId = 2;
    plot->xieYeRound = 1;
    item.Init(0, plot, false, false, true);
    item.SetPassiveWaOffset(1);
    EXPECT_TRUE(Shows(item, "passive_dandanya") && Shows(item, "warningImg"));
    EXPECT_FALSE(Shows(item, "passive_wa"));
}

TEST_F(ChoiceItemsTest, ACardIsNotThereBeforeItHasComeIn) {
    auto& item = Make<UseCardItem>("UseCardItem");
    auto& group = item.Object().Add<engine::CanvasGroup>();
    int touched = -1;
    item.Init(ConfigMgr::Instance()->GetCardItem(1001), 3, 3);
    item.onSelected = [&](int index) { touched = index; };
    EXPECT_TRUE(Shows(item, "name"));  // our pictures bear none
    EXPECT_FALSE(group.BlocksTouches());
    EXPECT_EQ(group.Alpha(), 0);
    item.PlayAnim();
    EXPECT_GT(item.OpeningDuration(), 0);
    EXPECT_FALSE(Shows(item, "frame"));
    StepFor(0.1);
    EXPECT_GT(engine::CanvasGroup::AlphaAt(Part(item, "cardIcon")), 0.1f);
    EXPECT_FALSE(group.BlocksTouches());
    item.FinishOpening(3);
    EXPECT_TRUE(group.BlocksTouches() && group.Alpha() == 1 && Shows(item, "frame"));

    item.OnClick({.button = 1});
    EXPECT_EQ(touched, -1);
    item.OnClick({});
    EXPECT_EQ(touched, 3);

    item.ConfigureCell(180);  // half of what it takes when it is chosen
    EXPECT_FLOAT_EQ(item.GetTransform().LocalScale().x, 0.6f);
    EXPECT_FLOAT_EQ(item.Object().Get<engine::LayoutElement>()->Preferred().x, 180);
    item.IsCanUse = false;
    item.Refresh(0);
    EXPECT_TRUE(Shows(item, "mask"));
    StepFor(0.3);
    EXPECT_FLOAT_EQ(item.GetTransform().LocalScale().x, 0.5f);
}

TEST_F(ChoiceItemsTest, TheFrogSeesWhereHeWouldLand) {
    auto& item = Make<SelectDiceCountItem>("SelectDiceCountItem");
    const auto names = [&] {
        return std::array{TextOf(item, "plot1"), TextOf(item, "plot2"), TextOf(item, "plot3")};
    };
    seats[0]->curPos = 34;
    item.Init(1, 0);
    EXPECT_EQ(names(), (std::array{NameOf(0), NameOf(2), NameOf(4)}));
    seats[0]->curPos = 2;
    seats[0]->FanZhuanRound = 1;
    item.Refresh(1);
    EXPECT_EQ(names(), (std::array{NameOf(0), NameOf(34), NameOf(32)}));

    const auto scale = [&](const char* name) {
        return Part(item, name).Parent()->GetTransform().LocalScale().x;
    };
    StepFor(0.1);
    EXPECT_GT(scale("plot1"), scale("plot2"));
    EXPECT_EQ(scale("plot3"), 0);
    item.Refresh(0);
    EXPECT_EQ(scale("plot3"), 1);
    EXPECT_EQ(Part(item, "bg").GetTransform().LocalScale().x, 1);
}

TEST_F(ChoiceItemsTest, AWheelStopsWhereItIsTold) {
    auto& wheel = Make<LuckyWheelParent>("LuckyWheelParent");
    const auto alpha = [&](int cell) {
        return wheel.Items()[cell]->Object().Get<engine::CanvasGroup>()->Alpha();
    };
    wheel.InitRight({0, 3, -2});
    EXPECT_EQ(TextOf(*wheel.Items()[1], "coefficientText"), "x3");
    EXPECT_EQ(TextOf(*wheel.Items()[2], "coefficientText"), "x2");
    EXPECT_FALSE(Shows(*wheel.Items()[0], "coefficientText"));

    wheel.PiecePickUpAnim();
    for (int i = 0, before = -1; i < 20; ++i) {
        EXPECT_NE(std::exchange(before, wheel.HighlightedIndex()), wheel.HighlightedIndex());
        Step(0.06);
    }
    wheel.PieceStop(4, 3);
    StepFor(0.5);
    EXPECT_EQ(wheel.HighlightedIndex(), 3);
    EXPECT_EQ(alpha(3), 1);
    EXPECT_FLOAT_EQ(alpha(0), 0.3f);
}

TEST_F(ChoiceItemsTest, ACellShowsItsLatestPicture) {
    auto& item = Make<LuckyWheelItem>("LuckyWheelItem");
    const auto* picture = Part(item, "cardImage").Get<engine::Image>();
    item.InitLevel(1);
    item.InitLevel(3);
    EXPECT_TRUE(StepUntil(1, [&] { return picture->IsEnabled(); }));
    StepFor(0.1);
    EXPECT_EQ(picture->GetSprite()->Name(), "icon_card_3");
    item.InitLevel(2);
    item.InitPrice(300);  // before the picture has come
    StepFor(0.1);
    EXPECT_FALSE(Shows(item, "cardImage"));
    EXPECT_EQ(TextOf(item, "cashCount"), "300");
    item.InitPrisonItem(nullptr);
    EXPECT_TRUE(HasLogged("[LuckyWheelItem] InitPrisonItem failed: data is null."));
    EXPECT_EQ(TextOf(item, "cashCount"), "300");
}

TEST_F(ChoiceItemsTest, ARewardIsACardOrCash) {
    auto& item = Make<RewardItem>("RewardItem");
    RewardData reward;
    reward.count = 890;
    reward.passStartInvest = true;
    item.Init(reward);  // nobody gets it
    EXPECT_FALSE(Shows(item, "roleIcon") || Shows(item, "cardIcon"));
    EXPECT_TRUE(Shows(item, "investTips"));
    EXPECT_EQ(TextOf(item, "number"), "890");
    EXPECT_EQ(TextOf(item, "name"), Localization::GetText("RewardItem.text01"));

    reward.player = seats[1];
    reward.rewardId = 16;
    reward.cardFull = true;
    item.Init(reward);
    EXPECT_TRUE(Shows(item, "roleIcon") && Shows(item, "cardIcon") && Shows(item, "cardFullGo"));
    EXPECT_FALSE(Shows(item, "cashGo"));
    EXPECT_EQ(item.GetTransform().LocalScale().x, 0);
    item.PlayAnim();
    EXPECT_TRUE(item.IsAnimationPlaying());
    EXPECT_TRUE(StepUntil(0.5, [&] { return !item.IsAnimationPlaying(); }));
    EXPECT_EQ(item.GetTransform().LocalScale().x, 1);
}

TEST_F(ChoiceItemsTest, TheDevelopersMapTellsTheFirstThingOnASquare) {
    auto& item = Make<UIPlotItem>("UIPlotItem");
    const auto plot = plots.GetPlotData(1);
    Localization::SetLanguage(TextLanguage::EN);
    item.Init(plot);
    EXPECT_FALSE(Shows(item, "plotInfo"));
    plot->isHasLuZhang = true;
    GameEventMgr::BroadcastNow(PlotInfoChange(7));
    EXPECT_EQ(TextOf(item, "plotInfo"), "Road block");
    plot->teamMineRound = 2;
    item.UpdateView();
    EXPECT_EQ(TextOf(item, "plotInfo"), "Team mine: 2");
}

TEST_F(ChoiceItemsTest, NumbersWithoutAPictureAreLeftOut) {
    const std::string address = "Assets/Prefabs/Test/Row.prefab";
    engine::Catalogue::Add(address, engine::Template::Parse(R"(
        <Node.HotelItem numImage="a, b, c" numSprite="kit/icon_dice_2, kit/icon_dice_3">
            <Image name="a"/><Image name="b"/><Image name="c"/><Text name="day"/>
        </Node.HotelItem>)",
                                                            address));
    auto& item = *engine::Catalogue::Instantiate(address)->Get<HotelItem>();
    item.Init(4, {3, 12});
    EXPECT_TRUE(Shows(item, "a"));
    EXPECT_EQ(Part(item, "a").Get<engine::Image>()->GetSprite()->Name(), "icon_dice_3");
    EXPECT_FALSE(Shows(item, "b") || Shows(item, "c"));
}

}  // namespace
}  // namespace Zantor
