// Money that comes or goes, charges, misfortune.
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "ui/panels/main_screen/UICashChangeData.h"
#include "ui/panels/main_screen/UIMainUI.h"

namespace Zantor {

bool UIMainUI::CanPresentCashChanges() {
    return true;
}

void UIMainUI::PlayCashChangesAnim(const std::vector<UICashChangeData>& changes) {
    for (const UICashChangeData& change : changes) {
        if (!change.playerData || change.change == 0) continue;
        auto& finance = change.playerData->FinanceService();
        if (change.isInvest)
            finance.UpdateInvest(change.change);
        else
            finance.UpdateCash(change.change);
    }
}

void UIMainUI::PlaySettledCashChanges(const std::vector<CashBalanceChange>& changes, Action onComplete) {
    if (onComplete) onComplete();
}

void UIMainUI::PlaySkillChargeRewardAnim(const Player& player, int from, int to, int limit,
                                         Action onComplete) {
    if (onComplete) onComplete();
}

bool UIMainUI::TryPlayMisfortuneTransfer(const Player& giver, const Player& receiver, Action onComplete) {
    return false;
}

}  // namespace Zantor
