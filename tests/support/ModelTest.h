// For tests of the rules: a new game on the real board, on which tests seat whom they need.
#pragma once
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerServiceManager.h"
#include "game/model/PlotMgr.h"
#include "support/GameTest.h"

namespace Zantor {

// A test may put its own kind of game controller in place, to see what is asked of it.
template <class Control>
class ModelTestWith : public GameTest {
protected:
    using Player = std::shared_ptr<PlayerData>;

    ModelTestWith() {
        GameSaveMgr::Instance()->gameSave = save;
        control.SetMainProcedure(GameMainProcedure::PlayGame);
        state.Reset();
        state.curRound = 1;
        plots.ResetPlotData();
    }

    // One seat for each role, in this order, with its services.
    std::vector<Player> Seat(std::vector<int> roles) {
        for (int role : roles) {
            auto player = std::make_shared<PlayerData>();
            player->Init(static_cast<int>(save->playerDatas.size()));
            player->roleId = role;
            save->playerDatas.push_back(player);
        }
        state.startPlayerCount = static_cast<int>(save->playerDatas.size());
        PlayerServiceManager::Instance().Initialize(save->playerDatas);
        return save->playerDatas;
    }

    std::shared_ptr<GameSave> save = std::make_shared<GameSave>();
    GameControlData& state = *save->gameControlData;
    Control& control = static_cast<Control&>(*GameControlMgr::Instance<Control>());
    PlayerMgr& players = control.PlayerMgr();
    PlotMgr& plots = control.PlotMgr();
};

class ModelTest : public ModelTestWith<GameControlMgr> {};

}  // namespace Zantor
