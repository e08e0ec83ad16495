/*
 * Settles a row of debts to one receiver, one payer at a time. The constructor keeps the targets
 * that count, ApplyPayment moves through them, and Close settles those still waiting before it
 * chooses between bankruptcy and the opener's callback.
 */
#include "ui/panels/property/CollectMoneyRules.h"

#include <algorithm>

#include "engine/core/Rounding.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerFinanceService.h"

namespace Zantor {

MoneyCollection::MoneyCollection(const UICollectMoneyParam& param)
    : targets_(param.targets), receiver_(param.GetRole), cashOnly_(param.CashOnly) {
    std::erase_if(targets_, [](auto& target) { return !target.GiveRole || target.Count <= 0; });
}

int MoneyCollection::GetAvailablePayment(const PlayerData& payer) const {
    // Added in 64 bits, so two large amounts can't overflow before the clamp. A negative balance
    // counts as 0.
    return engine::ClampToInt(std::int64_t{std::max(0, payer.cash)} +
                              (cashOnly_ ? 0 : std::max(0, payer.invest)));
}

int MoneyCollection::ApplyPayment() {
    // Moves on with every call and checks no bound: the caller must stop after the last target.
    const auto& [payer, owed] = targets_[paid_++];
    const int available = GetAvailablePayment(*payer);
    const int amount = receiver_ ? std::min(owed, available) : 0;
    if (available < owed && !firstBroke_) firstBroke_ = payer;
    if (amount > 0) {
        // Owing 500 with 300 in cash and 400 invested, he pays 300 from cash, and UpdateInvest
        // gets 300 - 500 = -200.
        const int fromCash = std::clamp(payer->cash, 0, amount);
        if (amount > fromCash) payer->FinanceService().UpdateInvest(fromCash - amount);
        if (fromCash > 0) payer->FinanceService().SubCash(fromCash);
        receiver_->FinanceService().AddCash(amount);
        totalCollected_ += amount;
    }
    if (paid_ == targets_.size() && totalCollected_ > 0) GameSaveMgr::TrySaveGameData();
    return amount;
}

void MoneyCollection::Close(const UICollectMoneyParam& param) {
    while (paid_ < targets_.size()) ApplyPayment();
    if (firstBroke_)
        GameControlMgr::Instance()->BeginBankruptcy(firstBroke_);
    else if (param.OnClose)
        param.OnClose();
}

}  // namespace Zantor
