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
            for (int i = 0; i < 2; ++i) finance.UpdateCard(engine::Random::Range(1, 56), 1, false);
        }
        std::vector<int> usable;
        for (auto& held : current->cards)
            if (current->CardService().CheckCardCanUse(held.id)) usable.push_back(held.id);
        if (usable.empty()) return;
        const int card = usable[static_cast<std::size_t>(engine::Random::Range(0, int(usable.size())))];
        ASSERT_TRUE(CardUseRules::TakeFromHand(card));
        lastCard_ = card;
        ++used_[card];
        CardUseRules::TakeEffect(card, nullptr);
    }

    int dealtIn_ = -1, lastCard_ = 0;
    std::map<int, int> used_;
};

TEST_F(LongCardMatchTest, EveryMatchHasAWinner) {
    engine::Log::SetConsole(false);
    const int matches = Rounds(200);
    std::vector<int> rounds;
    for (int seed = 0; seed < matches; ++seed) {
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
            ASSERT_LT(since, 300) << "seed " << seed << ": round " << Data().curRound << ", seat "
                                  << Data().curPlayerIndex << " hangs in " << engine::EnumName(Now())
                                  << " after card " << lastCard_;
            ASSERT_LT(turns, 5000) << "seed " << seed << " goes on for ever";
            ASSERT_FALSE(HasFailure()) << "seed " << seed << ", after card " << lastCard_;
        }
        rounds.push_back(Data().curRound);
        control.ReturnToGameSelection();
    }
    std::sort(rounds.begin(), rounds.end());
    int used = 0;
    for (auto& [card, times] : used_) used += times;
    std::printf("%zu matches, %d to %d rounds, half of them up to %d; %d uses of %zu cards\n", rounds.size(),
                rounds.front(), rounds.back(), rounds[rounds.size() / 2], used, used_.size());
}

}  // namespace
}  // namespace Zantor
