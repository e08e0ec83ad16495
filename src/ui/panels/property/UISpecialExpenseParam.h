// What a player pays for the special squares of a street.
#pragma once
#include "foundation/panels/PanelParam.h"
#include "game/model/PanelRecords.h"

namespace Zantor {

struct UISpecialExpenseParam : PanelParam {
    std::shared_ptr<PlayerData> GiveRole;
    std::vector<SpecialExpenseReceiver> Receivers;        // those who charge
    std::vector<std::shared_ptr<PlotData>> SpecialPlots;  // clockwise from the payer's square
    bool FreePassActive = false;
    bool ArrivalInteractionCompleted = false;  // the first square was dealt with before
    int RoleChargeAmountBeforePassive = 0;

    Action OnClose;
    Action OnGoBroke;  // before the payer's bankruptcy starts
    Action OnPaySuccess;
    std::function<void(int amount)> OnPaySuccessWithAmount;
    PassExpenseData::AmountStep OnPaySuccessWithAmountAndContinue;  // the close waits for its continuation

    void Complete() override { Run(OnClose); }
};

}  // namespace Zantor
