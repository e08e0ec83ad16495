// Money that one player takes from another: from the cash, then from the investment, and no more than there
// is. "UIGiveMoney"
#pragma once
#include "ui/panels/property/UIGiveMoneyParam.h"

namespace Zantor::GiveMoneyRules {

struct Payment {
    int amount = 0;  // what was paid
    bool goBroke = false;
};

Payment RealGiveMoney(const UIGiveMoneyParam& param);
// When the panel has closed. Who couldn't pay it all is out of the game, and the opener isn't answered.
void Close(const UIGiveMoneyParam& param, const Payment& payment);

}  // namespace Zantor::GiveMoneyRules
