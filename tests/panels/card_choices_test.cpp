// Choosing a player, a square or a card, and buying one: with the board's buttons, and as bots do it.
#include "cards/PlayerCardService.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Text.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GameEvents.h"
#include "game/model/GuideUtil.h"
#include "game/model/PanelRecords.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "PanelTest.h"
#include "samples/PanelSamples.h"
#include "ui/panels/cards/UIBuyCardParam.h"
#include "ui/panels/cards/UICardShopParam.h"
#include "ui/panels/cards/UICardTransferMotion.h"
#include "ui/panels/cards/UICollectCardParam.h"
#include "ui/panels/cards/UIGiveCardParam.h"
#include "ui/panels/cards/UISelectCardParam.h"
#include "ui/panels/cards/UISelectPlotParam.h"
#include "ui/panels/cards/UISelectPlotTransmitParam.h"
#include "ui/panels/cards/UISelectRoleParam.h"
#include "ui/widgets/BuyCardItem.h"

namespace Zantor {
namespace {

using Player = std::shared_ptr<PlayerData>;

// Opens the panels in which a player, a square or a card is chosen, and checks what their openers
// are told. Each test fills a parameter whose callbacks write into heard, shows the panel and
// answers it with Press or, as a bot, with LetBotChoose. Comparing the whole of heard checks the
// order of the answers and that none comes twice. The fixtures below add the parameters for their
// own kind of choice and share the started game, its players and heard.
class CardChoices : public PanelTest {
protected:
    CardChoices() {
        sample.StartGame();
        GuideUtil::SetGuideEnabled(false);
        player = sample.Player();
        players = GameControlMgr::Instance()->PlayerMgr().PlayerDatas();
    }

    using PanelTest::Press;
    // The using line above keeps the inherited Press for a single button visible, which this
    // overload would otherwise hide. Each button is followed by the usual 0.3 seconds.
    void Press(std::initializer_list<int> buttons) {
        for (const int button : buttons) Press(button);
    }
    template <class Param>
    void Open(const std::string& panel, const std::shared_ptr<Param>& param) {
        Panels().ShowPanel(panel, param);
        // Time for the panel to come in; a press that comes too early may not count.
        StepFor(1.5);
    }
    // As the runner of the bots does it. How many decisions it took.
    int LetBotChoose(const std::string& panel) {
        // Stays set for the rest of the test.
        player->isBot = true;
        int steps = 0;
        // A bot that never decides gives 20 instead of hanging the test.
        for (; steps < 20 && Panels().IsActive(panel); ++steps) {
            Panels().GetPanel(panel)->BotStep(player);
            StepFor(0.5);
        }
        return steps;
    }
    static const CardItem* Card(CardType type) {
        return ConfigMgr::Instance()->GetCardItem(static_cast<int>(type));
    }
    // Counts copies of this card, not entries in the hand.
    static int Count(const Player& of, const CardItem* card) {
        return of->FinanceService().GetCardCount(card->id);
    }

    PanelSample sample;
    Player player;
    std::vector<Player> players;
    std::vector<std::string> heard;
};

// --- Whom?

class SelectRole : public CardChoices {
protected:
    std::shared_ptr<UISelectRoleParam> Ask(std::vector<Player> candidates) {
        auto param = std::make_shared<UISelectRoleParam>();
        param->cardItem = Card(CardType::DaoDan);
        param->playerList = std::move(candidates);
        param->OnSwitchAction = [this](const Player& moved) {
            heard.push_back("to " + std::to_string(moved->roleId));
        };
        param->onClose = [this] { heard.push_back("closed"); };
        param->OnChooseAction = [this](const Player& chosen) {
            // Marks a choice that is told too early: a test that expects a bare "4" fails on "4
            // while open".
            heard.push_back(std::to_string(chosen->roleId) +
                            (Panels().IsActive("UISelectRole") ? " while open" : ""));
        };
        Open("UISelectRole", param);
        return param;
    }
};

TEST_F(SelectRole, GoesRoundAndTellsTheChoiceWhenItHasClosed) {
    Ask({players[1], players[2], players[3]});
    // From 2, Right goes to 3, Left back to 2, and Left again round the end to 4. Middle chooses
    // 4, and the second Middle must add nothing.
    Press({Right, Left, Left, Middle, Middle});
    EXPECT_EQ(heard, (std::vector<std::string>{"to 3", "to 2", "to 4", "closed", "4"}));
}

TEST_F(SelectRole, BeginsWithThePlayerHimself) {
    // He is second in the list, yet Middle without any move chooses him.
    Ask({players[1], player, players[3]});
    Press(Middle);
    EXPECT_EQ(heard.back(), std::to_string(player->roleId));
    heard.clear();
    // With nobody to choose from, the opener is still told that it has closed, so he doesn't wait
    // for ever.
    Ask({});
    EXPECT_EQ(heard, std::vector<std::string>{"closed"});
}

TEST_F(SelectRole, ABotChoosesSomebody) {
    Ask({player, players[1], players[2]});
    EXPECT_LE(LetBotChoose("UISelectRole"), 3);
    // The player himself is among the candidates, but a bot mustn't pick him.
    EXPECT_NE(heard.back(), std::to_string(player->roleId));
}

// --- Which square?

class SelectPlot : public CardChoices {
protected:
    std::shared_ptr<UISelectPlotParam> Squares(const std::vector<int>& ids) {
        auto param = std::make_shared<UISelectPlotParam>();
        for (const int id : ids)
            param->plots.push_back(GameControlMgr::Instance()->PlotMgr().GetPlotData(id));
        // The index is looked up in the parameter's own list, which the panel may have put in
        // another order. A plain pointer is kept, because a shared one inside the parameter's own
        // callback would keep it alive for ever.
        param->switchSelected = [this, all = param.get()](int index) {
            heard.push_back("to " + std::to_string(all->plots[static_cast<std::size_t>(index)]->id));
        };
        param->conformSelected = [this](int index) { heard.push_back("chose " + std::to_string(index)); };
        param->onClose = [this] { heard.push_back("closed"); };
        return param;
    }
};

TEST_F(SelectPlot, CountsInTheOrderOfTheWay) {
    const auto param = Squares({35, 0, 2, 34});
    param->currentPlotId = 34;
    param->sortClockwise = false;
    Open("UISelectPlot", param);
    Press({Right, Right, Left, Middle, Middle});
    // Backwards from 34 the order is 34, 2, 0, 35. Opening tells 34, Right goes to 2 and then to
    // 0, and Left back to 2. The choice is index 1 of the sorted list; in the list as it was
    // given, index 1 was square 0.
    EXPECT_EQ(heard, (std::vector<std::string>{"to 34", "to 2", "to 0", "to 2", "chose 1", "closed"}));
}

TEST_F(SelectPlot, SkipsWhatCantFall) {
    const std::vector<int> ids{1, 2, 4, 5};
    const auto param = Squares(ids);
    // Squares 1 and 4 get level 0, squares 2 and 5 level 2, and all belong to owner 2. Only the
    // two with a level may be offered.
    for (std::size_t i = 0; i < ids.size(); ++i)
        std::tie(param->plots[i]->owner, param->plots[i]->level) = std::tuple(2, i % 2 == 1 ? 2 : 0);
    param->isQianFangDown = true;
    bool isReady = false;
    // Asked while the panel is open, so changing isReady later has its effect.
    param->canConfirm = [&isReady] { return isReady; };
    Open("UISelectPlot", param);
    // Opening tells 2, then Right goes to 5, Right round to 2 and Left round to 5. Middle is
    // refused while isReady is false and leaves nothing in heard.
    Press({Right, Right, Left, Middle});
    EXPECT_EQ(heard, (std::vector<std::string>{"to 2", "to 5", "to 2", "to 5"}));
    isReady = true;
    Press(Middle);
    EXPECT_EQ(heard.back(), "closed");
    EXPECT_FALSE(Panels().IsActive("UISelectPlot"));
}

// What follows from a choice may be another one.
TEST_F(SelectPlot, TheNextQuestionStays) {
    const auto first = Squares({1, 2}), second = Squares({7, 8});
    // The same panel is shown again from within the first choice, before the first question has
    // told that it closed. The end of the first mustn't take the second with it.
    first->conformSelected = [second](int) { Panels().ShowPanel("UISelectPlot", second); };
    Open("UISelectPlot", first);
    Press(Middle);
    EXPECT_TRUE(Panels().IsActive("UISelectPlot"));
    // The second question must still work: a bot answers it in at most two decisions, and its own
    // closing is heard last.
    EXPECT_LE(LetBotChoose("UISelectPlot"), 2);
    EXPECT_EQ(heard.back(), "closed");
}

// --- Which card?

class SelectCard : public CardChoices {
protected:
    std::shared_ptr<UISelectCardParam> Offer(std::vector<const CardItem*> cards) {
        auto param = std::make_shared<UISelectCardParam>();
        param->cards = std::move(cards);
        param->onSelected = [this](auto* card) { heard.push_back(std::to_string(card->id)); };
        param->onClose = [this] { heard.push_back("closed"); };
        return param;
    }
};

TEST_F(SelectCard, GivesTheOneInTheMiddleUnlessAnotherIsChosen) {
    const std::vector<const CardItem*> cards{Card(CardType::DaChe), Card(CardType::Wish),
                                             Card(CardType::Magic)};
    // Empty, so that the counts below show only what the panel gave.
    player->cards.clear();
    Panels().ShowPanel("UISelectCard", Offer(cards));
    Press(Middle);  // they are still coming
    EXPECT_TRUE(Panels().IsActive("UISelectCard"));
    StepFor(1.5);
    // It begins at index 1, the middle one; Right goes to 2 and Right again round to 0.
    Press({Right, Right, Middle});
    EXPECT_EQ(Count(player, cards[0]), 1);
    EXPECT_EQ(heard, (std::vector<std::string>{std::to_string(cards[0]->id), "closed"}));

    // Asked anew, the choice is back in the middle, so Middle alone gives index 1.
    Open("UISelectCard", Offer(cards));
    Press(Middle);
    EXPECT_EQ(Count(player, cards[1]), 1);
}

TEST_F(SelectCard, CopiesFromAHandOfSeveralPages) {
    // Room for the six cards and the copy, seven in all.
    Set("maxCardCount", "9");
    const auto param = Offer({});
    player->cards.clear();
    // One copy of each card is held, and the same six are offered in the same order.
    for (const int id : {1, 2, 3, 4, 5, 6}) {
        player->cards.push_back({id, 1});
        param->cards.push_back(ConfigMgr::Instance()->GetCardItem(id));
    }
    param->copyFromHand = true;
    Open("UISelectCard", param);
    Press({Right, Right, Middle});
    // Two presses of Right lead to the fifth card: the one already held and its copy make 2.
    EXPECT_EQ(Count(player, param->cards[4]), 2);
}

TEST_F(SelectCard, AFullHandGetsNothingAndTheGameGoesOn) {
    // Unlike in the other tests here the hand isn't emptied: the cards he has from the start must
    // already fill this limit.
    Set("maxCardCount", "3");
    Panels().ShowPanel("UISelectCard", Offer({Card(CardType::DaChe)}));
    // Checked without letting time pass, so the panel mustn't be waiting for a press.
    EXPECT_FALSE(Panels().IsActive("UISelectCard"));
    EXPECT_EQ(heard, std::vector<std::string>{"closed"});
}

TEST_F(SelectCard, ABotTakesOne) {
    player->cards.clear();
    Open("UISelectCard", Offer({Card(CardType::DaChe), Card(CardType::Magic)}));
    LetBotChoose("UISelectCard");
    // Counts all his cards, so it holds whichever one the bot took.
    EXPECT_EQ(player->FinanceService().GetCardCount(), 1);
}

// --- The shop

class CardShop : public CardChoices {
protected:
    // Runs after the game has been started, so every shop test begins with an empty hand.
    CardShop() { player->cards.clear(); }

    void Enter() {
        auto param = std::make_shared<UICardShopParam>();
        param->onClose = [this] { heard.push_back("left"); };
        Open("UICardShop", param);
    }
    // Read from the cells each time, so it also shows what is left after a purchase. The way out
    // is a cell too and is left out.
    std::vector<const CardItem*> OnOffer() const {
        std::vector<const CardItem*> cards;
        for (auto* cell : Panels().GetPanel("UICardShop")->Object().GetAllInChildren<BuyCardItem>())
            if (!cell->IsExit()) cards.push_back(cell->Config());
        return cards;
    }
};

TEST_F(CardShop, SellsBothAndThenLetsOneGo) {
    Enter();
    const auto offer = OnOffer();
    ASSERT_EQ(offer.size(), 2u);
    const int cash = player->cash;
    // He begins at the first card, and Right leads to the second.
    Press({Right, Middle});
    EXPECT_EQ(std::tuple(Count(player, offer[1]), player->cash), std::tuple(1, cash - offer[1]->buyPrice));
    EXPECT_EQ(OnOffer(), std::vector{offer[0]});
    // The first press after a purchase is swallowed, so the offer is unchanged; only the next one
    // buys the other card.
    Press(Middle);
    EXPECT_EQ(OnOffer(), std::vector{offer[0]}) << "who presses twice wants one card";
    Press(Middle);
    EXPECT_EQ(player->cash, cash - offer[0]->buyPrice - offer[1]->buyPrice);
    // With nothing left to buy the shop closes by itself, and tells it once.
    EXPECT_EQ(heard, std::vector<std::string>{"left"});
}

TEST_F(CardShop, FillsInWhatACardSays) {
    // The changed list must be in place before Enter, so that the shop opens with these texts.
    auto cards = std::make_shared<CardList>(*ConfigMgr::Instance()->mCardList);
    // A placeholder and a lone brace: the number has to be filled in, and the brace must neither
    // break the text nor vanish.
    for (CardItem& card : cards->Cards) card.desc = card.desc2 = "{0} {";
    ConfigMgr::Instance()->mCardList = cards;
    Enter();
    auto texts = Panels().GetPanel("UICardShop")->Object().GetAllInChildren<engine::Text>();
    EXPECT_TRUE(std::ranges::any_of(texts, [](auto* text) { return text->GetText() == "300 {"; }));
}

// What a card does is read in a narrow bubble, in the shop and where cards hang on a line.
TEST_F(CardShop, NoWordOfADescriptionIsLeftAlone) {
    const auto choices = std::make_shared<UISelectCardParam>();
    choices->cards = {Card(CardType::DaChe)};
    choices->player = player;
    Open("UISelectCard", choices);
    Enter();
    // Both panels are open at once, and each bubble is tried with every card in both languages.
    for (const auto& [panel, bubble] :
         {std::pair("UICardShop", "cardDescText"), {"UISelectCard", "question"}}) {
        auto& text = *Panels().GetPanel(panel)->Object().FindBelow(bubble)->Get<engine::Text>();
        for (const TextLanguage language : {TextLanguage::EN, TextLanguage::CN}) {
            Localization::SetLanguage(language);
            for (const CardItem& card : ConfigMgr::Instance()->mCardList->Cards) {
                text.SetText(PlayerCardService::GetCardDescription(&card, player));
                // The lines are counted only after a step, when the new text has been laid out.
                Step(0.01);
                std::vector<int> parts(static_cast<std::size_t>(text.LineCount()));  // words, or ideographs
                // A space counts as one, and so does each ideograph. A last line that holds a
                // single English word has no space, counts 0 and fails, while "two words" counts 1
                // and passes.
                for (auto& letter : text.Characters())
                    parts[static_cast<std::size_t>(letter.line)] +=
                        letter.code == ' ' || letter.code > 0x2E80;
                // Chinese has no spaces to count, so there each line needs two ideographs.
                EXPECT_GE(std::ranges::min(parts), language == TextLanguage::EN ? 1 : 2) << text.GetText();
            }
        }
    }
}

TEST_F(CardShop, WhoCantPayCanOnlyLeave) {
    player->cash = 1;
    Enter();
    // He begins at the way out. Right takes him to a card, where Middle does nothing; Left takes
    // him back, and Middle leaves.
    Press({Right, Middle});
    EXPECT_TRUE(Panels().IsActive("UICardShop"));
    Press({Left, Middle});
    EXPECT_EQ(std::tuple(player->cash, player->FinanceService().GetCardCount()), std::tuple(1, 0));
    EXPECT_EQ(heard, std::vector<std::string>{"left"});
}

TEST_F(CardShop, SaysWhyACardIsNotForHim) {
    // Four copies fill the hand and three leave room. Where both reasons hold, as with cash 1 and
    // 4 held, the full hand is named rather than the price.
    const struct {
        int cash, held;
        const char* reason;
    } cases[] = {{1, 0, "UICardShop.tooDear"},
                 {1000, 4, "UICardShop.handFull"},
                 {1, 4, "UICardShop.handFull"},
                 {1000, 3, "BoardButton.buy"}};
    for (const auto& c : cases) {
        player->cash = c.cash;
        // One entry with several copies: the limit goes by copies, not by kinds of card.
        player->cards = {{Card(CardType::DaChe)->id, c.held}};
        Enter();
        auto& panel = Panels().GetPanel("UICardShop")->Object();
        // Who can buy something begins at a card and needs no move.
        if (c.reason != std::string("BoardButton.buy")) Press(Right);  // he stands at the way out
        auto& button = *panel.FindBelow("choose");
        EXPECT_EQ(button.FindBelow("caption")->Get<engine::Text>()->GetText(),
                  Localization::GetText(c.reason));
        // The icon is there only when the button buys.
        EXPECT_EQ(button.FindBelow("icon")->IsActiveSelf(), c.reason == std::string("BoardButton.buy"));
        // Closed so that the next case opens the shop with its own cash and hand.
        Panels().ClosePanel("UICardShop");
    }
}

TEST_F(CardShop, ABotLeavesInTheEnd) {
    Enter();
    // It may buy on the way; what counts is that it leaves, and only once, within the 20 decisions
    // it is given.
    LetBotChoose("UICardShop");
    EXPECT_EQ(heard, std::vector<std::string>{"left"});
}

TEST_F(CardShop, OneCardIsBoughtLeftOrRefused) {
    const CardItem* card = Card(CardType::DaChe);
    // Here Right declines and Left buys. Without the money Left is refused, and the panel stays
    // for a while before it closes by itself.
    const struct {
        int cash, button, bought;
        double seconds;
    } cases[] = {{card->buyPrice, Right, 0, 0}, {card->buyPrice, Left, 1, 0}, {0, Left, 0, 2.5}};
    for (const auto& c : cases) {
        heard.clear();
        player->cards.clear();
        player->cash = c.cash;
        auto param = std::make_shared<UIBuyCardParam>();
        param->cardItem = card;
        param->onClose = [this] { heard.push_back("closed"); };
        Panels().ShowPanel("UIBuyCard", param);
        Press(c.button);
        StepFor(c.seconds);
        // The first two cases have closed within the 0.3 seconds of the press. The refusal is
        // still there after 0.3 + 2.5 = 2.8 seconds and must be gone 1.2 seconds later.
        EXPECT_EQ(Panels().IsActive("UIBuyCard"), c.seconds > 0);
        StepFor(1.2);
        EXPECT_EQ(heard, std::vector<std::string>{"closed"});
        // Cash falls by the price only in the case that buys; otherwise both card and cash stay as
        // they were.
        EXPECT_EQ(std::tuple(Count(player, card), player->cash),
                  std::tuple(c.bought, c.cash - c.bought * card->buyPrice));
    }
}

// --- Choices that nothing asks for yet

TEST_F(CardChoices, AnObjectIsASquareOrAPlayer) {
    const engine::ClassInfo& type = *engine::FindClass("UISelectObject");
    // Registered here from the class that was found by name, which has to happen before it is
    // opened.
    UIPanelMgr::Instance()->RegisterPanel(type.name, {type.name, PanelDepth::Depth_1, &type});
    auto param = std::make_shared<SelectObjectData>();
    param->selectPlot = true;
    param->plotPos = 7;
    param->onSelectPlot = [this](int square) { heard.push_back("square " + std::to_string(square)); };
    param->onSelectPlayer = [this](int seat) { heard.push_back("seat " + std::to_string(seat)); };
    Open("UISelectObject", param);
    LetBotChoose("UISelectObject");
    // The same parameter is used again with selectPlot still true. Once there are seats to choose
    // from, the answer is a seat and no longer square 7.
    param->playerIndexs = {1, 2};
    GameControlMgr::Instance()->PlayerMgr().GetPlayerData(2)->cash = 9000;  // the greater threat
    Open("UISelectObject", param);
    LetBotChoose("UISelectObject");
    EXPECT_EQ(heard, (std::vector<std::string>{"square 7", "seat 2"}));
}

TEST_F(CardChoices, ATeleportGoesTheShorterWay) {
    auto param = std::make_shared<UISelectPlotTransmitParam>();
    for (const int id : {7, 8, 10})
        param->plots.push_back(GameControlMgr::Instance()->PlotMgr().GetPlotData(id));
    Open("UISelectPlotTransmit", param);
    // One press of Left is enough to reach 10, the last in the list.
    Press({Left, Middle});
    EXPECT_EQ(player->nextPos, 10);
    EXPECT_EQ(GameControlMgr::Instance()->GetCurrentState(), PlayGameProcedure::WaitMovePiece);
}

// --- Cards change hands once, however early the panel is closed.

class CardTransfer : public CardChoices, public testing::WithParamInterface<double> {
protected:
    // Waits until the panel has closed by itself, but no longer than seconds. ClosePanel is called
    // in either case, so closing what has already closed mustn't answer a second time.
    void CloseAfter(const std::string& panel, double seconds) {
        StepUntil(seconds, [&] { return !Panels().IsActive(panel); });
        Panels().ClosePanel(panel);
        StepFor(1);
        EXPECT_EQ(heard, std::vector<std::string>{"closed"});
    }
    const CardItem* card = Card(CardType::DaoDan);
};

TEST_P(CardTransfer, OneIsGiven) {
    player->cards.clear();
    auto param = std::make_shared<UIGiveCardParam>();
    param->cardId = card->id;
    param->GiveRole = players[1];
    param->GetRole = player;
    param->OnClose = [this] { heard.push_back("closed"); };
    Panels().ShowPanel("UIGiveCard", param);
    CloseAfter("UIGiveCard", GetParam());
    // The card must have left the one hand and reached the other, even if the panel was closed
    // before the card had flown.
    EXPECT_EQ(std::tuple(Count(players[1], card), Count(player, card)), std::tuple(0, 1));
}

// Closed while the card flies on from the middle.
TEST_F(CardChoices, ACardCaughtInItsFlightIsSeenTheNextTime) {
    // Place, size and transparency of the card, taken at the same moment of both rounds. Whatever
    // the first flight left behind would show as a difference in the second.
    std::vector<std::tuple<float, float, float>> seen;
    for (int i = 0; i < 2; ++i) {
        auto param = std::make_shared<UIGiveCardParam>();
        param->cardId = Card(CardType::DaoDan)->id;
        param->GiveRole = players[1];
        param->GetRole = player;
        Panels().ShowPanel("UIGiveCard", param);
        StepFor(1.75);
        const auto& shown = *Panels().GetPanel("UIGiveCard")->Object().FindBelow("cardIcon");
        seen.emplace_back(shown.GetTransform().AnchoredPosition().x, shown.GetTransform().LocalScale().x,
                          shown.Get<engine::CanvasGroup>()->Alpha());
        // Closing comes 2.25 seconds after opening, in mid-flight, so that the motion is cut off.
        StepFor(0.5);
        Panels().ClosePanel("UIGiveCard");
        StepFor(1);
    }
    EXPECT_EQ(seen[1], seen[0]);
}

TEST_P(CardTransfer, SomeAreCollected) {
    // Three cards come to a hand with room for two: every giver loses his, the receiver ends with
    // 2, and the third is gone.
    Set("maxCardCount", "2");
    player->cards.clear();
    auto param = std::make_shared<UICollectCardParam>();
    for (const int seat : {1, 2, 3})
        param->targets.push_back({players[static_cast<std::size_t>(seat)], card->id});
    param->GetRole = player;
    param->OnClose = [this] { heard.push_back("closed"); };
    Panels().ShowPanel("UICollectCard", param);
    CloseAfter("UICollectCard", GetParam());
    for (const int seat : {1, 2, 3}) EXPECT_EQ(Count(players[static_cast<std::size_t>(seat)], card), 0);
    EXPECT_EQ(Count(player, card), 2);
}

// Out over 31 squares, a pause, and back: longer than two cards take.
TEST_F(CardChoices, TheRabbitsLightReachesTheFarthestGiver) {
    // The same squares for both receivers; only with players[3] does the light go round, so only
    // there does the time depend on it.
    for (const int receiver : {3, 2}) {
        auto param = std::make_shared<UICollectCardParam>();
        param->GetRole = players[static_cast<std::size_t>(receiver)];
        param->targets = {{players[0], 25}, {players[1], 25}};
        // The receiver stands on square 0 and the givers on 5 and 30, so the farthest is nearly a
        // whole round away.
        std::tie(param->GetRole->curPos, players[0]->curPos, players[1]->curPos) = std::tuple(0, 5, 30);
        // Each giver holds just the one card that is collected from him.
        for (auto& target : param->targets) target.GiveRole->cards = {{target.CardId, 1}};
        const double since = engine::Clock::Time();
        Panels().ShowPanel("UICollectCard", param);
        StepUntil(20, [] { return !Panels().IsActive("UICollectCard"); });
        // The light takes 2 * (2.17 + 0.18) + 0.5 = 5.2 seconds, two cards 3.7. With the 0.95
        // around them that makes 6.15 and 4.65, far enough apart for the tolerance of 0.2 to tell
        // which one set the pace.
        const double light = 2 * (31 * 0.07 + 0.18) + 0.5, cards = 2 * 1.85;
        EXPECT_NEAR(engine::Clock::Time() - since, 0.95 + (receiver == 3 ? light : cards), 0.2);
    }
}

TEST_F(CardChoices, AFlyingCardLandsWhereItShould) {
    engine::Transform& card = engine::Scene::App().CreateRect("card").GetTransform();
    // Not 1, so that a motion which forgets the card's own scale is noticed.
    card.SetLocalScale({2, 2, 1});
    // Taken before the card is moved and scaled, because both motions measure from it.
    const auto base = UICardTransferMotion::Base::Of(card);
    card.SetPosition({-400, 100, 0});
    UICardTransferMotion::ToCenter(card, {0, 0}, base, 0.5);
    // Set at once, before any time passes: 0.7 of the base scale 2 is 1.4. On its way to the
    // middle the card grows back to 2.
    EXPECT_FLOAT_EQ(card.LocalScale().x, 1.4f);
    StepFor(0.6);
    EXPECT_EQ(card.AnchoredPosition(), engine::Vector2(0, 0));
    EXPECT_FLOAT_EQ(card.LocalScale().x, 2);
    UICardTransferMotion::ToReceiver(card, {300, 50, 0}, base, 0.5);
    StepFor(0.05);
    // It rests in the middle for a moment before it flies on.
    EXPECT_EQ(card.Position().x, 0);
    // After 0.42 of the 0.5 seconds it has already arrived; the full time is past only after the
    // next step, when it has shrunk to 1.4 again.
    StepFor(0.37);
    EXPECT_EQ(card.Position(), engine::Vector3(300, 50, 0));
    StepFor(0.2);
    EXPECT_FLOAT_EQ(card.LocalScale().x, 1.4f);
}

// Each transfer runs three times: closed at once, after 2.6 seconds at the latest, and after 20.
// The last is only a ceiling, since CloseAfter goes on as soon as the panel has closed by itself.
INSTANTIATE_TEST_SUITE_P(Closed, CardTransfer, testing::Values(0, 2.6, 20));

}  // namespace
}  // namespace Zantor
