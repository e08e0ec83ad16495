// Money is noted here, and moves when the event has been seen.
#include <algorithm>
#include <cmath>

#include "engine/core/Log.h"
#include "foundation/GameEventMgr.h"
#include "foundation/Localization.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GameEvents.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/events/EventEffect.h"

namespace Zantor {

using CashChanges = EventEffect::CashChanges;

int EventEffect::ShareOf(int amount, float ratio) {
    const float share = std::ceil(static_cast<float>(amount) * ratio);
    return share < static_cast<float>(amount) ? static_cast<int>(share) : amount;
}

CashChanges EventEffect::GetCollectCashFromOthersChanges(int count) const {
    CashChanges changes;
    int total = 0;
    for (auto& other : players) {
        const int amount = std::min(count, other->cash);
        if (other == player || amount < 1) continue;
        changes.push_back({other, -amount});
        total += amount;
    }
    if (total > 0) changes.push_back({player, total});
    return changes;
}

// The first of the poorest gets what can't be shared evenly.
CashChanges EventEffect::GiveCashToPoorestOtherPlayers(int count) const {
    Players poorest;
    for (auto& other : players) {
        if (other == player) continue;
        if (!poorest.empty() && other->cash < poorest.front()->cash) poorest.clear();
        if (poorest.empty() || other->cash == poorest.front()->cash) poorest.push_back(other);
    }
    if (poorest.empty()) return {};
    const int gift = std::min(count, player->cash), receivers = static_cast<int>(poorest.size());
    CashChanges changes = SingleCashChange(-gift);
    for (auto& other : poorest)
        changes.push_back({other, gift / receivers + (other == poorest.front() ? gift % receivers : 0)});
    return changes;
}

CashChanges EventEffect::GetGiveCashToEachOtherPlayerChanges(int count) const {
    CashChanges changes;
    int left = player->cash;
    for (auto& other : players) {
        const int gift = std::min(count, left);
        if (other == player || gift < 1) continue;
        changes.push_back({other, gift});
        left -= gift;
    }
    if (left < player->cash) changes.insert(changes.begin(), {player, left - player->cash});
    return changes;
}

CashChanges EventEffect::GetEachPlayerCashLossChanges(int count) const {
    CashChanges changes;
    for (auto& each : players)
        if (const int loss = std::min(count, each->cash); loss > 0) changes.push_back({each, -loss});
    return changes;
}

CashChanges EventEffect::GetAntiMoneyLaunderingCashChanges() const {
    CashChanges changes;
    for (auto& each : players)
        if (each->cash > event.param) changes.push_back({each, event.param - each->cash});
    return changes;
}

CashChanges EventEffect::GetInvestReduceAllChanges(float ratio) const {
    CashChanges changes;
    for (auto& each : players)
        if (const int loss = ShareOf(each->invest, ratio); loss > 0) changes.push_back({each, -loss, true});
    return changes;
}

CashChanges EventEffect::GetAllPlayersLoseAllCashChanges() const {
    return GetEachPlayerCashLossChanges(std::numeric_limits<int>::max());
}

void EventEffect::Rest(int rounds) {
    player->restRoundByEvent += rounds;
    LedSequenceRunner::RefreshRestRoundActor(*player);
}

void EventEffect::ChangeRate(int rate) {
    GameControlMgr::Instance()->GameControlData()->curRate = rate;
    GameEventMgr::BroadcastNow(UpdateRateEvent());
}

void EventEffect::Inflation() {
    GameControlMgr::Instance()->GameControlData()->priceIndex += 50;
    SoundMgr::Instance()->PlaySystemVoice(SystemVoice::PriceRateUp);
}

void EventEffect::FundsFreeze() {
    const int loss = ShareOf(player->cash, static_cast<float>(event.param) / 100);
    ShowCashChanges(SingleCashChange(-loss));
    ShowBadTips(Localization::GetText("UIEventGenerate.extra01", loss));
}

void EventEffect::Misfortune() {
    player->ApplyMisfortune(event.param);
    engine::LogInfo("[霉运附身] 角色={0}，过路费加成={1}%，剩余回合={2}", player->roleId,
                    player->misfortuneTollIncreasePercent, player->misfortuneRemainRound);
    GameSaveMgr::TrySaveGameData();
    GameEventMgr::BroadcastNow(PlayerBuffChangedEvent(0));
    ShowBadTips(event.LocalizedTips());
}

void EventEffect::ShowBadTips(std::string tips) {
    results.push_back([tips = std::move(tips), player = player](Action onClose) {
        UIPanelMgr::ShowBadTipsPanel(tips, player, std::move(onClose));
    });
}

}  // namespace Zantor
