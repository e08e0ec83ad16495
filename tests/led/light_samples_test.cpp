// All light samples give the board back, whenever they end.
#include "board_link/TableTest.h"
#include "bots/BotPositionLights.h"
#include "foundation/CoroutineCaller.h"
#include "game/model/PlayerData.h"
#include "led/LightsProbe.h"
#include "samples/LightSamples.h"

namespace Zantor {
namespace {

class LightSamplesTest : public TableTest, public testing::WithParamInterface<LightSample> {
protected:
    static constexpr double Frame = 0.05;

    LightSamplesTest() { ThinPanel::StandInForAllBut(LightSample::Panels()); }

    engine::RoutineHandle Play() {
        LightSample::LayBoard();
        StepFor(1, Frame);
        return CoroutineCaller::Instance()->Call(GetParam().play());
    }
    void ExpectRest(const std::string& after, const std::vector<int>& except = {}) {
        StepFor(0.3, Frame);
        EXPECT_FALSE(LedBoardOwners::IsBoardPresentationActive()) << after;
        EXPECT_FALSE(LedBoardOwners::PetBarrierFollowActive) << after;
        ExpectBoardAtRest(table, after, except);
    }
};

TEST_P(LightSamplesTest, GiveTheBoardBackWheneverTheyEnd) {
    Connect();
    Begin(4);
    const auto whole = Play();
    EXPECT_TRUE(StepUntil(20, [&] { return !whole.IsRunning(); }, Frame));
    ExpectRest("its end", GetParam().staysLit);
    for (double after = 0; !HasFailure(); after += 0.15) {
        const auto cut = Play();
        StepFor(after, Frame);
        if (!cut.IsRunning()) break;
        cut.Stop();
        ExpectRest(engine::Format("a stop at {0:F2} s", after));
    }
}

INSTANTIATE_TEST_SUITE_P(All, LightSamplesTest, testing::ValuesIn(LightSample::All()),
                         [](auto& sample) { return sample.param.name; });

// What cards and traps do to a square is seen there also when a bot stands on it.
class LightsBesideBots : public LightSamplesTest {
protected:
    using Picture = std::vector<simulator::Rgb>;

    Picture Squares() {
        const auto lamps = table.View().lamps;
        return {lamps.begin(), lamps.begin() + LedAddressing::SquareCount};
    }
    // The first picture shows the board at rest.
    std::vector<Picture> Film(const BotPositionLights::Players& bots) {
        BotPositionLights positions;
        const auto running = Play();
        std::vector<Picture> film = {Squares()};
        while (running.IsRunning()) {
            positions.Tick(true, bots);
            Step(Frame);
            film.push_back(Squares());
        }
        positions.Clear();
        return film;
    }
};

TEST_P(LightsBesideBots, AreSeenAsWithoutThem) {
    Connect();
    Begin(4);
    BotPositionLights::Players bots;
    for (int square = 0; square < LedAddressing::SquareCount; ++square) {
        if (square == LightSample::Places[0]) continue;  // there the player's own breath would give way
        const auto& bot = bots.emplace_back(std::make_shared<PlayerData>());
        bot->isBot = true;
        bot->roleId = RoleId::HackerRabbit;
        bot->curPos = square;
    }
    const auto alone = Film({}), beside = Film(bots);
    ASSERT_EQ(alone.size(), beside.size());
    for (std::size_t frame = 1; frame < alone.size(); ++frame)
        for (std::size_t square = 0; square < alone[frame].size(); ++square)
            if (alone[frame][square] != alone[0][square])
                ASSERT_EQ(beside[frame][square], alone[frame][square])
                    << "square " << square << " in frame " << frame;
}

std::vector<LightSample> WithNames(const std::vector<std::string>& names) {
    std::vector<LightSample> samples = LightSample::All();
    std::erase_if(samples, [&](auto& sample) { return !engine::Contains(names, sample.name); });
    return samples;
}

INSTANTIATE_TEST_SUITE_P(Cards, LightsBesideBots,
                         testing::ValuesIn(WithNames({"missile", "thrown_bomb", "rob_cash", "lower_ahead",
                                                      "reversal", "share_equally", "raise", "shield",
                                                      "roadblock_lay", "roadblock_trigger", "pack_path",
                                                      "duck_mine_line", "sweep", "season"})),
                         [](auto& sample) { return sample.param.name; });

}  // namespace
}  // namespace Zantor
