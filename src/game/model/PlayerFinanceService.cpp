#include "game/model/PlayerFinanceService.h"

#include "engine/core/Lists.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Cards.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "game/model/RoleChargeUtil.h"
#include "ui/panels/cards/UIAddCardAnimParam.h"

namespace Zantor {
namespace {

constexpr int Devil = static_cast<int>(CardType::Devil);

auto FindCard(PlayerData& player, int cardId) {
    return std::find_if(player.cards.begin(), player.cards.end(),
                        [&](auto& held) { return held.id == cardId; });
}

void LogChange(const PlayerData& player, const char* what, int count) {
    engine::LogInfo("{0}{1}  {2} ： {3})", player.LogName(), count > 0 ? "增加了" : "减少了", what, count);
}

bool AnybodyHoldsTheDevil() {
    if (!GameControlMgr::haveInstance()) return false;
    auto& players = GameControlMgr::Instance()->PlayerMgr().PlayerDatas();
    return std::any_of(players.begin(), players.end(), [](auto& player) {
        return std::any_of(player->cards.begin(), player->cards.end(),
                           [](auto& held) { return held.id == Devil && held.count > 0; });
    });
}

}  // namespace

void PlayerFinanceService::AddCash(int count) {
    if (count < 1) return;
    _player->cash = engine::ClampToInt(std::int64_t{_player->cash} + count);
    LogChange(*_player, "现金", count);
    GameEventMgr::BroadcastNow(UpdateCashEvent(_player->roleId));
}

void PlayerFinanceService::SubCash(int count) {
    if (count < 1) return;
    if (_player->cash < count) {
        engine::LogInfo("{0} 现金{1}不足{2}，只能扣到0", _player->LogName(), _player->cash, count);
        _player->cash = 0;
    } else {
        _player->cash -= count;
        engine::LogInfo("{0}减少了  现金 ： {1})", _player->LogName(), count);
    }
    GameEventMgr::BroadcastNow(UpdateCashEvent(_player->roleId));
}

bool PlayerFinanceService::SubCashAndCheckGoBroke(int count) {
    if (count < 1) return false;
    const int before = _player->cash;
    SubCash(count);
    return before < count;
}

void PlayerFinanceService::UpdateCash(int count) {
    _player->cash = std::max(0, engine::ClampToInt(std::int64_t{_player->cash} + count));
    LogChange(*_player, "现金", count);
    GameEventMgr::BroadcastNow(UpdateCashEvent(_player->roleId));
}

void PlayerFinanceService::UpdateInvest(int count) {
    _player->invest = engine::ClampToInt(std::int64_t{_player->invest} + count);
    GameEventMgr::BroadcastNow(UpdateInvestEvent(_player->roleId));
    LogChange(*_player, "投资", count);
}

void PlayerFinanceService::UpdateCard(int cardId, int count, bool isTransfer) {
    if (count == 0) return;
    if (RoleChargeUtil::IsRoleSkillCard(cardId)) {
        if (count < 0)
            engine::LogWarning("Role skill card {0} cannot be removed from player {1} by UpdateCard.", cardId,
                               _player->roleId);
        else if (RoleChargeUtil::IsOwnRoleSkillCard(_player, cardId))
            EnsureRoleSkillCard(cardId);
        else
            engine::LogWarning("Role skill card {0} cannot be added to player {1}.", cardId, _player->roleId);
        return;
    }
    if (count > 0) {
        if (cardId == Devil && AnybodyHoldsTheDevil()) {
            engine::LogWarning("恶魔卡全场最多存在1张，无法继续添加。");
            return;
        }
        const CardItem* card = ConfigMgr::Instance()->GetCardItem(cardId);
        if (card && !isTransfer) {
            if (!GameUtil::CanAcquireCard(_player, card)) return;
            if (card->getlimit == 1 || card->getlimit == 2) count = 1;
        }
        const int room = ConfigMgr::Instance()->GetMisconfigIntValue("maxCardCount") - GetNormalCardCount();
        if (room < 1) {
            engine::LogInfo("拥有卡片总数达到上限，无法获取");
            return;
        }
        if (count > room) {
            engine::LogInfo("拥有卡片总数将超过上限，只能获取{0}张", room);
            count = room;
        }
    }
    ApplyCardCount(cardId, count);
}

void PlayerFinanceService::ApplyCardCount(int cardId, int change) {
    auto held = FindCard(*_player, cardId);
    if (held != _player->cards.end()) {
        held->count = engine::ClampToInt(std::int64_t{held->count} + change);
        if (held->count < 1) _player->cards.erase(held);
    } else {
        if (change < 0) return;
        _player->cards.push_back({cardId, change});
    }
    if (change > 0) GameUtil::RecordAcquiredCard(_player, cardId);
    GameEventMgr::BroadcastNow(UpdateCardsEvent(_player->roleId));
}

bool PlayerFinanceService::ConsumeCardForUse(int cardId, int count) {
    if (count <= 0 || !RoleChargeUtil::CanConsumeCardForUse(_player, cardId)) return false;
    if (GetCardCount(cardId) < count) return false;
    ApplyCardCount(cardId, -count);
    return true;
}

bool PlayerFinanceService::HasCard(int cardId) const {
    return GetCardCount(cardId) > 0;
}

int PlayerFinanceService::GetCardCount(int cardId) const {
    auto held = FindCard(*_player, cardId);
    return held == _player->cards.end() ? 0 : held->count;
}

int PlayerFinanceService::GetCardCount() const {
    int count = 0;
    for (auto& held : _player->cards) count += held.count;
    return count;
}

int PlayerFinanceService::GetNormalCardCount() const {
    int count = 0;
    for (auto& held : _player->cards)
        if (!RoleChargeUtil::IsRoleSkillCard(held.id)) count += held.count;
    return count;
}

bool PlayerFinanceService::EnsureRoleSkillCardCore(int cardId) {
    if (cardId < 1) return false;
    auto held = FindCard(*_player, cardId);
    if (held == _player->cards.end())
        _player->cards.push_back({cardId, 1});
    else if (std::exchange(held->count, 1) == 1)
        return false;
    return true;
}

void PlayerFinanceService::EnsureRoleSkillCard(int cardId) {
    if (EnsureRoleSkillCardCore(cardId)) GameEventMgr::BroadcastNow(UpdateCardsEvent(_player->roleId));
}

void PlayerFinanceService::EnsureRoleSkillCardWithAnimation(int cardId) {
    const CardItem* card = ConfigMgr::Instance()->GetCardItem(cardId);
    if (!card || !RoleChargeUtil::IsOwnRoleSkillCard(_player, cardId)) return;
    EnsureRoleSkillCardCore(cardId);
    auto param = std::make_shared<UIAddCardAnimParam>();
    param->cardItem = card;
    param->onCardCollected = [roleId = _player->roleId] {
        GameEventMgr::BroadcastNow(UpdateCardsEvent(roleId));
    };
    UIPanelMgr::ShowCardGain(param, _player->roleId);
}

void PlayerFinanceService::BuyPlot(int pos) {
    engine::AddOnce(_player->plots, pos);
}

bool PlayerFinanceService::StreetAllOwner(int pos, std::vector<int>& ownerPlots) const {
    PlotMgr::Plots street;
    const bool whole =
        GameControlMgr::Instance()->PlotMgr().IsCityStreetAllOwner(pos, _player->roleId, &street);
    ownerPlots.clear();
    for (auto& plot : street) ownerPlots.push_back(plot->id);
    return whole;
}

}  // namespace Zantor
