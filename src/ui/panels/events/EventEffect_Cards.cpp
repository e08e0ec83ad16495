// Cards that come, go and change. Ultimate cards never leave their owner.
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "game/GameUtil_Cards.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/RoleChargeUtil.h"
#include "ui/panels/cards/UIGiveCardParam.h"
#include "ui/panels/events/EventEffect.h"

namespace Zantor {
namespace {

std::string NameOf(int card) {
    const CardItem* item = ConfigMgr::Instance()->GetCardItem(card);
    return item ? item->name : "";
}

// Any prop card but this one; if there is no other, this one may come again.
const CardItem* GetRandomDifferentCard(int cardId, const std::shared_ptr<PlayerData>& player) {
    GameUtil::CardItems pool = GameUtil::GetCardPool(GetCardType::Event), others = pool;
    std::erase_if(others, [&](auto* card) { return card->id == cardId; });
    return GameUtil::RandomGetOneCardForPlayer(others.empty() ? pool : others, player);
}

}  // namespace

void EventEffect::GiveRandomCard(const Player& receiver, int level) {
    const CardItem* card = GameUtil::RandomGetOneCardForPlayer(GetCardType::Event, receiver, level);
    if (!card) return;
    rewardDatas.push_back(RewardData::GiveCard(receiver, card->id));
    if (!rewardDatas.back().cardFull) engine::LogInfo("{0} 获取到1张 {1}", receiver->LogName(), card->name);
}

void EventEffect::GiveCurrentStreetPlayersCard(int level) {
    const PlotItem* here = player->CurPosPlotConfig();
    for (auto& each : players) {
        const PlotItem* place = each->CurPosPlotConfig();
        if (here && place && place->contry == here->contry) GiveRandomCard(each, level);
    }
}

// The card changes hands in the panel.
void EventEffect::TransferRandomCard(const Player& from, const Player& to, const char* title) {
    if (!from || !to ||
        to->FinanceService().GetNormalCardCount() >=
            ConfigMgr::Instance()->GetMisconfigIntValue("maxCardCount"))
        return;
    const auto cards = RoleChargeUtil::GetCardsThatCanLeave(from);
    if (cards.empty()) return;
    auto param = std::make_shared<UIGiveCardParam>();
    param->cardId = engine::Random::AnyOf(cards).id;
    const CardItem* card = ConfigMgr::Instance()->GetCardItem(param->cardId);
    param->title = Localization::GetText(title);
    param->endTips = card ? card->LocalizedName() : "";
    param->GiveRole = from;
    param->GetRole = to;
    results.push_back([param](Action onClose) {
        param->OnClose = std::move(onClose);
        GameUIMgr::Instance()->ShowPanel("UIGiveCard", param);
    });
    engine::LogInfo("{0} 给了 {1} 1张 {2}", from->LogName(), to->LogName(), NameOf(param->cardId));
}

EventEffect::CashChanges EventEffect::ConvertCardsToCash() {
    int total = 0;
    for (const HasCardData& held : RoleChargeUtil::GetCardsThatCanLeave(player)) {
        if (const CardItem* card = ConfigMgr::Instance()->GetCardItem(held.id))
            total += held.count * card->buyPrice;
        player->FinanceService().UpdateCard(held.id, -held.count, false);
    }
    engine::LogInfo("{0}所有卡被清空，转换现金{1}", player->LogName(), total);
    return SingleCashChange(total);
}

void EventEffect::RemoveRandomCard() {
    const auto cards = RoleChargeUtil::GetCardsThatCanLeave(player);
    if (cards.empty()) return;
    RewardData lost;
    lost.rewardId = engine::Random::AnyOf(cards).id;
    lost.count = 1;
    lost.player = player;
    lost.isLose = true;
    player->FinanceService().UpdateCard(lost.rewardId, -1, false);
    results.push_back([lost](Action onClose) { UIPanelMgr::ShowLosePanel({lost}, std::move(onClose)); });
    engine::LogInfo("{0} 失去了1张 {1}", player->LogName(), NameOf(lost.rewardId));
}

// Each copy by a draw of its own.
void EventEffect::RefreshRandomCards() {
    auto& finance = player->FinanceService();
    for (const HasCardData& held : RoleChargeUtil::GetCardsThatCanLeave(player))
        for (int copy = 0; copy < held.count; ++copy) {
            const CardItem* card = GetRandomDifferentCard(held.id, player);
            if (!card) continue;
            finance.UpdateCard(held.id, -1, false);
            rewardDatas.push_back(RewardData::GiveCard(player, card->id));
            engine::LogInfo("{0} 道具卡随机变化: {1} -> {2}", player->LogName(), NameOf(held.id), card->name);
        }
}

}  // namespace Zantor
