// A toll on its way from the payer to the owners: cash first, then the investment, and no more than there is.
// Who can't pay it all goes broke afterwards.
#pragma once
#include "game/model/PanelRecords.h"

namespace Zantor {

struct TollPayment {
    std::shared_ptr<PlayerData> payer;
    int amount = 0;  // what was paid
    bool goBroke = false;
    std::vector<CashBalanceChange> cashBalanceChanges;  // for the main screen to show, in this order

    static int GetAvailablePayment(const PlayerData& payer);

    static TollPayment Take(const std::shared_ptr<PlayerData>& payer, int owed);
    void Give(const std::shared_ptr<PlayerData>& owner, int share);

    // How the game goes on when the payment was shown: in bankruptcy, or with what the opener asked for.
    void GoOn(const Action& onClose, const PassExpenseData::AmountStep& onPaid,
              const Action& onGoBroke) const;
};

}  // namespace Zantor
