#include "game/flow/GameControlMgr.h"

#include "foundation/save/GameSaveMgr.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotMgr.h"

namespace Zantor {

GameControlMgr::GameControlMgr()
    : playerMgr_(std::make_unique<Zantor::PlayerMgr>(*this)),
      plotMgr_(std::make_unique<Zantor::PlotMgr>(*this)) {}

GameControlMgr::~GameControlMgr() = default;

PlayGameProcedure GameControlMgr::GetCurrentState() const {
    auto data = GameControlData();
    return data ? data->playGameProcedure : PlayGameProcedure::None;
}

std::shared_ptr<GameSave> GameControlMgr::GameSave() const {
    return GameSaveMgr::Instance()->gameSave;
}

std::shared_ptr<GameControlData> GameControlMgr::GameControlData() const {
    auto save = GameSave();
    return save ? save->gameControlData : nullptr;
}

std::shared_ptr<PlayerData> GameControlMgr::CurPlayerData() const {
    auto save = GameSave();
    if (!save || !save->gameControlData) return nullptr;
    auto index = static_cast<std::size_t>(save->gameControlData->curPlayerIndex);
    return index < save->playerDatas.size() ? save->playerDatas[index] : nullptr;
}

PlayerMovementService* GameControlMgr::CurMovementService() const {
    auto player = CurPlayerData();
    return player ? &player->MovementService() : nullptr;
}

std::shared_ptr<PlayerData> GameControlMgr::GetPlayerDataByRoleIdIncludingGoBroke(int roleId) const {
    if (roleId < 1) return nullptr;
    if (auto player = playerMgr_->GetPlayerDataByRoleId(roleId)) return player;
    if (auto data = GameControlData())
        for (auto& player : data->goBrokePlayers)
            if (player->roleId == roleId) return player;
    return nullptr;
}

bool GameControlMgr::IsAfterTwoPlayersEliminated() const {
    auto data = GameControlData();
    return data && data->goBrokePlayers.size() >= 2;
}

bool GameControlMgr::HasAtLeastUnownedProperties(int minimumCount) const {
    auto& plots = plotMgr_->PlotDatas();
    return minimumCount < 1 ||
           std::count_if(
               plots.begin(), plots.end(),
               [](auto& plot) { return plot->owner == 0 && plot->CanUpOrDownType(); }) >= minimumCount;
}

void GameControlMgr::ChangeGameState(PlayGameProcedure state) {
    if (auto data = GameControlData()) data->playGameProcedure = state;
    ++botStateVersion_;
}

void GameControlMgr::NextPlayer() {}

void GameControlMgr::BeginBankruptcy(const std::shared_ptr<PlayerData>& player) {}

void GameControlMgr::GoBroke(const std::shared_ptr<PlayerData>& player) {}

}  // namespace Zantor
