#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/platform/Device.h"
#include "game/model/PlotData.h"
#include "support/ModelTest.h"

namespace Zantor {
namespace {

using engine::Files;
using engine::Json;
using testing::ElementsAre;

class SaveTest : public ModelTest {
protected:
    SaveTest() { Seat({1, 2}); }

    void Save(int round) {
        time->Advance(1);
        state.curRound = round;
        saves.SaveGameData();
    }
    // What a new start finds; 0 when it finds no game.
    int LoadedRound() { return saves.LoadGameData() ? saves.gameSave->gameControlData->curRound : 0; }
    Json Read() const { return Json::Parse(Files::Read(path)); }
    void Damage(const std::string& file, const std::string& text) {
        time->Advance(1);
        Files::Write(file, text);
    }

    GameSaveMgr& saves = *GameSaveMgr::Instance();
    const std::string path = GameSaveMgr::GetPath();
    const std::string temporary = path + ".tmp", backup = path + ".bak";
};

std::vector<std::string> Keys(const Json& object) {
    std::vector<std::string> keys;
    for (auto& [key, value] : object.AsObject()) keys.push_back(key);
    return keys;
}

// A game begins as in the app: two people take their seats, two bots join, and everybody plays a little.
TEST_F(SaveTest, AGameGoesOnWhereItStood) {
    players.ResetPlayerData();
    state.robotCount = 2;
    for (int seat : {0, 1}) {
        state.curPlayerIndex = seat;
        players.AddPlayer();
        players.GetPlayerData(seat)->roleId = seat == 0 ? 4 : 1;
    }
    players.FillEmptySeatsWithBots();
    PlayerServiceManager::Instance().Initialize(players.PlayerDatas());
    players.GiveDefaultCards();
    for (auto& player : players.PlayerDatas()) {
        player->curPos = 3 * player->index + 1;
        player->FinanceService().AddCash(100);
        player->FinanceService().SubCash(plots.GetBuyPrice(player->curPos));
        plots.BuyPlot(player->roleId, player->curPos, true);
        player->FinanceService().BuyPlot(player->curPos);
        plots.UpgradePlot(player->curPos, true);
    }
    plots.RebuildPlayerRolesOnPlots(players.PlayerDatas());
    players.GetPlayerData(0)->chaFengRound = 12;  // four seals, one after the other
    saves.SaveGameData();

    const Json file = Read();
    EXPECT_THAT(Keys(file),
                ElementsAre("appVersion", "appBuild", "saveCompatibilityVersion", "lastSavedUtcSeconds",
                            "boardId", "gameControlData", "plotDatas", "playerDatas"));
    EXPECT_TRUE(file["boardId"].IsNull());
    EXPECT_EQ(Keys(file["gameControlData"]).size(), 24u);
    EXPECT_EQ(Keys(file["plotDatas"].AsArray()[0]).size(), 21u);
    auto player = Keys(file["playerDatas"].AsArray()[3]);
    EXPECT_EQ(player.size(), 83u);
    EXPECT_EQ(player.front(), "acquiredCardIds");
    EXPECT_EQ(player[65], "BuffActorId");
    EXPECT_EQ(player.back(), "SuperSkipStep");

    const std::string before = engine::WriteJson(*save);
    ASSERT_TRUE(saves.LoadGameData());
    EXPECT_NE(saves.gameSave, save);
    EXPECT_EQ(engine::WriteJson(*saves.gameSave), before);
}

TEST_F(SaveTest, TheBestFileIsFound) {
    Save(1);
    const std::string first = Files::Read(path);
    Save(2);
    const std::string second = Files::Read(path);
    const std::string half = second.substr(0, second.size() / 2);
    const std::string overwritten = half + first.substr(first.size() / 3);
    struct {
        std::string main, temporary, backup;  // "-" for none
        int round;
    } cases[] = {
        {second, "-", first, 2},      {half, "-", first, 1},   {"", "-", first, 1},
        {overwritten, "-", first, 1}, {"-", second, first, 2}, {half, second, first, 2},
        {half, half, first, 1},       {second, half, half, 2}, {half, half, half, 0},
        {"null", "[]", "{}", 0},      {"-", "-", "-", 0},
    };
    ExpectLog("");  // what is wrong with a file is logged as an error
    for (auto& c : cases) {
        saves.RemoveLocalFile();
        if (c.main != "-") Files::Write(path, c.main);
        if (c.temporary != "-") Files::Write(temporary, c.temporary);
        if (c.backup != "-") Files::Write(backup, c.backup);
        EXPECT_EQ(LoadedRound(), c.round) << "case " << &c - cases;
        EXPECT_TRUE(saves.gameSave->gameControlData);
    }
}

TEST_F(SaveTest, ADamagedFileNeverReplacesTheBackup) {
    Save(1);
    Save(2);
    Damage(path, "{");
    ExpectLog("");
    EXPECT_EQ(LoadedRound(), 1);
    saves.gameSave = save;
    Save(3);
    EXPECT_EQ(LoadedRound(), 3);
    Files::Delete(path);
    EXPECT_EQ(LoadedRound(), 1);
}

TEST_F(SaveTest, OnlyOneFormatIsKnown) {
    ExpectLog("");
    struct {
        Json stamp;
        bool loaded;
    } cases[] = {{1, true}, {2, false}, {nullptr, false}, {"1", false}, {1.0, false}};
    for (auto& [stamp, loaded] : cases) {
        saves.gameSave = save;
        Save(1);
        Save(2);
        Json file = Read();
        file["saveCompatibilityVersion"] = stamp;
        Damage(path, file.Write());
        EXPECT_EQ(saves.LoadGameData(), loaded) << stamp.Write();
        EXPECT_EQ(Files::Exists(path), loaded);
        EXPECT_EQ(Files::Exists(backup), loaded) << "the others go with it";
    }
    Json file = engine::ToJson(*save);
    file.AsObject().Remove("saveCompatibilityVersion");
    Files::Write(path, file.Write());
    EXPECT_TRUE(saves.LoadGameData()) << "files are older than the stamp";
}

TEST_F(SaveTest, AFullDiskCostsNothingButTheSave) {
    Save(1);
    const std::string before = engine::WriteJson(*save);
    state.curRound = 2;
    time->Advance(100);
    Files::SetMemoryFull(true);
    EXPECT_THROW(saves.SaveGameData(), engine::FileError);
    EXPECT_FALSE(GameSaveMgr::TrySaveGameData());
    EXPECT_TRUE(HasLogged("[GameSave] 保存失败，下次再试："));
    state.curRound = 1;
    EXPECT_EQ(engine::WriteJson(*save), before) << "the stamp is that of the last save";
    EXPECT_EQ(LoadedRound(), 1);

    Files::SetMemoryFull(false);
    saves.gameSave = save;
    state.curRound = 3;
    EXPECT_TRUE(GameSaveMgr::TrySaveGameData());
    EXPECT_EQ(LoadedRound(), 3);
}

TEST_F(SaveTest, NothingIsSavedOnceTheGameHasEnded) {
    control.SetMainProcedure(GameMainProcedure::GameEnded);
    saves.SaveGameData();
    EXPECT_FALSE(Files::Exists(path));
}

TEST_F(SaveTest, WhatIsOffTheBoardIsPutBack) {
    Save(1);
    Json file = Read();
    Json& game = file["gameControlData"];
    game["curRound"] = 2147483647;
    game["priceIndex"] = 0;
    Json& player = file["playerDatas"].AsArray()[0];
    player["curPos"] = 40;
    player["nextPos"] = -1;
    player["index"] = 7;
    for (const char* count :
         {"totalMoveStep", "restRoundByFreeze", "nextDiceAddStep", "SuperSkipRemainRound"})
        player[count] = 2147483647;
    player["cash"] = -3;
    player["plots"] = Json::Array{9, 9};
    player["cards"] = Json::Parse(R"([{"id":5,"count":1},{"id":777,"count":1},{"id":8,"count":0}])");
    auto& squares = file["plotDatas"].AsArray();
    squares[1]["owner"] = 1;
    squares[1]["level"] = 9;
    squares[2]["owner"] = 3;
    squares[2]["level"] = -1;
    file["playerDatas"].AsArray().push_back(nullptr);
    Damage(path, file.Write());
    ASSERT_TRUE(saves.LoadGameData());
    auto& loaded = *saves.gameSave;
    ASSERT_EQ(loaded.playerDatas.size(), 2u);
    auto& first = *loaded.playerDatas[0];
    EXPECT_THAT((std::vector{first.curPos, first.nextPos, first.index, first.cash}),
                ElementsAre(4, 35, 0, 0));
    EXPECT_LT(first.totalMoveStep, 2'000'000) << "the next step would overflow";
    EXPECT_LT(loaded.gameControlData->curRound, 2'000'000) << "so would the next round";
    EXPECT_EQ(loaded.gameControlData->priceIndex, 100) << "hardly anybody would go broke";
    EXPECT_LT(first.restRoundByFreeze, 20) << "he would never have a turn again";
    EXPECT_LT(first.nextDiceAddStep, 20) << "a bot would walk for hours";
    EXPECT_EQ(first.SuperSkipRemainRound, 0) << "a jump of no steps never ends";
    EXPECT_THAT(first.plots, ElementsAre(1));
    EXPECT_EQ(first.cards.size(), 1u);
    EXPECT_THAT(loaded.plotDatas[4]->playerRoles, ElementsAre(1));
    EXPECT_EQ(loaded.plotDatas[1]->level, 4);
    EXPECT_EQ(loaded.plotDatas[2]->level, 0);
    EXPECT_EQ(loaded.plotDatas[2]->owner, 0) << "nobody plays that role";
}

TEST_F(SaveTest, WhatIsNoGameIsRefused) {
    struct {
        const char* what;
        std::function<void(Json&)> change;
    } cases[] = {
        {"a square missing", [](Json& file) { file["plotDatas"].AsArray().pop_back(); }},
        {"an empty square", [](Json& file) { file["plotDatas"].AsArray()[3] = nullptr; }},
        {"a square twice", [](Json& file) { file["plotDatas"].AsArray()[3]["id"] = 4; }},
        {"no such seat", [](Json& file) { file["gameControlData"]["curPlayerIndex"] = 2; }},
        {"no players", [](Json& file) { file["playerDatas"] = Json::Array(); }},
        {"no roles",
         [](Json& file) {
             for (Json& player : file["playerDatas"].AsArray()) player["roleId"] = 0;
         }},
        {"one without a role", [](Json& file) { file["playerDatas"].AsArray()[1]["roleId"] = 0; }},
        {"an unknown role", [](Json& file) { file["playerDatas"].AsArray()[0]["roleId"] = 5; }},
        {"two of a role", [](Json& file) { file["playerDatas"].AsArray()[0]["roleId"] = 2; }},
        {"a letter of a key flipped",
         [](Json& file) { file["playerDatas"].AsArray()[0].AsObject().Remove("cash"); }},
        {"another one", [](Json& file) { file["playerDatas"].AsArray()[1].AsObject().Remove("roleId"); }},
        {"no state", [](Json& file) { file["gameControlData"] = nullptr; }},
    };
    for (auto& [what, change] : cases) {
        Json file = engine::ToJson(*save);
        change(file);
        Files::Write(path, file.Write());
        EXPECT_FALSE(saves.LoadGameData()) << what;
    }
}

TEST_F(SaveTest, OldFilesKeepWholePlotsAndNoTime) {
    Save(1);
    Json file = Read();
    auto& squares = file["plotDatas"].AsArray();
    for (int id : {3, 5, 7}) squares[id]["owner"] = 1;
    file["lastSavedUtcSeconds"] = 0;
    file["playerDatas"].AsArray()[0]["plots"] = Json::Parse(R"([{"id":3,"level":2},{"id":{"id":5}},7,"x"])");
    Damage(path, file.Write());
    ASSERT_TRUE(saves.LoadGameData());
    EXPECT_THAT(saves.gameSave->playerDatas[0]->plots, ElementsAre(3, 5, 7));
    EXPECT_EQ(saves.gameSave->lastSavedUtcSeconds, engine::Clock::UnixSeconds()) << "the file's own time";
}

TEST_F(SaveTest, AMissingCardTableCostsNobodyHisHand) {
    save->playerDatas[0]->cards = {{5, 1}, {999, 1}};
    Save(1);
    const auto table = std::exchange(ConfigMgr::Instance()->mCardList, nullptr);
    ASSERT_TRUE(saves.LoadGameData());
    EXPECT_EQ(saves.gameSave->playerDatas[0]->cards.size(), 2u);
    ConfigMgr::Instance()->mCardList = table;
    ASSERT_TRUE(saves.LoadGameData());
    EXPECT_EQ(saves.gameSave->playerDatas[0]->cards.size(), 1u) << "there is no card 999";
}

TEST_F(SaveTest, TheFileLearnsThatTheAppStillRuns) {
    Save(1);
    const std::int64_t saved = save->lastSavedUtcSeconds;
    Json expected = Read();
    state.curRound = 2;
    StepFor(59, 0.5);
    EXPECT_EQ(Read()["lastSavedUtcSeconds"].AsInteger(), saved);
    saves.OnAppPause(true);
    StepFor(100, 0.5);
    EXPECT_EQ(Read()["lastSavedUtcSeconds"].AsInteger(), saved);
    saves.OnAppPause(false);
    StepFor(59, 0.5);
    EXPECT_EQ(Read()["lastSavedUtcSeconds"].AsInteger(), saved);
    StepFor(2, 0.5);
    EXPECT_GT(save->lastSavedUtcSeconds, saved + 200);

    expected["lastSavedUtcSeconds"] = save->lastSavedUtcSeconds;
    EXPECT_EQ(Read().Write(), expected.Write()) << "the state stays as it was saved";
    saves.ConfirmResumeBoard(" ab:cd-01 ");
    EXPECT_EQ(Read()["boardId"].AsText(), "ABCD01");
    EXPECT_EQ(save->boardId, "ABCD01");
    saves.ConfirmResumeBoard(" : ");
    EXPECT_EQ(save->boardId, "ABCD01");
}

TEST_F(SaveTest, PiecesAreChargedAgainAfterAWhile) {
    struct {
        std::int64_t saved, now;
        int minutes;
        bool needed;
    } cases[] = {{1000, 1899, 15, false}, {1000, 1900, 15, true},  {1000, 1059, 0, false},
                 {1000, 1060, 0, true},   {0, 9999999, 15, false}, {1000, 500, 1, false}};
    for (auto& [saved, now, minutes, needed] : cases) {
        save->lastSavedUtcSeconds = saved;
        EXPECT_EQ(save->RequiresResumeCharge(now, minutes), needed) << saved << " " << now;
    }
    EXPECT_TRUE(save->RequiresResumeChargeForBoard(0, 15, "aa:bb"));
    save->boardId = "AABB";
    EXPECT_FALSE(save->RequiresResumeChargeForBoard(0, 15, "aa:bb"));
    EXPECT_TRUE(save->RequiresResumeChargeForBoard(0, 15, std::nullopt));
    save->playerDatas[0]->isBot = true;
    EXPECT_THAT(save->GetResumeChargeRoleIds(), ElementsAre(2));
}

TEST_F(SaveTest, TheFolderIsWhereThePhoneSays) {
    auto& phone = engine::Device::Settings();
    EXPECT_EQ(path, std::string(Files::MemoryFolder) + "/gamesave.json");
    phone.refuses = true;
    EXPECT_EQ(GameSaveMgr::GetPath(), path) << "known without asking";
    EXPECT_TRUE(HasLogged("Get Android files dir failed: "));
    EXPECT_TRUE(HasLogged("Get AndroidTools res path failed: "));
    phone.filesFolder = "";
    EXPECT_EQ(GameSaveMgr::GetPath(), "/data/data/zantor/files/gamesave.json");
    phone.refuses = false;
}

}  // namespace
}  // namespace Zantor
