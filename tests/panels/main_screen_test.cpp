// The main screen in a turn: the hand that people steer with the board's buttons, cards that come and go.
#include "engine/platform/Window.h"
#include "engine/scene/Scene.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Screen.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/config/ConfigTables.h"
#include "foundation/panels/Arrival.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GameEvents.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "PanelTest.h"
#include "samples/PanelSamples.h"
#include "ui/panels/cards/UIAddCardAnimParam.h"
#include "ui/panels/main_screen/HandCard.h"
#include "ui/panels/main_screen/UIMainUI.h"
#include "ui/widgets/RoleInfoItem.h"

namespace Zantor {
namespace {

class MainScreen : public PanelTest {
protected:
    MainScreen() {
        sample.StartGame();
        GuideUtil::SetGuideEnabled(false);
        player = sample.Player();
        player->cards = {{30, 2}, {25, 1}};
    }

    void Open(PlayGameProcedure state = PlayGameProcedure::WaitUsePropOrThrowDice) {
        GameControlMgr::Instance()->ChangeGameState(state);
        Panels().ShowPanel("UIMainUI");
        screen = Panels().GetPanel<UIMainUI>();
        StepFor(3);
    }
    void Press(int button) { PanelTest::Press(button, 0.5); }
    std::map<float, int> Places() const {
        std::map<float, int> cards;
        for (HandCard* card : screen->Object().FindBelow("cardParent")->GetAllInChildren<HandCard>())
            cards[card->GetTransform().LocalPosition().x] = card->Card()->id;
        return cards;
    }
    std::vector<int> Hand() const {
        std::vector<int> ids;
        for (auto& [place, id] : Places()) ids.push_back(id);
        return ids;
    }
    int Chosen() const {
        for (HandCard* card : screen->Object().FindBelow("cardParent")->GetAllInChildren<HandCard>())
            if (card->Object().FindBelow("bubble")->IsActiveSelf()) return card->Card()->id;
        return 0;
    }

    std::string Groups() const {
        const char* const groups[] = {"state1", "state2", "state3", "state4", "rolesParents"};
        std::string shown;
        for (int i = 0; i < 5; ++i)
            shown += screen->Object().FindBelow(groups[i])->IsActiveSelf() ? "1234P"[i] : ' ';
        return shown;
    }

    PanelSample sample;
    std::shared_ptr<PlayerData> player;
    UIMainUI* screen = nullptr;
};

TEST_F(MainScreen, ShowsEachCopyAndChoosesWithTheArrows) {
    Open();
    EXPECT_EQ(Hand(), (std::vector{30, 30, 25}));
    EXPECT_EQ(Chosen(), 30);
    Press(Right);
    EXPECT_EQ(Chosen(), 25);
    Press(Right);
    EXPECT_EQ(Chosen(), 30) << "round and round";
    Press(Left);
    EXPECT_EQ(Chosen(), 25);
}

TEST_F(MainScreen, NobodyElseTouchesABotsHand) {
    for (const bool isBot : {false, true}) {
        player->isBot = isBot;
        Open();
        EXPECT_EQ(engine::Pointer::Click(*screen->Object().FindBelow("btn3")), !isBot);
        EXPECT_EQ(Chosen(), isBot ? 30 : 25);
        Panels().ClosePanel("UIMainUI");
    }
}

TEST_F(MainScreen, TheBubbleEndsWhereItsLinesEnd) {
    player->cards = {{1001, 1}};
    for (const TextLanguage language : {TextLanguage::EN, TextLanguage::CN}) {
        Localization::SetLanguage(language);
        Open();
        auto& words = *screen->Object().FindBelow("cardParent")->FindBelow("desc")->Get<engine::Text>();
        EXPECT_NEAR(words.GetTransform().Size().x, words.TextBounds().width, words.FontSize())
            << words.GetText();
        Panels().ClosePanel("UIMainUI");
    }
}

TEST_F(MainScreen, EachCardsNameFitsAndCanBeRead) {
    player->cards = {{25, 1}, {30, 1}, {6, 1}};
    for (const TextLanguage language : {TextLanguage::EN, TextLanguage::CN}) {
        Localization::SetLanguage(language);
        Open();
        auto& card = *screen->Object().FindBelow("cardParent")->GetInChildren<HandCard>();
        ASSERT_NE(card.Card()->id, Chosen()) << "which is larger";
        auto& name = *card.Object().FindBelow("name")->Get<engine::Text>();
        for (const CardItem& item : ConfigMgr::Instance()->mCardList->Cards) {
            card.Show(&item);
            EXPECT_LE(name.TextBounds().width, name.GetTransform().Size().x) << item.LocalizedName();
            EXPECT_GE(name.FontSize() * card.GetTransform().LocalScale().x, 34) << item.LocalizedName();
        }
        Panels().ClosePanel("UIMainUI");
    }
}

TEST_F(MainScreen, TheDiceComeForwardWhenHeCanOnlyThrow) {
    player->cards = {{30, 1}};
    player->UsedMoveCardThisRound = true;
    const auto game = GameControlMgr::Instance()->GameControlData();
    for (const bool tutorial : {false, true}) {
        GuideUtil::SetGuideEnabled(tutorial);
        game->curRound = tutorial ? 1 : 6;
        game->curGuideId = tutorial ? 1 : 0;
        Open();
        const engine::Transform& light = screen->Object().FindBelow("guideKuang_1")->GetTransform();
        const auto die =
            light.ToLocal(screen->Object().FindBelow("state1_wenHao1")->GetTransform().Position());
        EXPECT_EQ(light.LocalRect().Contains({die.x, die.y}), tutorial) << "the tutorial lights their corner";
        Panels().ClosePanel("UIMainUI");
    }
}

TEST_F(MainScreen, AUsedCardTakesEffectOnceItHasFlown) {
    player->cards = {{6, 1}, {30, 1}};  // the shield
    Open();
    while (Chosen() != 6) Press(Right);
    GameControlMgr::Instance()->ChangeGameState(PlayGameProcedure::PickUpDices);
    const engine::SceneObject* shaking = screen->Object().FindBelow("shaking");
    EXPECT_TRUE(shaking->IsActiveInHierarchy());
    Press(Middle);
    EXPECT_EQ(GameControlMgr::Instance()->GetCurrentState(), PlayGameProcedure::UseCardDone);
    EXPECT_FALSE(shaking->IsActiveInHierarchy()) << "without the dice";
    EXPECT_FALSE(player->FinanceService().HasCard(6));
    EXPECT_EQ(player->BaoHuZhaoRound, 0);
    EXPECT_FALSE(screen->CanControlMainCards());
    EXPECT_TRUE(StepUntil(10, [&] { return !screen->BotPresentationBusy(); }));
    EXPECT_GT(player->BaoHuZhaoRound, 0);
    EXPECT_EQ(GameControlMgr::Instance()->GetCurrentState(), PlayGameProcedure::WaitUsePropOrThrowDice);
    EXPECT_EQ(Hand(), std::vector{30});
}

TEST_F(MainScreen, AWonCardIsKeptBackUntilItHasLanded) {
    player->cards = {{30, 1}, {25, 1}};
    Open();
    std::string heard;
    for (int id : {1, 25}) {
        player->FinanceService().UpdateCard(id, 1, true);
        auto gain = std::make_shared<UIAddCardAnimParam>();
        gain->cardItem = ConfigMgr::Instance()->GetCardItem(id);
        gain->onCardCollected = [&heard, id] { heard += std::to_string(id) + " collected, "; };
        gain->onClose = [&heard, id] { heard += std::to_string(id) + " closed, "; };
        EXPECT_TRUE(screen->TryPlayCardGain(gain, player->roleId));
        EXPECT_FALSE(screen->TryPlayCardGain(gain, sample.Other()->roleId)) << "not his turn";
    }
    StepFor(0.3);
    EXPECT_EQ(Hand().size(), 2u);
    EXPECT_TRUE(StepUntil(20, [&] { return heard.ends_with("1 closed, "); }));
    StepFor(0.1);
    EXPECT_EQ(Hand().size(), 3u);
    Panels().ClosePanel("UIMainUI");
    EXPECT_EQ(heard, "1 collected, 1 closed, 25 collected, 25 closed, ")
        << "nobody waits for a closed screen";
}

TEST_F(MainScreen, AWonCardWaitsForTheMenuToClose) {
    Open();
    bool isCollected = false;
    const auto gain = std::make_shared<UIAddCardAnimParam>();
    gain->cardItem = ConfigMgr::Instance()->GetCardItem(25);
    gain->onCardCollected = [&] { isCollected = true; };
    Panels().ShowPanel("UIMenu");
    ASSERT_TRUE(screen->TryPlayCardGain(gain, player->roleId));
    StepFor(5);
    EXPECT_FALSE(isCollected);
    Panels().ClosePanel("UIMenu");
    EXPECT_TRUE(StepUntil(5, [&] { return isCollected; }));
}

TEST_F(MainScreen, TheHandStandsStillWhileAWonCardComesUp) {
    player->cards = {{5, 1}, {30, 1}, {25, 1}};
    Open();
    const auto places = Places();
    player->FinanceService().UpdateCard(5, 1, true);
    const auto gain = std::make_shared<UIAddCardAnimParam>();
    gain->cardItem = ConfigMgr::Instance()->GetCardItem(5);
    EXPECT_TRUE(screen->TryPlayCardGain(gain, player->roleId));
    for (int frame = 0; frame < 6; ++frame) {
        EXPECT_EQ(Places(), places);
        StepFor(0.02);
    }
}

TEST_F(MainScreen, ACardWonByAnotherCardClosesItsGap) {
    player->cards = {{6, 1}, {30, 1}, {25, 1}};
    Open();
    while (Chosen() != 6) Press(Right);
    Press(Middle);
    player->FinanceService().UpdateCard(1, 1, true);
    auto gain = std::make_shared<UIAddCardAnimParam>();
    gain->cardItem = ConfigMgr::Instance()->GetCardItem(1);
    bool isCollected = false;
    gain->onCardCollected = [&] { isCollected = true; };
    ASSERT_TRUE(screen->TryPlayCardGain(gain, player->roleId));
    ASSERT_TRUE(StepUntil(15, [&] { return isCollected; }));
    StepFor(0.4);  // it flies, the others have made room
    const auto onTheWay = Hand();
    StepFor(1);
    EXPECT_EQ(Hand(), (std::vector{30, 25, 1}));
    EXPECT_EQ(onTheWay, Hand());
    EXPECT_EQ(Chosen(), 1);
}

TEST_F(MainScreen, TheHandStaysAwayFromTheDiceWhenAWonCardHasBeenShown) {
    Open();
    for (const auto state : {PlayGameProcedure::DiceStopping, PlayGameProcedure::PickUpPiece}) {
        bool isOver = false, cameBack = false;
        const auto gain = std::make_shared<UIAddCardAnimParam>();
        gain->cardItem = ConfigMgr::Instance()->GetCardItem(25);
        gain->onClose = [&] { isOver = true; };
        ASSERT_TRUE(screen->TryPlayCardGain(gain, player->roleId));
        StepFor(0.5);
        GameControlMgr::Instance()->ChangeGameState(state);
        screen->Refresh();
        StepFor(0.2);  // the hand fades
        EXPECT_TRUE(StepUntil(10, [&] {
            cameBack |= screen->Object().FindBelow("state1")->IsActiveSelf();
            return isOver;
        }));
        EXPECT_FALSE(cameBack) << static_cast<int>(state);
    }
}

// Who is in turn, the dice in the hand, the result, where to go, the players.
TEST_F(MainScreen, ShowsWhatTheStateAsksFor) {
    using enum PlayGameProcedure;
    const std::map<PlayGameProcedure, std::string> views = {
        {RestRound, "1   P"},    {InPrison, "1   P"},      {WaitUsePropOrThrowDice, "1   P"},
        {PickUpDices, "12  P"},  {DiceResult, "  3 P"},    {DiceGetFree, "  3 P"},
        {DiceStopping, " 2  P"}, {WaitMovePiece, "   4 "}, {WaitBuy, "    P"},
        {PayTheToll, "    P"},   {UseCardDone, "    P"}};
    Panels().ShowPanel("UIMainUI");
    screen = Panels().GetPanel<UIMainUI>();
    player->dice1 = 3;
    player->dice2 = 4;
    for (auto& [state, view] : views) {
        GameControlMgr::Instance()->ChangeGameState(state);
        screen->Refresh();
        StepFor(0.2);  // the hand fades
        EXPECT_EQ(Groups(), view) << static_cast<int>(state);
    }
}

TEST_F(MainScreen, ShowsTheDiceWhateverTheTurnIsAt) {
    Open(PlayGameProcedure::WaitMovePiece);
    screen->UpdateState2_PickUpDices();
    EXPECT_EQ(Groups(), "12  P");
    screen->ShowMainUiDiceTestResult();
    EXPECT_EQ(Groups(), "  3 P");
    screen->ShowMainUiDiceTestReady();
    EXPECT_EQ(Groups(), "   4 ");
}

TEST_F(MainScreen, BringsThePlayersBackWhileMisfortuneMovesOn) {
    Open(PlayGameProcedure::WaitMovePiece);
    const auto shows = [&](const char* group) { return screen->Object().FindBelow(group)->IsActiveSelf(); };
    EXPECT_FALSE(shows("rolesParents"));
    int landed = 0;
    sample.Other()->misfortuneRemainRound = 2;
    ASSERT_TRUE(screen->TryPlayMisfortuneTransfer(player, sample.Other(), [&] { ++landed; }));
    EXPECT_TRUE(shows("rolesParents"));
    EXPECT_FALSE(shows("state4"));
    StepFor(0.7);
    EXPECT_EQ(landed, 1);
    EXPECT_FALSE(shows("rolesParents"));
    EXPECT_TRUE(shows("state4"));
}

// Where the players' cards are smaller, too.
TEST_F(MainScreen, TheBadgeOfBadLuckKeepsItsSizeOnItsWay) {
    engine::Screen::App().SetSize({1440, 1080});
    player->misfortuneRemainRound = 2;
    Open();
    const auto size = [&] { return screen->Object().FindBelow("remainRound")->GetTransform().Scale().x; };
    const float before = size();
    std::swap(player->misfortuneRemainRound, sample.Other()->misfortuneRemainRound);
    ASSERT_TRUE(screen->TryPlayMisfortuneTransfer(player, sample.Other(), nullptr));
    StepFor(1);
    EXPECT_NEAR(size(), before, 0.05f * before);
}

// The news of a skill covers some of the cards, and whoever waits there may fall before it has gone.
TEST_F(MainScreen, EverybodyIsSeenInTheNextGame) {
    const auto hidden = [&] {
        int cards = 0;
        for (RoleInfoItem* card : screen->Object().GetAllInChildren<RoleInfoItem>())
            cards += card->Object().FindBelow("smallBg")->Get<engine::CanvasGroup>()->Alpha() < 1;
        return cards;
    };
    Open();
    Panels().ShowPanel("UIPassiveActive", sample.For("UIPassiveActive"));
    StepFor(1);
    ASSERT_GT(hidden(), 0);
    GameControlMgr::Instance()->PlayerMgr().RemovePlayer(3);
    screen->Refresh();
    ASSERT_TRUE(StepUntil(5, [] { return !Panels().IsActive("UIPassiveActive"); }));

    sample.StartGame();
    screen->Refresh();
    StepFor(1);
    EXPECT_EQ(hidden(), 0);
}

// Half an amount is another amount, wherever it is looked at.
TEST_F(MainScreen, TheNewsOfASkillLeavesHisCashToBeSeen) {
    const auto area = [](const engine::SceneObject& object) {
        const engine::Transform& place = object.GetTransform();
        const engine::Rect rect = place.LocalRect();
        const auto low = place.ToWorld({rect.x, rect.y, 0}),
                   high = place.ToWorld({rect.Right(), rect.Top(), 0});
        return engine::Rect{low.x, low.y, high.x - low.x, high.y - low.y};
    };
    const auto news = [&] {
        Panels().ShowPanel("UIPassiveActive", sample.For("UIPassiveActive"));
        StepFor(0.7);
        return area(*Panels().GetPanel("UIPassiveActive")->Object().FindBelow("perch"));
    };
    for (int game = 0; game < 8; ++game) {
        engine::Screen::App().SetSize({1920, game < 4 ? 1080 : 1440});
        sample.role = game % 4 + 1;
        sample.other = sample.role % 4 + 1;
        sample.StartGame();
        sample.Player()->cash = 9000;  // who goes broke has no other news
        Open();
        const engine::Rect onScreen = news(), card = area(screen->GetRoleItem(sample.Player())->Object());
        const float edge = 0.12f * card.height;
        EXPECT_TRUE(onScreen.Top() < card.y + edge || card.Top() - edge < onScreen.y) << "game " << game;
        Panels().ClosePanel("UIPassiveActive");
        for (const char* panel : {"UIPassExpense", "UISpecialExpense", "UICardShop"}) {
            Panels().ShowPanel(panel, sample.For(panel));
            const engine::Rect over = news();
            ASSERT_TRUE(Panels().IsActive(panel));
            const engine::Rect cash = area(*Panels().GetPanel(panel)->Object().FindBelow("cash"));
            EXPECT_TRUE(over.Right() < cash.x || over.Top() < cash.y || cash.Top() < over.y)
                << panel << ", game " << game;
            const auto* words = Panels().GetPanel(panel)->Object().FindBelow("desc");
            if (words)  // of a card, where the news lies
                EXPECT_FALSE(words->IsActiveSelf()) << panel << ", game " << game;
            Panels().ClosePanel("UIPassiveActive");
            Panels().ClosePanel(panel);
        }
    }
}

TEST_F(MainScreen, AnnouncesATurnOnce) {
    engine::Window window(engine::Scene::App(), "test", 480, 270, engine::Window::Kind::Offscreen);
    const auto announces = [&] { return Panels().IsActive("UIEnterRoundTips"); };
    GameControlMgr::Instance()->ChangeGameState(PlayGameProcedure::WaitUsePropOrThrowDice);
    Panels().ShowPanel("UIMainUI");
    screen = Panels().GetPanel<UIMainUI>();
    ASSERT_TRUE(announces());
    EXPECT_EQ(Panels().GetPanel("UIEnterRoundTips")->Object().Get<Arrival>()->Alpha(), 1) << "pale";
    StepFor(1.1);
    EXPECT_TRUE(announces());
    const std::size_t objects = engine::Scene::App().Roots().size();
    for (int frame = 0; frame < 12; ++frame, Step()) window.Pixels();
    EXPECT_FALSE(announces());
    EXPECT_EQ(engine::Scene::App().Roots().size(), objects) << "it has flown off: nothing is left to fade";
    screen->Refresh();
    EXPECT_FALSE(announces());

    screen->PrepareRoundTips();
    player->restRoundByFreeze = 1;
    screen->Refresh();
    EXPECT_FALSE(announces()) << "who rests has no turn";
    player->restRoundByFreeze = 0;
    screen->Refresh();
    EXPECT_TRUE(announces());
}

TEST_F(MainScreen, WhatGoesOffUnderAPlayerWaitsForTheBannerOfHisTurn) {
    Open();
    auto& control = *GameControlMgr::Instance();
    const auto plot = control.PlotMgr().GetPlotData(player->curPos);
    struct Case {
        std::function<void()> lay;
        const char* panel;
    };
    for (const Case& c :
         {Case{[&] { plot->bombDuckDileiOwnerRoleId = RoleId::BombDuck; }, "UIDanDanYaExplode"},
          {[&] { plot->isHasDilei = true; }, "UIBombUseAnim"},
          {[&] { plot->isHasZhaYaoBao = true; }, "UIBombUseAnim"},
          {[&] { plot->isHasZhaDanMaiRu = true; }, "UIBombAnim"},
          {[&] {  // he can only slide, and not far
               player->cards.clear();
               player->BananaRound = 1;
               control.PlotMgr().GetPlotData(player->curPos + 1)->isHasLuZhang = true;
           },
           "UICardSpinePresentation"}}) {
        control.GameControlData()->curPlayerIndex = player->index;
        control.GameControlData()->seatTurnStage = SeatTurnStage::Due;
        player->ClearRestRound();
        c.lay();
        control.ChangeGameState(PlayGameProcedure::EnterRound);
        EXPECT_TRUE(Panels().IsActive("UIEnterRoundTips"));
        ASSERT_TRUE(StepUntil(2, [&] { return Panels().IsActive(c.panel); }));
        EXPECT_FALSE(Panels().IsActive("UIEnterRoundTips")) << c.panel;
        StepFor(10);
    }
}

TEST_F(MainScreen, AnUltimateComesBeforeSomethingGoesOff) {
    Open();
    auto& control = *GameControlMgr::Instance();
    control.PlotMgr().GetPlotData(player->curPos)->isHasDilei = true;
    control.GameControlData()->seatTurnStage = SeatTurnStage::Due;
    player->roleChargeProgress = 1000;
    control.ChangeGameState(PlayGameProcedure::EnterRound);
    ASSERT_TRUE(screen->IsCardGainPlaying());
    ASSERT_TRUE(StepUntil(5, [] { return Panels().IsActive("UIBombUseAnim"); }));
    EXPECT_FALSE(screen->IsCardGainPlaying());
    EXPECT_EQ(Hand().back(), player->RoleConfig()->skillCard);
}

// The turn passes on behind it, and the banner comes when it closes.
TEST_F(MainScreen, NothingGoesOffBehindTheMenu) {
    Open();
    auto& control = *GameControlMgr::Instance();
    control.PlotMgr().GetPlotData(player->curPos)->isHasDilei = true;
    control.GameControlData()->seatTurnStage = SeatTurnStage::Due;
    Panels().ShowPanel("UIMenu");
    control.ChangeGameState(PlayGameProcedure::EnterRound);
    StepFor(2);
    EXPECT_FALSE(Panels().IsActive("UIBombUseAnim"));
    Panels().ClosePanel("UIMenu");
    EXPECT_TRUE(Panels().IsActive("UIEnterRoundTips"));
    ASSERT_TRUE(StepUntil(2, [] { return Panels().IsActive("UIBombUseAnim"); }));
    EXPECT_FALSE(Panels().IsActive("UIEnterRoundTips"));
}

TEST_F(MainScreen, NoTurnBeginsWhileTheBoardIsLost) {
    Open();
    auto& control = *GameControlMgr::Instance();
    control.PlotMgr().GetPlotData(player->curPos)->isHasDilei = true;
    control.GameControlData()->seatTurnStage = SeatTurnStage::Due;
    Panels().ShowPanel("UIDisconnectBLE");
    control.ChangeGameState(PlayGameProcedure::EnterRound);
    StepFor(4);
    Panels().ClosePanel("UIDisconnectBLE");
    StepFor(0.1);
    EXPECT_TRUE(Panels().IsActive("UIEnterRoundTips"));
    Panels().ShowPanel("UIDisconnectBLE");  // once more, before the mine goes off
    StepFor(4);
    EXPECT_FALSE(Panels().IsActive("UIBombUseAnim"));
    Panels().ClosePanel("UIDisconnectBLE");
    EXPECT_TRUE(StepUntil(1, [] { return Panels().IsActive("UIBombUseAnim"); }));
}

// It was lost while he looked at the menu.
TEST_F(MainScreen, NoBannerPassesBehindTheLossOfTheBoard) {
    Open();
    auto& control = *GameControlMgr::Instance();
    const auto announces = [] { return Panels().IsActive("UIEnterRoundTips"); };
    control.GameControlData()->seatTurnStage = SeatTurnStage::Due;
    Panels().ShowPanel("UIMenu");
    control.ChangeGameState(PlayGameProcedure::EnterRound);
    UIPanelMgr::ShowDisconnectBLE("");
    Panels().ClosePanel("UIMenu");
    EXPECT_FALSE(announces());
    UIPanelMgr::ShowDisconnectBLE("", true);
    EXPECT_TRUE(announces());
    StepFor(2);
    UIPanelMgr::ShowDisconnectBLE("", true);  // with every link that is made
    EXPECT_FALSE(announces());

    screen->PrepareRoundTips();  // the next turn was not announced: somebody rested
    UIPanelMgr::ShowDisconnectBLE("");
    control.ChangeGameState(PlayGameProcedure::EnterRound);
    UIPanelMgr::ShowDisconnectBLE("", true);
    EXPECT_FALSE(announces()) << "his turn has not begun yet";
    StepFor(0.1);
    EXPECT_TRUE(announces());
}

TEST_F(MainScreen, ItsControlsDoWhatPeopleDoAtTheTable) {
    Open();
    const auto state = [] { return GameControlMgr::Instance()->GetCurrentState(); };
    const int start = player->curPos, steps = player->totalMoveStep;
    for (const bool moves : {false, true}) {
        screen->PickUpDice();
        EXPECT_EQ(state(), PlayGameProcedure::PickUpDices);
        screen->ThrowDice();
        ASSERT_TRUE(StepUntil(10, [&] { return state() == PlayGameProcedure::WaitMovePiece; }));
        EXPECT_GT(player->totalMoveStep, steps);
        moves ? screen->MovePiece() : screen->RevertLastDiceResult();
        EXPECT_EQ(player->totalMoveStep == steps, !moves);
    }
    EXPECT_TRUE(StepUntil(10, [&] { return player->curPos != start; }));
}

}  // namespace
}  // namespace Zantor
