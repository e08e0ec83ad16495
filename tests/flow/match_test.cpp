#include "flow/Match.h"
#include "engine/core/Files.h"
#include "support/Rounds.h"

namespace Zantor {
namespace {

class LongMatchTest : public FlowTest {};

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
            const int now = Data().curRound * 10 + Data().curPlayerIndex;
            if (now != turn) {
                turn = now;
                ++turns;
                since = 0;
                CheckBooks();
            }
            ASSERT_LT(since, 120) << "seed " << seed << ": round " << Data().curRound << ", seat "
                                  << Data().curPlayerIndex << " hangs in "
                                  << engine::EnumName(control.GetCurrentState());
            ASSERT_LT(turns, 5000) << "seed " << seed << " goes on for ever";
        }
        EXPECT_EQ(control.PlayerMgr().PlayerDatas().size(), 1u);
        EXPECT_FALSE(HasFailure()) << "seed " << seed;
        if (HasFailure()) return;
        lengths[people].push_back(Data().curRound);
        control.ReturnToGameSelection();
    }
    for (auto& [people, rounds] : lengths) {
        std::sort(rounds.begin(), rounds.end());
        std::printf("%d players: %zu matches, %d to %d rounds, half of them up to %d\n", people,
                    rounds.size(), rounds.front(), rounds.back(), rounds[rounds.size() / 2]);
    }
}

// The app is gone at any moment: it goes on from the last save, with the same players, money and squares, and
// the turn of whoever is due.
TEST_F(LongMatchTest, AMatchGoesOnAfterEveryRestart) {
    engine::RandomGenerator chance(5);
    const int matches = Rounds(60);
    int restarts = 0;
    for (int seed = 0; seed < matches; ++seed) {
        engine::Random::Seed(1000 + seed);
        Begin(2 + seed % 3);
        for (double passed = 0; !HasEnded(); passed += Frame) {
            ASSERT_LT(passed, 50000) << "seed " << seed << " goes on for ever";
            Act();
            Step(Frame);
            if (HasEnded() || chance.Range(0, 300) != 0) continue;
            ++restarts;
            const int seat = Data().curPlayerIndex, round = Data().curRound;
            control.ReturnToGameSelection();
            const auto saved = GameSaveMgr::TryLoadGameSave(engine::Files::Read(GameSaveMgr::GetPath()));
            ASSERT_TRUE(saved);
            control.LoadOldGame();
            ASSERT_TRUE(
                StepUntil(20, [&] { return control.MainProcedure() == GameMainProcedure::PlayGame; }, Frame));
            const auto& players = control.PlayerMgr().PlayerDatas();
            ASSERT_EQ(players.size(), saved->playerDatas.size());
            // A mine under whoever is in turn goes off at once: he pays its owner.
            const int mineOwner = saved->plotDatas[players[seat]->curPos]->bombDuckDileiOwnerRoleId;
            for (std::size_t i = 0; i < players.size(); ++i) {
                EXPECT_EQ(players[i]->roleId, saved->playerDatas[i]->roleId);
                if (mineOwner == 0 || (players[i] != players[seat] && players[i]->roleId != mineOwner))
                    EXPECT_EQ(players[i]->cash, saved->playerDatas[i]->cash);
                EXPECT_EQ(players[i]->curPos, saved->playerDatas[i]->curPos);
            }
            EXPECT_EQ(Data().curPlayerIndex, seat) << "seed " << seed << ": whoever was in turn is so again";
            EXPECT_EQ(Data().curRound, round) << "seed " << seed;
            CheckBooks();
            if (HasFailure()) return;
        }
        control.ReturnToGameSelection();
    }
    EXPECT_GT(restarts, matches);
}

}  // namespace
}  // namespace Zantor
