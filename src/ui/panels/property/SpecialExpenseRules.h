// The toll of the special street, one stop for each of its squares. "UISpecialExpense"
#pragma once
#include "ui/panels/property/TollPayment.h"
#include "ui/panels/property/UISpecialExpenseParam.h"

namespace Zantor::SpecialExpenseRules {

using Entries = std::vector<SpecialPlotExpenseEntry>;

// In the order in which they lie ahead of the payer. What an owner receives is spread over his squares by
// their rents; a square that charges nothing says why.
Entries BuildSpecialPlotEntries(const UISpecialExpenseParam& param);
std::string GetNoChargeReason(const std::shared_ptr<PlotData>& plot, const std::shared_ptr<PlayerData>& owner,
                              const std::shared_ptr<PlayerData>& payer);
int GetTotalChargeAmount(const Entries& entries);

// The owners are paid in the order of the stops until the money ends. Nothing moves where no stop charges,
// and the opener hears of no payment then.
TollPayment RealGiveMoney(const std::shared_ptr<PlayerData>& payer, const Entries& entries);
void TellOpener(const UISpecialExpenseParam& param, const TollPayment& payment);
// When the panel has closed.
void Close(const UISpecialExpenseParam& param, const TollPayment& payment);

// --- Nothing in the game calls this.

// The squares that charge by their numbers, each with all of its rent.
Entries BuildExpenseEntries(const UISpecialExpenseParam& param);

}  // namespace Zantor::SpecialExpenseRules
