// What holds for every card: it is used once, its use ends once, and the turn goes on.
#include "cards/CardTest.h"
#include "engine/core/Files.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/model/RoleChargeUtil.h"
#include "led/LightsProbe.h"

namespace Zantor {
namespace {

class EveryCardTest : public CardTest {
protected:
    static std::vector<int> AllCards() {
        std::vector<int> ids;
        for (auto& card : ConfigMgr::Instance()->mCardList->Cards)
            if (card.id != static_cast<int>(CardType::DingShiZhaDan)) ids.push_back(card.id);
        return ids;
    }

    // A board on which this card has something to do.
    void Arrange(int card) {
        ASSERT_NO_FATAL_FAILURE(BeginGame(4));
        if (RoleChargeUtil::IsRoleSkillCard(card)) {
            Data().curPlayerIndex = card - 1001;
            player = players[static_cast<std::size_t>(card - 1001)];
        }
        std::vector<Player> others = players;
        std::erase(others, player);
        for (auto& other : others) {
            other->cash = 1000 + 100 * other->roleId;
            other->invest = 300;
            other->cards = {{static_cast<int>(CardType::BaoHuZhao), 1}};
        }
        player->cash = 2000;
        player->cards = {{card == 7 ? 8 : 7, 1}, {card, 1}};
        const bool takesTheSquare =
            card == static_cast<int>(CardType::QiangMai) || card == static_cast<int>(CardType::ZhengShou);
        Stand(player, 6);
        Stand(others[0], 8);
        Stand(others[1], 10);
        Stand(others[2], 20);
        Own(takesTheSquare ? others[0] : player, 6, takesTheSquare ? 0 : 1);
        Own(others[0], 8, 2);
        Own(others[1], 11, 1);
        Own(player, 7, 1);
        if (card == static_cast<int>(CardType::SaoZhang)) Plot(12)->isHasLuZhang = true;
        control.PlotMgr().RecoverPlotLed();
    }

    // At rest the board shows how the game stands. A reversal and a seal leave lights of their own.
    void CheckLights(int card) {
        if (card == static_cast<int>(CardType::FanZhuan) || card == static_cast<int>(CardType::ChaFeng))
            return;
        StepFor(10, Frame);
        EXPECT_EQ(LightsProbe::DifferenceFromRest(), "");
    }

    void LeaveGame() {
        control.ReturnToGameSelection();
        Step(Frame);
    }
};

TEST_F(EveryCardTest, IsUsedUpOnceAndTheTurnGoesOn) {
    for (int card : AllCards()) {
        SCOPED_TRACE(card);
        ASSERT_NO_FATAL_FAILURE(Arrange(card));
        ASSERT_TRUE(player->CardService().CheckCardCanUse(card));
        ASSERT_TRUE(Use(card)) << "never ends, in " << engine::EnumName(Now());
        EXPECT_EQ(Count(card), 0);
        EXPECT_FALSE(player->CardService().HasPendingUseCardDoneCallback());
        CheckLights(card);
        EXPECT_TRUE(PlayTurnOn()) << "hangs in " << engine::EnumName(Now());
        EXPECT_EQ(callbacks, 1);
        CheckBooks();
        CheckLights(card);
        LeaveGame();
    }
}

// With all panels that there are by now, so that their answers are heard. The middle button takes what they
// offer.
TEST_F(EveryCardTest, EndsBehindItsPresentation) {
    for (int card : AllCards()) {
        SCOPED_TRACE(card);
        ASSERT_NO_FATAL_FAILURE(Arrange(card));
        ThinPanel::StandInForAll(false);
        ASSERT_TRUE(Start(card));
        for (int second = 0; second < 60 && callbacks == 0; ++second) {
            StepFor(1, Frame);
            ClickBoardBtn middle;
            middle.btnId = 2;
            GameEventMgr::BroadcastNow(middle);
        }
        EXPECT_EQ(callbacks, 1) << "it ends once, and not in " << engine::EnumName(Now());
        ThinPanel::StandInForAll(true);
        LeaveGame();
    }
}

TEST_F(EveryCardTest, WaitsForTheMenu) {
    for (int card : AllCards()) {
        SCOPED_TRACE(card);
        ASSERT_NO_FATAL_FAILURE(Arrange(card));
        ASSERT_TRUE(CardUseRules::TakeFromHand(card));
        GameUIMgr::Instance()->ShowPanel("UIMenu");
        callbacks = 0;
        CardUseRules::TakeEffect(card, [this] { ++callbacks; });
        EXPECT_EQ(callbacks, 0);
        EXPECT_FALSE(player->CardService().CheckCardCanUse(card));
        EXPECT_TRUE(StepUntil(60, [&] { return callbacks > 0; }, Frame));
        EXPECT_TRUE(PlayTurnOn()) << "hangs in " << engine::EnumName(Now());
        EXPECT_EQ(callbacks, 1);
        LeaveGame();
    }
}

// What it was for has gone while the menu was open.
TEST_F(EveryCardTest, EndsWithoutATarget) {
    for (int card : AllCards()) {
        SCOPED_TRACE(card);
        ASSERT_NO_FATAL_FAILURE(Arrange(card));
        ASSERT_TRUE(CardUseRules::TakeFromHand(card));
        for (auto& plot : control.PlotMgr().PlotDatas()) {
            plot->owner = plot->level = 0;
            plot->isHasLuZhang = false;
        }
        for (auto& seat : players) {
            seat->plots.clear();
            seat->cards.clear();
            seat->cash = seat->invest = 0;
        }
        callbacks = 0;
        CardUseRules::TakeEffect(card, [this] { ++callbacks; });
        EXPECT_TRUE(StepUntil(60, [&] { return callbacks > 0; }, Frame));
        EXPECT_TRUE(PlayTurnOn()) << "hangs in " << engine::EnumName(Now());
        EXPECT_EQ(callbacks, 1);
        LeaveGame();
    }
}

// The file keeps the turn as it was before the card, until the player may go on with what it has brought.
TEST_F(EveryCardTest, IsInTheFileWholeOrNotAtAll) {
    for (int card : AllCards()) {
        SCOPED_TRACE(card);
        ASSERT_NO_FATAL_FAILURE(Arrange(card));
        GameSaveMgr::Instance()->SaveGameData();
        const auto held = [&] {
            const auto saved = GameSaveMgr::TryLoadGameSave(engine::Files::Read(GameSaveMgr::GetPath()));
            for (auto& seat : saved->playerDatas)
                if (seat->roleId == player->roleId)
                    return std::any_of(seat->cards.begin(), seat->cards.end(),
                                       [&](auto& item) { return item.id == card; });
            return false;
        };
        ASSERT_TRUE(CardUseRules::TakeFromHand(card));
        callbacks = 0;
        bool keptUntilTheEnd = true;
        CardUseRules::TakeEffect(card, [&] {
            ++callbacks;
            keptUntilTheEnd = held();
        });
        ASSERT_TRUE(StepUntil(60, [&] { return callbacks > 0; }, Frame));
        EXPECT_TRUE(keptUntilTheEnd);
        if (Now() == State::WaitUsePropOrThrowDice) EXPECT_FALSE(held());
        LeaveGame();
    }
}

}  // namespace
}  // namespace Zantor
