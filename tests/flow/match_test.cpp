#include "flow/Match.h"
#include "support/Rounds.h"

namespace Zantor {
namespace {

class LongMatchTest : public FlowTest {
protected:
    // What always agrees between two turns.
    void CheckBooks() {
        const auto& players = control.PlayerMgr().PlayerDatas();
        for (auto& player : players) {
            EXPECT_GE(player->cash, 0);
            EXPECT_GE(player->curPos, 0);
            EXPECT_LT(player->curPos, ConfigMgr::PlotCount);
            EXPECT_EQ(players[player->index], player);
        }
        for (auto& plot : control.PlotMgr().PlotDatas()) {
            if (plot->owner == 0) continue;
            const auto owner = control.PlayerMgr().GetPlayerDataByRoleId(plot->owner);
            ASSERT_TRUE(owner) << "square " << plot->id << " belongs to nobody in the game";
            EXPECT_EQ(std::count(owner->plots.begin(), owner->plots.end(), plot->id), 1);
        }
    }
};

TEST_F(LongMatchTest, EveryMatchHasAWinner) {
    engine::Log::SetConsole(false);
    std::map<int, std::vector<int>> lengths;
    const int matches = Rounds(200);
    for (int seed = 0; seed < matches; ++seed) {
        engine::Random::Seed(seed);
        const int people = 2 + seed % 3;
        Begin(people);
        int turn = -1, turns = 0;
        double since = 0;
        while (!HasEnded()) {
            Act();
            Step(Frame);
            since += Frame;
            const int now = State().curRound * 10 + State().curPlayerIndex;
            if (now != turn) {
                turn = now;
                ++turns;
                since = 0;
                CheckBooks();
            }
            ASSERT_LT(since, 120) << "seed " << seed << ": round " << State().curRound << ", seat "
                                  << State().curPlayerIndex << " hangs in "
                                  << engine::EnumName(control.GetCurrentState());
            ASSERT_LT(turns, 5000) << "seed " << seed << " goes on for ever";
        }
        EXPECT_EQ(control.PlayerMgr().PlayerDatas().size(), 1u);
        EXPECT_FALSE(HasFailure()) << "seed " << seed;
        if (HasFailure()) return;
        lengths[people].push_back(State().curRound);
        control.ReturnToGameSelection();
    }
    for (auto& [people, rounds] : lengths) {
        std::sort(rounds.begin(), rounds.end());
        std::printf("%d players: %zu matches, %d to %d rounds, half of them up to %d\n", people,
                    rounds.size(), rounds.front(), rounds.back(), rounds[rounds.size() / 2]);
    }
}

}  // namespace
}  // namespace Zantor
