// Cards that bring cards.
#include "cards/PlayerCardService.h"
#include "engine/core/Lists.h"
#include "engine/core/Log.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "game/GameUtil_Cards.h"
#include "game/model/PanelRecords.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/RoleChargeUtil.h"
#include "game/model/RolePassiveUtil.h"
#include "ui/panels/cards/UISelectCardParam.h"

namespace Zantor {
namespace {

constexpr int DefaultMagicCardCount = 2, WishCandidateCount = 3;

}  // namespace

bool PlayerCardService::CanReceiveNormalCard(const PlayerPtr& player) const {
    return player && player->roleId != _player->roleId &&
           player->FinanceService().GetNormalCardCount() <
               ConfigMgr::Instance()->GetMisconfigIntValue("maxCardCount");
}

// What is drawn counts as held, also when there was no room for it.
void PlayerCardService::Magic() {
    const int count = std::max(1, GetCardEffectParam(CardType::Magic, DefaultMagicCardCount));
    Cards drawn;
    std::vector<RewardData> rewards;
    for (int i = 0; i < count; ++i) {
        const CardItem* card = GameUtil::RandomGetOneCardForPlayer(GetCardType::Magic, _player, 0, drawn);
        if (!card) continue;
        drawn.push_back(card);
        rewards.push_back(RewardData::GiveCard(_player, card->id));
    }
    if (rewards.empty()) return UseCardDone();
    UIPanelMgr::ShowRewardPanle(rewards, [this] { UseCardDone(); });
}

// The rabbit's passive fires by cards, so at once.
void PlayerCardService::Lucky() {
    _player->nextPassiveMustTrigger = true;
    RolePassiveUtil::TryGrantHackerRabbitRandomCard(_player, true);
    EndWith(CardType::Lucky, [this] { UseCardDone(); });
}

// --- One card out of several.

void PlayerCardService::ShowCardSelect(CardType card, const Cards& candidates, bool copyFromHand) {
    auto param = std::make_shared<UISelectCardParam>();
    const CardItem* item = ConfigMgr::Instance()->GetCardItem(static_cast<int>(card));
    if (item) param->title = item->LocalizedName();
    param->cards = candidates;
    param->player = _player;
    param->copyFromHand = copyFromHand;
    param->showGainAnimation = true;
    param->onClose = [this] { UseCardDone(); };
    GameUIMgr::Instance()->ShowPanel("UISelectCard", param);
}

PlayerCardService::Cards PlayerCardService::GetWishCardPool() const {
    Cards pool;
    for (const CardItem* card : GameUtil::GetCardPool(GetCardType::Wish))
        if (card->id != static_cast<int>(CardType::Wish) && !RoleChargeUtil::IsRoleSkillCard(card->id) &&
            GameUtil::CanPlayerReceiveRandomCard(_player, card))
            engine::AddOnce(pool, card);
    return pool;
}

void PlayerCardService::Wish() {
    const Cards choices =
        GameUtil::RandomGetCardsWithoutRepeatForPlayer(GetWishCardPool(), WishCandidateCount, _player);
    if (choices.empty()) {
        engine::LogWarning("[卡片][许愿] 许愿候选池没有可抽取的道具，结束使用。");
        return UseCardDone();
    }
    if (choices.size() < WishCandidateCount)
        engine::LogWarning("[卡片][许愿] 可抽取道具不足3种，展示{0}张。", choices.size());
    std::string ids;
    for (const CardItem* card : choices) ids += (ids.empty() ? "" : ",") + std::to_string(card->id);
    engine::LogInfo("[卡片][许愿] 角色{0}，候选：{1}", _player->roleId, ids);
    ShowCardSelect(CardType::Wish, choices, false);
}

bool PlayerCardService::IsCopyableCard(const CardItem* card) {
    return card && card->id > 0 && card->id != static_cast<int>(CardType::Devil) &&
           card->id != static_cast<int>(CardType::Copy) && !RoleChargeUtil::IsRoleSkillCard(card->id);
}

PlayerCardService::Cards PlayerCardService::GetCopyCardCandidates() const {
    Cards candidates;
    for (const HasCardData& held : _player->cards) {
        const CardItem* card = held.count > 0 ? ConfigMgr::Instance()->GetCardItem(held.id) : nullptr;
        if (IsCopyableCard(card) && GameUtil::CanAcquireCard(_player, card))
            engine::AddOnce(candidates, card);
    }
    return candidates;
}

void PlayerCardService::CopyCard() {
    const Cards candidates = GetCopyCardCandidates();
    if (candidates.empty()) {
        engine::LogWarning("[复制卡] 角色{0}没有可复制手牌", _player->roleId);
        return UseCardDone();
    }
    engine::LogInfo("[复制卡] 角色{0}，候选{1}种", _player->roleId, candidates.size());
    ShowCardSelect(CardType::Copy, candidates, true);
}

}  // namespace Zantor
