/*
 * Adds up the parts of a toll and carries the payment from the payer to the one owner, through a
 * single TollPayment.
 */
#include "ui/panels/property/PassExpenseRules.h"

#include <numeric>

#include "engine/core/Rounding.h"

namespace Zantor {

int PassExpenseRules::GetTotal(const PassExpenseData& data) {
    // The 64-bit start value makes the whole sum run in 64 bits; a plain 0 would add in int and
    // could overflow before the clamp.
    return engine::ClampToInt(std::accumulate(data.Count.begin(), data.Count.end(), std::int64_t{0}));
}

TollPayment PassExpenseRules::RealGiveMoney(const PassExpenseData& data) {
    TollPayment payment = TollPayment::Take(data.GiveRole, GetTotal(data));
    // The owner gets payment.amount, not the total that was asked.
    payment.Give(data.GetRole, payment.amount);
    payment.Finish();
    return payment;
}

}  // namespace Zantor
