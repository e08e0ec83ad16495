#include "ui/panels/cards/SelectCardRules.h"

#include "cards/PlayerCardService.h"
#include "engine/core/Lists.h"
#include "engine/core/Log.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/GameEventMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Cards.h"
#include "game/model/GameEvents.h"
#include "game/model/PanelRecords.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/RoleChargeUtil.h"
#include "ui/panels/cards/UIAddCardAnimParam.h"

namespace Zantor {
namespace {

constexpr std::size_t MaxCardCount = 4;

}  // namespace

std::shared_ptr<PlayerData> SelectCardRules::GetReceiver(const UISelectCardParam& param) {
    return param.player ? param.player : GameControlMgr::Instance()->CurPlayerData();
}

std::vector<const CardItem*> SelectCardRules::GetCandidates(const UISelectCardParam& param) {
    std::vector<const CardItem*> candidates;
    for (const CardItem* card : param.cards) {
        if (!card || card->id < 1) continue;
        if (!param.copyFromHand)
            candidates.push_back(card);
        else if (PlayerCardService::IsCopyableCard(card))
            engine::AddOnce(candidates, card);
    }
    if (!param.copyFromHand) candidates.resize(std::min(candidates.size(), MaxCardCount));
    return candidates;
}

bool SelectCardRules::CanReceive(const UISelectCardParam& param, const CardItem* card) {
    const auto receiver = GetReceiver(param);
    if (!card || !receiver) return false;
    auto& finance = receiver->FinanceService();
    if (!param.copyFromHand && RoleChargeUtil::IsRoleSkillCard(card->id))
        return RoleChargeUtil::IsOwnRoleSkillCard(receiver, card->id) && !finance.HasCard(card->id);
    if (RewardData::IsCardFullBeforeAdd(receiver, 0)) return false;
    return param.copyFromHand ? PlayerCardService::IsCopyableCard(card) && finance.HasCard(card->id)
                              : GameUtil::CanPlayerReceiveRandomCard(receiver, card);
}

const CardItem* SelectCardRules::Take(const UISelectCardParam& param, const CardItem* card) {
    if (!CanReceive(param, card)) return nullptr;
    const auto receiver = GetReceiver(param);
    auto& finance = receiver->FinanceService();
    const int before = finance.GetCardCount(card->id);
    finance.UpdateCard(card->id, 1, false);
    if (finance.GetCardCount(card->id) <= before) {
        engine::LogWarning("[选卡] 卡片{0}未入手，未回调领取成功。", card->id);
        return nullptr;
    }
    GameSaveMgr::TrySaveGameData();
    engine::LogInfo("[选卡] 角色{0}领取{1}（{2}）", receiver->roleId, card->LocalizedName(), card->id);
    return card;
}

void SelectCardRules::Close(const UISelectCardParam& param, const CardItem* awardedCard) {
    if (awardedCard && param.onSelected) param.onSelected(awardedCard);
    if (awardedCard && param.showGainAnimation) {
        auto gain = std::make_shared<UIAddCardAnimParam>();
        const int roleId = GetReceiver(param)->roleId;
        gain->cardItem = awardedCard;
        gain->onCardCollected = [roleId] { GameEventMgr::BroadcastNow(UpdateCardsEvent(roleId)); };
        UIPanelMgr::ShowCardGain(gain, roleId);
    }
    if (param.onClose) param.onClose();
}

}  // namespace Zantor
