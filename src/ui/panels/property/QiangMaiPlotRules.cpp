#include "ui/panels/property/QiangMaiPlotRules.h"

#include <algorithm>

#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/RoleChargeUtil.h"

namespace Zantor {

int QiangMaiPlotRules::GetPayment(const UIQiangMaiPlotParam& param) {
    if (!param.payCostInPanel || !param.buyPlayer || !param.sellPlayer) return 0;
    return std::clamp(param.cost, 0, std::max(0, param.buyPlayer->cash));
}

void QiangMaiPlotRules::Pay(const UIQiangMaiPlotParam& param) {
    const int pay = GetPayment(param);
    if (pay <= 0) return;
    param.buyPlayer->FinanceService().SubCash(pay);
    param.sellPlayer->FinanceService().AddCash(pay);
    for (auto& player : {param.buyPlayer, param.sellPlayer}) RoleChargeUtil::AddCashTransactionCharge(player);
}

}  // namespace Zantor
