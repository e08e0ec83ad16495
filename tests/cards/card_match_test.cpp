// Whole matches for four in which everyone uses cards whenever he may.
#include "cards/CardTest.h"
#include "support/Rounds.h"

namespace Zantor {
namespace {

class LongCardMatchTest : public CardTest {
protected:
    // The current player uses any card that he can. Whoever holds none gets some, so that all cards are seen.
    void UseSomething() {
        const auto current = control.CurPlayerData();
        if (Now() != State::WaitUsePropOrThrowDice || control.IsGameplayInputBlocked()) return;
        auto& finance = current->FinanceService();
        if (dealtIn_ != Data().curRound * 10 + current->index) {
            dealtIn_ = Data().curRound * 10 + current->index;
            for (int i = 0; i < 2; ++i)
                finance.UpdateCard(engine::Random::Range(1, LastCard() + 1), 1, false);
        }
        std::vector<int> usable;
        for (auto& held : current->cards)
            if (current->CardService().CheckCardCanUse(held.id)) usable.push_back(held.id);
        if (usable.empty()) return;
        const int card = usable[static_cast<std::size_t>(engine::Random::Range(0, int(usable.size())))];
        ASSERT_TRUE(CardUseRules::TakeFromHand(card));
        lastCard_ = card;
        ++used_[card];
        CardUseRules::TakeEffect(card, [this, card, before = Money()] {
            if (OnlyPassesMoneyOn(card)) EXPECT_EQ(Money(), before) << "card " << card;
        });
    }

    std::int64_t Money() const {
        std::int64_t money = 0;
        for (auto& seat : control.PlayerMgr().PlayerDatas()) money += seat->cash + seat->invest;
        return money;
    }
    // Ultimates bring some, and whatever raises a special square. Whoever passes the devil on pays the bank.
    static bool OnlyPassesMoneyOn(int card) {
        static const std::set<CardType> others{CardType::PlotUp, CardType::QianFangUp, CardType::StreetUp,
                                               CardType::Devil};
        return card < 1000 && !others.contains(static_cast<CardType>(card));
    }

    // To its end; afterFrame may disturb it.
    void PlayMatch(int seed, const std::function<void()>& afterFrame = [] {}) {
        SCOPED_TRACE(engine::Format("seed {0}", seed));
        engine::Random::Seed(seed);
        Begin(4);
        int turn = -1, turns = 0;
        double since = 0;
        while (!HasEnded()) {
            UseSomething();
            Act();
            Step(Frame);
            since += Frame;
            const int now = Data().curRound * 10 + Data().curPlayerIndex;
            if (now != turn) {
                turn = now;
                ++turns;
                since = 0;
                CheckBooks();
            }
            ASSERT_LT(since, 300) << "round " << Data().curRound << ", seat " << Data().curPlayerIndex
                                  << " hangs in " << engine::EnumName(Now()) << " after card " << lastCard_;
            ASSERT_LT(turns, 5000) << "it goes on for ever";
            ASSERT_FALSE(HasFailure()) << "after card " << lastCard_;
            if (!HasEnded()) afterFrame();
        }
    }

    int dealtIn_ = -1, lastCard_ = 0;
    std::map<int, int> used_;
};

TEST_F(LongCardMatchTest, EveryMatchHasAWinner) {
    engine::Log::SetConsole(false);
    std::vector<int> rounds;
    for (int seed = 0; seed < Rounds(200); ++seed) {
        ASSERT_NO_FATAL_FAILURE(PlayMatch(seed));
        rounds.push_back(Data().curRound);
        control.ReturnToGameSelection();
    }
    std::sort(rounds.begin(), rounds.end());
    int used = 0;
    for (auto& [card, times] : used_) used += times;
    std::printf("%zu matches, %d to %d rounds, half of them up to %d; %d uses of %zu cards\n", rounds.size(),
                rounds.front(), rounds.back(), rounds[rounds.size() / 2], used, used_.size());
}

// The app is gone at any moment, also within a use: whoever was in turn has it again, with whole books.
TEST_F(LongCardMatchTest, AMatchGoesOnAfterEveryRestart) {
    engine::Log::SetConsole(false);
    engine::RandomGenerator chance(5);
    int restarts = 0;
    const auto restart = [&] {
        if (chance.Range(0, 100) != 0) return;
        ++restarts;
        int seat = Data().curPlayerIndex, round = Data().curRound;
        // Who has just gone broke on the last seat: the round has ended with him.
        if (Data().seatTurnStage == SeatTurnStage::Played && !GameSaveMgr::Instance()->IsHalfTurn()) {
            seat = 0;
            ++round;
        }
        const auto players = control.PlayerMgr().PlayerDatas();
        int inTurn = players[seat]->roleId;
        control.ReturnToGameSelection();
        control.LoadOldGame();
        ASSERT_TRUE(
            StepUntil(20, [&] { return control.MainProcedure() == GameMainProcedure::PlayGame; }, Frame));
        // Who went broke in this very turn is back, and has it again.
        for (auto& player : control.PlayerMgr().PlayerDatas())
            if (std::ranges::find(players, player->roleId, &PlayerData::roleId) == players.end())
                inTurn = player->roleId;
        EXPECT_EQ(control.CurPlayerData()->roleId, inTurn);
        EXPECT_EQ(Data().curRound, round);
        CheckBooks();
    };
    for (int seed = 0; seed < Rounds(60); ++seed) {
        ASSERT_NO_FATAL_FAILURE(PlayMatch(1000 + seed, restart));
        control.ReturnToGameSelection();
    }
    EXPECT_GT(restarts, Rounds(60));
}

}  // namespace
}  // namespace Zantor
