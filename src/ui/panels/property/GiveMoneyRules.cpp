/*
 * Moves money between two players and then decides, from what was really paid, whether the giver
 * goes bankrupt or the opener is answered.
 */
#include "ui/panels/property/GiveMoneyRules.h"

#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerMovementService.h"

namespace Zantor {

GiveMoneyRules::Payment GiveMoneyRules::RealGiveMoney(const UIGiveMoneyParam& param) {
    const int paid =
        PlayerMovementService::TransferAvailableCashAndInvest(param.GiveRole, param.GetRole, param.Count);
    // Asked for 500 and able to pay 300, he is broke; paying exactly 500 he isn't.
    return {paid, paid < param.Count};
}

void GiveMoneyRules::Close(const UIGiveMoneyParam& param, const Payment& payment) {
    if (payment.goBroke) {
        // The opener hears of it before the bankruptcy begins.
        if (param.OnGoBroke) param.OnGoBroke();
        GameControlMgr::Instance()->BeginBankruptcy(param.GiveRole);
    } else if (param.OnClose) {
        param.OnClose();
    }
}

}  // namespace Zantor
