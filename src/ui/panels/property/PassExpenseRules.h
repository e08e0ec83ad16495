// An ordinary toll: the payer pays one owner. "UIPassExpense"
#pragma once
#include "ui/panels/property/TollPayment.h"

namespace Zantor::PassExpenseRules {

int GetTotal(const PassExpenseData& data);
TollPayment RealGiveMoney(const PassExpenseData& data);

}  // namespace Zantor::PassExpenseRules
