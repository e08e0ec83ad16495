// What a saved game must survive: being killed in the middle of a write, and any damage to the file.
#include <signal.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <filesystem>
#include <thread>

#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/core/Random.h"
#include "engine/platform/Device.h"
#include "game/GameUtil_Cards.h"
#include "game/model/PlotData.h"
#include "game/model/RoleChargeUtil.h"
#include "support/ModelTest.h"
#include "support/Rounds.h"

namespace Zantor {
namespace {

using engine::Json;
using engine::Random;

class LongSaveTest : public ModelTest {
protected:
    LongSaveTest() { Seat({1, 2, 3, 4}); }
    GameSaveMgr& saves = *GameSaveMgr::Instance();
};

// How far a killed process came; the memory is shared with it.
struct Progress {
    std::atomic<int> begun, done;
};

TEST_F(LongSaveTest, AKilledProcessLeavesAWholeGame) {
    const auto folder = std::filesystem::temp_directory_path() / ("save_" + std::to_string(getpid()));
    engine::Device::Settings().filesFolder = folder;
    auto* progress = static_cast<Progress*>(
        mmap(nullptr, sizeof(Progress), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    saves.SaveGameData();
    progress->begun = progress->done = state.curRound;

    // Half of them die at any moment, the others in the middle of the new file: the system ends whoever
    // writes past his limit.
    int halfDone = 0;
    for (int kills = 0; kills < Rounds(500); ++kills) {
        const int start = progress->done;
        const bool inside = kills % 2 == 1;
        const auto size = std::filesystem::file_size(GameSaveMgr::GetPath());
        const rlimit limit{static_cast<rlim_t>(Random::Range(0, static_cast<int>(size))), RLIM_INFINITY},
            none{0, 0};
        const pid_t child = fork();
        if (child == 0) {
            setrlimit(RLIMIT_CORE, &none);
            if (inside) setrlimit(RLIMIT_FSIZE, &limit);
            while (true) {
                saves.gameSave->gameControlData->curRound = ++progress->begun;
                saves.SaveGameData();
                progress->done = progress->begun.load();
            }
        }
        while (progress->begun == start) std::this_thread::yield();
        if (!inside) {
            std::this_thread::sleep_for(std::chrono::microseconds(Random::Range(0, 20000)));
            kill(child, SIGKILL);
        }
        waitpid(child, nullptr, 0);
        halfDone += engine::Files::Exists(GameSaveMgr::GetPath() + ".tmp");

        ASSERT_TRUE(saves.LoadGameData());
        const int loaded = saves.gameSave->gameControlData->curRound;
        ASSERT_TRUE(loaded == progress->done || loaded == progress->begun)
            << loaded << " of " << progress->done << " to " << progress->begun;
        progress->begun = progress->done = loaded;
    }
    EXPECT_GE(halfDone, Rounds(500) / 2) << "the kills must hit the writing";
    munmap(progress, sizeof(Progress));
    std::filesystem::remove_all(folder);
}

// Any value of the tree, picked evenly among the members on the way down.
Json& AnyValue(Json& root) {
    Json* value = &root;
    while (true) {
        if (value->Is(Json::Type::Object) && !value->AsObject().empty()) {
            auto& members = value->AsObject();
            value = &(members.begin() + Random::Range(0, static_cast<int>(members.size())))->second;
        } else if (value->Is(Json::Type::Array) && !value->AsArray().empty()) {
            auto& items = value->AsArray();
            value = &items[Random::Range(0, static_cast<int>(items.size()))];
        } else {
            return *value;
        }
    }
}

std::string Mutated(const std::string& text) {
    if (Random::Range(0, 2) == 0) {
        static const std::vector<Json> values = {-2147483647 - 1,
                                                 2147483647,
                                                 -1,
                                                 0,
                                                 1,
                                                 2,
                                                 3,
                                                 4,
                                                 5,
                                                 35,
                                                 36,
                                                 99,
                                                 1001,
                                                 3000000000,
                                                 1.5,
                                                 true,
                                                 nullptr,
                                                 "",
                                                 "x",
                                                 Json::Array{nullptr, 7},
                                                 Json::Object()};
        Json root = Json::Parse(text);
        for (int i = Random::Range(1, 4); i > 0; --i)
            AnyValue(root) = values[Random::Range(0, static_cast<int>(values.size()))];
        return root.Write();
    }
    std::string damaged = text;
    for (int i = Random::Range(1, 4); i > 0 && !damaged.empty(); --i) {
        const int at = Random::Range(0, static_cast<int>(damaged.size()));
        switch (Random::Range(0, 4)) {
            case 0:
                damaged[at] = static_cast<char>(Random::Range(0, 256));
                break;
            case 1:
                damaged.erase(at, Random::Range(1, 200));
                break;
            case 2:
                damaged.insert(at, damaged.substr(Random::Range(0, at + 1), 100));
                break;
            default:
                damaged.resize(at);
                break;
        }
    }
    return damaged;
}

TEST_F(LongSaveTest, DamagedGamesAreLoadedRepairedOrRefused) {
    ExpectLog("");  // damage is logged as an error
    saves.SaveGameData();
    const std::string path = GameSaveMgr::GetPath(), text = engine::Files::Read(path);
    control.SetMainProcedure(GameMainProcedure::GameEnded);  // what follows is not saved
    int loaded = 0;
    for (int round = 0; round < Rounds(10000); ++round) {
        const std::string damaged = Mutated(text);
        engine::Files::Write(path, damaged);
        if (!saves.LoadGameData()) continue;
        ++loaded;

        auto& game = *saves.gameSave;
        ASSERT_EQ(game.plotDatas.size(), 36u);
        ASSERT_LT(static_cast<std::size_t>(game.gameControlData->curPlayerIndex), game.playerDatas.size());
        for (auto& plot : game.plotDatas) {
            ASSERT_TRUE(plot->level >= 0 && plot->level <= 4) << damaged;
            ASSERT_TRUE(plot->owner == 0 || players.GetPlayerDataByRoleId(plot->owner)) << damaged;
        }
        PlayerServiceManager::Instance().Initialize(game.playerDatas);
        for (auto& player : game.playerDatas) {
            ASSERT_TRUE(plots.GetPlotData(player->curPos)) << damaged;
            player->EnterRound();
            player->SkipRound();
            player->ApplyMisfortuneToToll(100);
            player->FinanceService().AddCash(1000);
            player->FinanceService().UpdateCard(5, 1, false);
            RoleChargeUtil::AddChargePercent(player, 0.5f);
            GameUtil::RandomGetOneCardForPlayer(GetCardType::CardShop, player);
        }
        for (auto& plot : game.plotDatas) plots.GetCityPlotPassExpense(plot->id);
        plots.PassRound();
    }
    std::cout << loaded << " of " << Rounds(10000) << " damaged games could be played on\n";
    EXPECT_GT(loaded, Rounds(10000) / 10);
}

}  // namespace
}  // namespace Zantor
