// Shows what a bot thinks of its cards in a saved game, and what it would do next.
//
//   bot_choice gamesave.json [ROLE]
//
// The role is a number from 1 to 4; without it, whoever is in turn decides, even if it is a person.
#include <chrono>
#include <iostream>

#include "bots/BotStrategy.h"
#include "bots/BotStrategySettings.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/platform/Device.h"
#include "engine/scene/Frame.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerServiceManager.h"
#include "HowToUse.h"

using namespace Zantor;

int main(int count, char** arguments) {
    if (count < 2 || count > 3 || std::string_view(arguments[1]).starts_with("--")) return SayHowToUse();
    engine::Log::SetConsole(false);
    const std::string text = engine::Files::Exists(arguments[1]) ? engine::Files::Read(arguments[1]) : "";
    engine::Device::Settings().filesFolder = engine::Files::MemoryFolder;
    ConfigMgr::Instance()->Load();
    while (!ConfigMgr::Instance()->IsAllConfigLoaded() && !ConfigMgr::Instance()->HasLoadFailed())
        engine::Frame::Run();

    const auto save = GameSaveMgr::TryLoadGameSave(text);
    if (!save) {
        std::cerr << arguments[1] << " is no saved game\n";
        return 1;
    }
    GameSaveMgr::Instance()->gameSave = save;
    auto& control = *GameControlMgr::Instance();
    control.SetMainProcedure(GameMainProcedure::PlayGame);
    PlayerServiceManager::Instance().Initialize(save->playerDatas);
    const auto player = count == 3 ? control.PlayerMgr().GetPlayerDataByRoleId(std::atoi(arguments[2]))
                                   : control.CurPlayerData();
    if (!player) {
        std::cerr << "nobody plays this role\n";
        return 1;
    }

    BotStrategySettings::Current().logCandidateScores = true;
    engine::Log::AddListener([](const engine::LogLine& line) {
        if (line.text.starts_with("[机器人]")) std::cout << line.text << '\n';
    });
    const auto start = std::chrono::steady_clock::now();
    BotStrategy::ChooseCard(player, {});
    const std::chrono::duration<double, std::milli> passed = std::chrono::steady_clock::now() - start;
    std::cout << "within " << passed.count() << " ms\n";
}
