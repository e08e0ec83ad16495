#include "game/model/PlayerServiceManager.h"

#include "engine/core/Log.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PetBarrierService.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerServices.h"
#include "game/model/PlotMgr.h"

namespace Zantor {

PlayerServiceManager::PlayerServiceManager() = default;
PlayerServiceManager::~PlayerServiceManager() = default;

void PlayerServiceManager::Initialize(const Players& playerList) {
    auto& plots = GameControlMgr::Instance()->PlotMgr();
    plots.RebuildPlayerPlotReferences(playerList);
    plots.RebuildPlayerRolesOnPlots(playerList);
    engine::LogInfo("PlayerServiceManager Initialize with {0} players", playerList.size());
    PlayerCardService::PreloadRoleSkillVideos();

    byRole_.clear();
    madeBefore_ = std::exchange(made_, {});
    for (auto& player : playerList) {
        if (!player) continue;
        if (player->hasPetBarrier)
            player->petBarrierPos = PetBarrierService::GetBehindSquare(player->curPos, false);
        player->services_.reset();
        AddPlayer(player);
    }
}

std::shared_ptr<PlayerServices> PlayerServiceManager::Make(const std::shared_ptr<PlayerData>& player) {
    auto services = std::make_shared<PlayerServices>(player);
    player->services_ = services;
    made_.push_back(services);
    return services;
}

void PlayerServiceManager::AddPlayer(const std::shared_ptr<PlayerData>& player) {
    if (!player || player->roleId < 1) return;
    auto services = player->services_.lock();
    byRole_[player->roleId] = services ? services : Make(player);
}

void PlayerServiceManager::RemovePlayer(int roleId) {
    byRole_.erase(roleId);
}

PlayerServices* PlayerServiceManager::Find(int roleId, const char* service) const {
    auto found = byRole_.find(roleId);
    if (found != byRole_.end()) return found->second.get();
    engine::LogWarning("{0} not found for player {1}", service, roleId);
    return nullptr;
}

// --- Uncalled

PlayerServices* PlayerServiceManager::FindByIndex(int index, const char* service) const {
    auto player = GameControlMgr::Instance()->PlayerMgr().GetPlayerData(index);
    return player ? Find(player->roleId, service) : nullptr;
}

PlayerFinanceService* PlayerServiceManager::GetFinanceService(int roleId) const {
    auto services = Find(roleId, "FinanceService");
    return services ? &services->finance : nullptr;
}

PlayerCardService* PlayerServiceManager::GetCardService(int roleId) const {
    auto services = Find(roleId, "CardService");
    return services ? &services->card : nullptr;
}

PlayerMovementService* PlayerServiceManager::GetMovementService(int roleId) const {
    auto services = Find(roleId, "MovementService");
    return services ? &services->movement : nullptr;
}

PlayerFinanceService* PlayerServiceManager::GetFinanceServiceByIndex(int index) const {
    auto services = FindByIndex(index, "FinanceService");
    return services ? &services->finance : nullptr;
}

PlayerCardService* PlayerServiceManager::GetCardServiceByIndex(int index) const {
    auto services = FindByIndex(index, "CardService");
    return services ? &services->card : nullptr;
}

PlayerMovementService* PlayerServiceManager::GetMovementServiceByIndex(int index) const {
    auto services = FindByIndex(index, "MovementService");
    return services ? &services->movement : nullptr;
}

std::vector<PlayerFinanceService*> PlayerServiceManager::GetAllFinanceServices() const {
    std::vector<PlayerFinanceService*> all;
    for (auto& [role, services] : byRole_) all.push_back(&services->finance);
    return all;
}

std::vector<PlayerCardService*> PlayerServiceManager::GetAllCardServices() const {
    std::vector<PlayerCardService*> all;
    for (auto& [role, services] : byRole_) all.push_back(&services->card);
    return all;
}

std::vector<PlayerMovementService*> PlayerServiceManager::GetAllMovementServices() const {
    std::vector<PlayerMovementService*> all;
    for (auto& [role, services] : byRole_) all.push_back(&services->movement);
    return all;
}

}  // namespace Zantor
