// The board's buttons, and the use of cards.
#include "game/flow/GameControlMgr.h"
#include "ui/panels/main_screen/CardUseRules.h"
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

// Until the card flies across the screen, it takes effect at once.
bool UIMainUI::TryUseBotCard(int cardId) {
    if (!CardUseRules::TakeFromHand(cardId)) return false;
    CardUseRules::TakeEffect(cardId, nullptr);
    return true;
}

bool UIMainUI::BotPresentationBusy() const {
    return UIRoleSkill::IsRoundInputBlocked() || UISwipeCardTips::IsWaitingForRoleCard();
}

}  // namespace Zantor
