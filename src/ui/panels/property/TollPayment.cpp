#include "ui/panels/property/TollPayment.h"

#include "engine/core/Lists.h"
#include "engine/core/Rounding.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/RoleChargeUtil.h"
#include "ui/panels/main_screen/UIMainUI.h"

namespace Zantor {

int TollPayment::GetAvailablePayment(const PlayerData& payer) {
    return engine::ClampToInt(std::int64_t{std::max(0, payer.cash)} + std::max(0, payer.invest));
}

TollPayment TollPayment::Take(const std::shared_ptr<PlayerData>& payer, int owed) {
    TollPayment payment{payer, std::min(owed, GetAvailablePayment(*payer))};
    payment.goBroke = payment.amount < owed;
    auto& finance = payer->FinanceService();
    const int cash = payer->cash, fromCash = std::min(cash, payment.amount);
    if (payment.amount > fromCash) finance.UpdateInvest(fromCash - payment.amount);
    if (fromCash > 0) {
        const auto deferred = finance.DeferCashPresentation();
        finance.SubCash(fromCash);
        payment.cashBalanceChanges.push_back({payer, cash, payer->cash});
    }
    if (payment.amount > 0) payment.traders.push_back(payer);
    return payment;
}

void TollPayment::Give(const std::shared_ptr<PlayerData>& owner, int share) {
    const int cash = owner->cash;
    const auto deferred = owner->FinanceService().DeferCashPresentation();
    owner->FinanceService().AddCash(share);
    if (share > 0) engine::AddOnce(traders, owner);
    cashBalanceChanges.push_back({owner, cash, owner->cash});
}

void TollPayment::Finish() const {
    for (auto& player : traders) RoleChargeUtil::AddRentCharge(player);
}

void TollPayment::GoOn(Action onClose, PassExpenseData::AmountStep onPaid, Action onGoBroke) const {
    const Action next = [*this, onClose = std::move(onClose), onPaid = std::move(onPaid),
                         onGoBroke = std::move(onGoBroke)] {
        if (goBroke) {
            if (onGoBroke) onGoBroke();
            GameControlMgr::Instance()->BeginBankruptcy(payer);
        } else if (onPaid) {
            onPaid(amount, onClose);
        } else if (onClose) {
            onClose();
        }
    };
    auto* screen = GameUIMgr::Instance()->GetPanel<UIMainUI>();
    if (screen && screen->IsActiveAndEnabled())
        screen->PlaySettledCashChanges(cashBalanceChanges, next);
    else
        next();
}

}  // namespace Zantor
