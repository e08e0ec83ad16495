// What could be used now. Until cards have their effects, any could, but none is worth a wait.
#include "cards/PlayerCardService.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"

namespace Zantor {

bool PlayerCardService::CheckCardCanUse(int cardId) const {
    return !GameControlMgr::Instance()->IsGameplayInputBlocked();
}

bool PlayerCardService::HasUsableRoundAction() const {
    return false;
}

PlayerCardService::Plots PlayerCardService::GetBotPlotCandidates(CardType card) const {
    return {};
}
PlayerCardService::Plots PlayerCardService::GetBotAdventurePlots() const {
    return {};
}
PlayerCardService::Plots PlayerCardService::GetBotYunShiPlots() const {
    return {};
}
PlayerCardService::Cards PlayerCardService::GetBotWishPool() const {
    return {};
}

PlayerCardService::Players PlayerCardService::GetBotAttackTargets() const {
    Players others;
    for (const auto& player : GameControlMgr::Instance()->PlayerMgr().PlayerDatas())
        if (player && player->roleId != _player->roleId) others.push_back(player);
    return others;
}

int PlayerCardService::GetBotDevilTransferCost(const std::shared_ptr<PlayerData>& payer) {
    const std::int64_t cash = payer ? std::max(0, payer->cash) : 0;
    return static_cast<int>((cash * 15 + 99) / 100);
}

void PlayerCardService::ShowLoseRandomNormalCard(const std::shared_ptr<PlayerData>& target, Action onClose) {
    if (onClose) onClose();
}

}  // namespace Zantor
