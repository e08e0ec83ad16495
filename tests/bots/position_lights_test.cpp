// Where bots stand, and where treasures lie, as the board is told.
#include "bots/BotPositionLights.h"
#include "bots/BotStrategySettings.h"
#include "devices/FirmwareCompatibility.h"
#include "game/model/TreasureCardService.h"
#include "led/LedTest.h"

namespace Zantor {
namespace {

class PositionLightsTest : public LedTest {
protected:
    PositionLightsTest() {
        Seat({1, 2, 3});
        for (auto& player : save->playerDatas) player->curPos = 10 * player->roleId;
        state.curPlayerIndex = 0;
    }
    ~PositionLightsTest() override { position.Clear(); }

    // What the square showed in so many seconds, one after the other, from the first beat on.
    std::vector<RGBColor> ColorsFromStart(int square, double seconds) {
        position.Clear();
        return Colors(square, seconds);
    }
    std::vector<RGBColor> Colors(int square, double seconds) {
        Sent();
        std::vector<RGBColor> colors;
        for (double passed = 0; passed < seconds; passed += 0.025) {
            Step(0.025);
            position.Tick(true, save->playerDatas, movingPlayer, movingSquare);
            for (const std::uint32_t word : Words())
                if (word >> 24 == static_cast<std::uint32_t>(square))
                    colors.push_back({word >> 16 & 0xFF, word >> 8 & 0xFF, word & 0xFF});
        }
        return colors;
    }
    static RGBColor Of(int role) { return LedColorPalette::Player::ByRoleId(role); }

    BotPositionLights position;
    BotPositionLights::Player movingPlayer;
    int movingSquare = -1;
};

TEST_F(PositionLightsTest, PlayersOnOneSquareTakeTurns) {
    auto& players = save->playerDatas;
    EXPECT_EQ(Colors(20, 1).size(), 0) << "nobody but a person stands there";
    players[2]->isBot = true;
    players[2]->curPos = 20;
    BotStrategySettings::Current().logPositionLights = true;
    EXPECT_EQ(ColorsFromStart(20, 1.5), (std::vector{Of(2), Off, Of(3), Off}));
    EXPECT_TRUE(HasLogged("[机器人][疯章鱼] 地块20：2名玩家交替闪烁"));

    // The square's own effect takes part.
    players[1]->curPos = 5;
    plots.GetPlotData(20)->streetDoubleRound = 2;
    const auto colors = ColorsFromStart(20, 1.5);
    EXPECT_EQ(std::ranges::count(colors, LedSequenceRunner::GetPlotRoundEffectColor(plots.GetPlotData(20))),
              1);
    EXPECT_TRUE(HasLogged("地块20：1名玩家及地块效果交替闪烁"));

    // Who leaves gives the square its own colour back.
    players[2]->curPos = 21;
    plots.GetPlotData(20)->streetDoubleRound = 0;
    EXPECT_EQ(Colors(20, 1), std::vector{Off});
}

TEST_F(PositionLightsTest, AMoveHasItsSquareToItself) {
    const auto mover = save->playerDatas[1], other = save->playerDatas[2];
    mover->isBot = other->isBot = true;
    EXPECT_FALSE(Colors(20, 1).empty());
    movingPlayer = mover;
    movingSquare = 20;
    EXPECT_TRUE(Colors(20, 1).empty()) << "not even put out";
    EXPECT_FALSE(Colors(30, 1).empty());
    other->curPos = 20;
    EXPECT_TRUE(Colors(20, 1).empty());
    movingSquare = 21;
    EXPECT_EQ(ColorsFromStart(20, 0.7), (std::vector{Of(3), Off})) << "he stands nowhere";

    // A treasure's rainbow gives way, too.
    save->playerDatas[0]->treasureSquares = {25};
    const std::string newest = FirmwareCompatibility::MaxSupportedVersion + std::string(".1");
    FirmwareCompatibility::SetConnectedVersions(newest, newest);
    Colors(25, 1);
    EXPECT_TRUE(effects.IsLedAnimated(25));
    movingSquare = 25;
    Colors(25, 0.1);
    EXPECT_FALSE(effects.IsLedAnimated(25));
}

TEST_F(PositionLightsTest, StandAsideForWhoeverHasTheBoard) {
    save->playerDatas[1]->isBot = true;
    EXPECT_FALSE(Colors(20, 1).empty());
    LedBoardOwners::TornadoActive = true;
    EXPECT_TRUE(Colors(20, 2).empty());
    LedBoardOwners::TornadoActive = false;
    EXPECT_FALSE(Colors(20, 1).empty());

    // A card lights his square, where a mine lies too, and one with a treasure.
    plots.GetPlotData(20)->bombDuckDileiOwnerRoleId = RoleId::BombDuck;
    save->playerDatas[0]->treasureSquares = {25};
    const std::string newest = FirmwareCompatibility::MaxSupportedVersion + std::string(".1");
    FirmwareCompatibility::SetConnectedVersions(newest, newest);
    Colors(25, 1);
    EXPECT_TRUE(effects.IsLedAnimated(25));
    {
        const auto alone = LedSequenceRunner::HideAmbientLights({20, 25});
        lights.SetColor(20, Path::White);
        EXPECT_EQ(Colors(20, 1), std::vector<RGBColor>{Path::White});
        EXPECT_FALSE(effects.IsLedAnimated(25));
    }
    EXPECT_FALSE(Colors(20, 1).empty());
}

TEST_F(PositionLightsTest, TreasuresRunThroughTheRainbow) {
    const auto frog = save->playerDatas[0];
    frog->treasureSquares = {20};
    FirmwareCompatibility::SetConnectedVersions("", "");
    const auto colors = Colors(20, 0.8);
    EXPECT_EQ(colors.size(), 8);
    EXPECT_EQ(colors[0], (RGBColor{255, 187, 0}));
    // A frame that comes late skips what would have been shown meanwhile.
    Step(0.3);
    EXPECT_EQ(Colors(20, 0.025), (std::vector<RGBColor>{{124, 239, 69}}));

    // A board that can do it by itself is told once.
    const std::string newest = FirmwareCompatibility::MaxSupportedVersion + std::string(".1");
    FirmwareCompatibility::SetConnectedVersions(newest, newest);
    ASSERT_TRUE(FirmwareCompatibility::SupportsFill());
    Colors(20, 1.2);
    EXPECT_TRUE(effects.IsLedAnimated(20));
    EXPECT_TRUE(Colors(20, 2).empty());
    frog->treasureSquares.clear();
    Colors(20, 0.1);
    EXPECT_FALSE(effects.IsLedAnimated(20));
}

}  // namespace
}  // namespace Zantor
