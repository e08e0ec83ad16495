/*
 * Checks the configuration tables and the settings parsed from them, then the square colours that
 * depend on the current save. The cases share the one ConfigMgr instance that the fixture binds.
 * Some change a single setting with Set and read the result straight away. Others alter a copy of
 * a table, register it in the Catalogue, call Load and step frames until the load has ended,
 * because Load returns before the outcome is known. Cases that depend on players first install a
 * new GameSave.
 */
#include "engine/assets/Catalogue.h"
#include "foundation/config/GameConst.h"
#include "foundation/save/GameSaveMgr.h"
#include "support/GameTest.h"

namespace Zantor {
namespace {

using engine::Catalogue;
using testing::ElementsAre;

class ConfigTest : public GameTest {
protected:
    // Bound while the fixture is constructed, after the GameTest base, so the instance must exist
    // by then.
    ConfigMgr& config = *ConfigMgr::Instance();
};

TEST_F(ConfigTest, HoldsTheTablesOfTheGame) {
    EXPECT_TRUE(config.IsAllConfigLoaded());
    EXPECT_EQ(ConfigMgr::PlotCount, 36);
    EXPECT_EQ(config.GetPlotItem(35)->icon, "niuyue");
    // 36 is the first value past the end and gives a null pointer, whereas the lookup by position
    // below throws when out of range.
    EXPECT_EQ(config.GetPlotItem(36), nullptr);
    EXPECT_EQ(config.GetPlotTypeByPos(27), PlotType::Prison);
    EXPECT_THROW(config.GetPlotTypeByPos(-1), std::out_of_range);
    EXPECT_EQ(config.GetRoleItem(4)->icon, "haiketu");
    EXPECT_EQ(config.GetCardItem(1001)->level, 0);
    EXPECT_EQ(config.luckyWheelConfig.size(), 6u);
    EXPECT_EQ(config.GetPassStartRewardConfig(1).cardCount, 1);
    EXPECT_FALSE(config.GetRandomTip()->content.empty());
    EXPECT_EQ(config.GetText("UIMenu.text01"), Localization::GetText("UIMenu.text01"));
}

TEST_F(ConfigTest, GuideOneIsNoRowOfTheTable) {
    // Changing a copy leaves the rows the manager holds untouched until Load takes the new table.
    auto guides = std::make_shared<GuideList>(*config.mGuideList);
    // This row carries id 1 but its sound never shows up: guide 1 is still expected to play
    // guide_1_1.
    guides->Guides.insert(guides->Guides.begin(), GuideItem{.id = 1, .sound = "wrong"});
    guides->Guides.back().startProcedure = PlayGameProcedure::WaitBuy;  // of guide 6, which starts otherwise
    Catalogue::Add(GuideList::Address, guides);
    config.Load();
    // An ASSERT, because the lines below dereference rows and need a finished load.
    ASSERT_TRUE(StepUntil(1, [&] { return config.IsAllConfigLoaded(); }));
    EXPECT_EQ(config.GetGuideItem(1)->sound, "guide_1_1");
    EXPECT_EQ(config.GetGuideItem(6)->startProcedure, PlayGameProcedure::WaitBuy);
    EXPECT_EQ(config.GetGuideItem(7), nullptr);
    // WaitBuy is no key here although guide 6 now starts with it, so a start procedure in a row
    // does not by itself put a guide in this dictionary.
    EXPECT_THAT(config.ProcedureGuideDict,
                ElementsAre(testing::Pair(PlayGameProcedure::WaitUsePropOrThrowDice, ElementsAre(1, 2))));
}

// A single amount serves every player count, and three amounts serve four, three and two players
// in that order. Two amounts are rejected as a whole, but a gap among three costs only its own
// place: "1500;;2000" gives 1500, 0 and 2000. Both semicolon forms, spaces and a plus sign are
// accepted. Negative or overflowing amounts become 0 and are logged, while a blank setting gives 0
// without a log line.
TEST_F(ConfigTest, StartCashDependsOnThePlayers) {
    struct {
        const char* value;
        int four, three, two;
        bool wrong;
    } cases[] = {
        {"1500", 1500, 1500, 1500, false},
        {"1500;1800； +2000 ", 1500, 1800, 2000, false},
        {"1500;1800", 0, 0, 0, true},
        {"1500;;2000", 1500, 0, 2000, true},
        {"-5", 0, 0, 0, true},
        {"99999999999", 0, 0, 0, true},
        {" ", 0, 0, 0, false},
    };
    ExpectLog("Invalid startCash config: ");
    for (auto& test : cases) {
        Set("startCash", test.value);
        EXPECT_EQ(config.GetStartCash(4), test.four) << test.value;
        EXPECT_EQ(config.GetStartCash(3), test.three) << test.value;
        // One player is below the listed counts and gets the amount for two.
        EXPECT_EQ(config.GetStartCash(1), test.two) << test.value;
        // The message contains the rejected value, so a row cannot pass on the line of an earlier
        // row.
        EXPECT_EQ(HasLogged(std::string("Invalid startCash config: ") + test.value), test.wrong);
    }
}

TEST_F(ConfigTest, PassingTheStartPaysByPassAndPlayers) {
    // The number of players is read from the current save, so the variable and the manager must
    // share this object for the loop's changes to count.
    auto save = GameSaveMgr::Instance()->gameSave = std::make_shared<GameSave>();
    // Semicolons separate the passes and commas separate cash from cards. Passes 0 and 1 both take
    // the first entry, 2000 with one card. Pass 9 lies beyond the list and keeps the last entry,
    // 1000 with no card.
    Set("passStartReward", "2000,1；1000");
    // Blank, so two players use the list without a suffix: pass 2 pays them 1000.
    Set("passStartReward2", " ");
    // Three players have their own list, and its negative cash and unreadable card count both
    // become 0.
    Set("passStartReward3", "-7，x,9");
    struct {
        int players, pass, cash, cards;
    } const cases[] = {{4, 0, 2000, 1}, {4, 1, 2000, 1}, {4, 2, 1000, 0}, {4, 9, 1000, 0},
                       {3, 1, 0, 0},    {2, 2, 1000, 0}, {3, 2, 0, 0}};
    for (auto& test : cases) {
        save->gameControlData->startPlayerCount = test.players;
        auto reward = config.GetPassStartRewardConfig(test.pass);
        EXPECT_EQ(reward.cash, test.cash) << test.players << " players, pass " << test.pass;
        EXPECT_EQ(reward.cardCount, test.cards);
    }
    Set("passStartReward", "");
    Set("fixedSalary", "70");
    // The last row left three players, whose own list would answer with 0 instead of the fixed
    // salary.
    save->gameControlData->startPlayerCount = 4;
    EXPECT_EQ(config.GetPassStartRewardConfig(1).cash, 70);
    EXPECT_EQ(config.GetPassStartRewardConfig(1).cardCount, 1);

    EXPECT_EQ(config.GetPassStartInvestConfig(2).rewardRate, 40);
    // A pass beyond the table still gets an investment, so only HasPassStartInvestConfig tells
    // whether a pass has one of its own.
    EXPECT_EQ(config.GetPassStartInvestConfig(99).cost, 600);
    EXPECT_TRUE(config.HasPassStartInvestConfig(3));
    EXPECT_FALSE(config.HasPassStartInvestConfig(4));
    EXPECT_FALSE(config.HasPassStartInvestConfig(0));
}

TEST_F(ConfigTest, WrongSettingsFallBack) {
    // Zero, negative and unreadable intervals all give 15 minutes; a positive number is used as it
    // is.
    for (auto [value, minutes] : {std::pair("0", 15), {"-3", 15}, {"x", 15}, {"30", 30}}) {
        Set("resumeChargeIntervalMinutes", value);
        EXPECT_EQ(config.GetResumeChargeIntervalMinutes(), minutes) << value;
    }
    ExpectLog("Misconfig key not found: nothing");
    EXPECT_EQ(config.GetMisconfigIntValue("nothing"), 0);

    // The repeated 3 is kept once, 99 matches no card and x is no number, so the pool ends up with
    // card 3 alone and two log lines.
    Set("moveCardPool", "3, 3|99;x");
    // The altered settings go into the Catalogue before Load, so that the reload starts from them.
    Catalogue::Add(MisconfigList::Address, std::make_shared<MisconfigList>(*config.mMisconfigList));
    config.Load();
    ASSERT_TRUE(StepUntil(1, [&] { return config.IsAllConfigLoaded(); }));
    EXPECT_THAT(config.GetMoveCardPool(), ElementsAre(config.GetCardItem(3)));
    EXPECT_TRUE(HasLogged("moveCardPool card id not found: 99"));
    EXPECT_TRUE(HasLogged("Invalid moveCardPool card id: x"));
}

TEST_F(ConfigTest, AnErrorEndsTheLoading) {
    // Registers a copy of the settings in which the named one is replaced, or missing when no
    // value is given. The old rows go first, so that the name does not occur twice.
    auto settings = [&](const char* name, std::optional<std::string> value) {
        auto table = std::make_shared<MisconfigList>(*config.mMisconfigList);
        std::erase_if(table->Misconfigs, [&](auto& setting) { return setting.name == name; });
        if (value) table->Misconfigs.push_back({name, *value});
        Catalogue::Add(MisconfigList::Address, table);
    };
    const std::function<void()> faults[] = {
        [&] { settings("PrisonCoefficient", "1,x"); },
        [&] { settings("BombDuckPassiveTrapRate", std::nullopt); },
        [&] { Catalogue::Add(PlotItemList::Address, std::make_shared<PlotItemList>()); },
        [&] { Catalogue::Add(TextList::Address, std::make_shared<TextList>()); },
    };
    ExpectLog("Misconfig key not found: BombDuckPassiveTrapRate");
    ExpectLog("加载配置出错：PlotItemList is empty, PlotCount cannot be initialized.");
    ExpectLog("加载配置出错：");
    for (auto& fault : faults) {
        fault();
        config.Load();
        // Load clears the failure of the previous round at once; the new failure appears only in a
        // later step.
        EXPECT_FALSE(config.HasLoadFailed());
        EXPECT_TRUE(StepUntil(1, [&] { return config.HasLoadFailed(); }));
        EXPECT_FALSE(config.IsAllConfigLoaded());
    }
}

TEST_F(ConfigTest, ASquareIsNamedInItsOwnersColour) {
    // Leading hash signs are skipped, six digits are read and the rest is ignored. The blue part
    // 33 is 51 of 255, which is 0.2, and alpha is 1.
    EXPECT_EQ(GameConst::HexToColor("##ff0033zz"), (engine::Color{1, 0, 0.2f, 1}));
    EXPECT_THROW(GameConst::HexToColor("#12345"), std::invalid_argument);

    auto save = GameSaveMgr::Instance()->gameSave = std::make_shared<GameSave>();
    save->playerDatas.push_back(std::make_shared<PlayerData>());
    save->plotDatas.push_back(std::make_shared<PlotData>(0));
    save->plotDatas.push_back(std::make_shared<PlotData>(1));
    // Owners count from 1 and colours from 0, so owner 3 takes the colour at index 2.
    save->plotDatas[1]->owner = 3;
    EXPECT_EQ(GameConst::GetPlotColor(1), GameConst::PlayerTexColors[2]);
    EXPECT_EQ(GameConst::GetPlotColor(27), GameConst::WhiteColor);
    // Square 27 is the prison. It has no entry in plotDatas, and its colour turns from white to
    // red once a player has a round left to stay.
    save->playerDatas[0]->needStayPrisonRound = 1;
    EXPECT_EQ(GameConst::GetPlotColor(27), (engine::Color{1, 0, 0, 1}));
    EXPECT_EQ(GameConst::GetPlotColor(0), GameConst::WhiteColor);
}

}  // namespace
}  // namespace Zantor
