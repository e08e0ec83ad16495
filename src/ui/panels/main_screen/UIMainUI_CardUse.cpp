// The board's buttons, and the use of cards.
#include "game/flow/GameControlMgr.h"
#include "ui/panels/main_screen/UIMainUI.h"
#include "ui/panels/setup/UIRoleSkill.h"
#include "ui/panels/setup/UISwipeCardTips.h"

namespace Zantor {

void UIMainUI::SyncCardButtonLeds() {}
bool UIMainUI::CanUseSelectedCardInGuide() const {
    return false;
}
void UIMainUI::HandleCardGuideButton(int buttons) {}

void UIMainUI::PickUpDice() {
    auto& control = *GameControlMgr::Instance();
    const PlayGameProcedure state = control.GetCurrentState();
    if (state != PlayGameProcedure::WaitUsePropOrThrowDice && state != PlayGameProcedure::InPrison) return;
    if (UISwipeCardTips::IsWaitingForRoleCard() || UIRoleSkill::IsRoundInputBlocked()) return;
    control.ChangeGameState(PlayGameProcedure::PickUpDices);
}

bool UIMainUI::TryUseBotCard(int cardId) {
    return false;
}

bool UIMainUI::BotPresentationBusy() const {
    return UIRoleSkill::IsRoundInputBlocked() || UISwipeCardTips::IsWaitingForRoleCard();
}

}  // namespace Zantor
