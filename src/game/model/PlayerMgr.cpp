#include "game/model/PlayerMgr.h"

#include "bots/BotLog.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/save/GameSave.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerServiceManager.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

const PlayerMgr::Players& PlayerMgr::PlayerDatas() const {
    static const Players none;
    auto save = _gameControlMgr.GameSave();
    return save ? save->playerDatas : none;
}

int PlayerMgr::PlayerCount() const {
    auto& players = PlayerDatas();
    return static_cast<int>(
        std::count_if(players.begin(), players.end(), [](auto& player) { return player->roleId != 0; }));
}

std::shared_ptr<PlayerData> PlayerMgr::GetPlayerData(int index) const {
    for (auto& player : PlayerDatas())
        if (player->index == index) return player;
    return nullptr;
}

std::shared_ptr<PlayerData> PlayerMgr::GetPlayerDataByRoleId(int roleId) const {
    for (auto& player : PlayerDatas())
        if (player->roleId == roleId) return player;
    return nullptr;
}

PlayerMgr::Players PlayerMgr::GetPlayerListByPos(int pos) const {
    Players there;
    for (auto& player : PlayerDatas())
        if (player->curPos == pos) there.push_back(player);
    return there;
}

void PlayerMgr::ResetPlayerData() {
    if (auto save = _gameControlMgr.GameSave()) save->playerDatas.clear();
}

void PlayerMgr::AddPlayer() {
    auto save = _gameControlMgr.GameSave();
    if (!save) return;
    const int seat = save->gameControlData->curPlayerIndex;
    if (GetPlayerData(seat)) return;
    auto player = std::make_shared<PlayerData>();
    player->Init(seat);
    save->playerDatas.push_back(player);
    AddPlayerEvent event;
    event.index = seat;
    GameEventMgr::BroadcastNow(event);
}

void PlayerMgr::RemovePlayer(int index) {
    auto player = GetPlayerData(index);
    if (!player) return;
    auto save = _gameControlMgr.GameSave();
    int& mostSkillUses = save->gameControlData->bankruptBombDuckSkillUseCount;
    mostSkillUses = std::max(mostSkillUses, player->bombDuckSkillUseCount);
    PlayerServiceManager::Instance().RemovePlayer(player->roleId);
    std::erase(save->playerDatas, player);

    if (player->hasPetBarrier) {
        player->hasPetBarrier = false;
        LedSequenceRunner::RefreshPetBarrierSquare(player->petBarrierPos);
        player->petBarrierPos = -1;
    }
    for (auto& other : save->playerDatas)
        if (other->index > index) --other->index;

    Zantor::RemovePlayer event;
    event.index = index;
    GameEventMgr::BroadcastNow(event);
}

void PlayerMgr::FillEmptySeatsWithBots() {
    auto save = _gameControlMgr.GameSave();
    if (!save) return;
    auto& players = save->playerDatas;
    auto& control = *save->gameControlData;
    std::erase_if(players, [](auto& player) { return player->roleId == 0; });

    std::vector<int> freeRoles;
    for (int role = RoleId::JumpFrog; role <= RoleId::HackerRabbit; ++role)
        if (!GetPlayerDataByRoleId(role)) freeRoles.push_back(role);
    auto bots = std::count_if(players.begin(), players.end(), [](auto& player) { return player->isBot; });
    auto wanted = std::clamp(control.robotCount, 0, GameControlData::AllBotSeatCount) - bots;

    for (; wanted > 0 && !freeRoles.empty(); --wanted) {
        const int pick =
            control.IsAllBotMatch() ? engine::Random::Range(0, static_cast<int>(freeRoles.size())) : 0;
        auto bot = std::make_shared<PlayerData>();
        bot->Init(static_cast<int>(players.size()));
        bot->roleId = freeRoles[static_cast<std::size_t>(pick)];
        bot->isBot = true;
        freeRoles.erase(freeRoles.begin() + pick);
        players.push_back(bot);
        BotLog::Write(bot.get(), "补位加入");
    }
    for (std::size_t seat = 0; seat < players.size(); ++seat) players[seat]->index = static_cast<int>(seat);
    control.curPlayerIndex = static_cast<int>(players.size()) - 1;
}

std::vector<const CardItem*> PlayerMgr::GetDefaultCards(const std::shared_ptr<PlayerData>& player) const {
    std::vector<const CardItem*> cards;
    if (!player) return cards;
    const RoleItem* role = player->RoleConfig();
    if (!role) {
        engine::LogWarning("Role config not found for player roleId={0}.", player->roleId);
        return cards;
    }
    for (int id : role->GetDefaultCardIds(player->index)) {
        const CardItem* card = ConfigMgr::Instance()->GetCardItem(id);
        if (card && card->level > 0)
            cards.push_back(card);
        else
            engine::LogWarning("Role {0} defaultCards{1} has invalid prop card: {2}", player->roleId,
                               player->index + 1, id);
    }
    return cards;
}

void PlayerMgr::GiveDefaultCards() {
    for (auto& player : PlayerDatas())
        for (const CardItem* card : GetDefaultCards(player))
            player->FinanceService().UpdateCard(card->id, 1, false);
}

}  // namespace Zantor
