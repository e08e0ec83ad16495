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
    std::vector<std::shared_ptr<PlayerData>> traders;   // who has paid or got something, each once

    static int GetAvailablePayment(const PlayerData& payer);

    static TollPayment Take(const std::shared_ptr<PlayerData>& payer, int owed);
    void Give(const std::shared_ptr<PlayerData>& owner, int share);
    // When all the money has moved: it charges the traders' skills, which saves the game.
    void Finish() const;

    // When the panel has closed: the main screen shows the money once more, and the game goes on, in
    // bankruptcy or with what the opener asked for.
    void GoOn(Action onClose, PassExpenseData::AmountStep onPaid, Action onGoBroke) const;
};

}  // namespace Zantor
