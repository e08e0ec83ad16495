// The dice. Without them every animation has ended at once.
#include "ui/panels/main_screen/UIMainUI.h"

namespace Zantor {

void UIMainUI::SetDiceAnimationContext(const std::string& context) {}
void UIMainUI::PlayDiceReleasedAnimation() {}

void UIMainUI::PlayDiceStoppingAnimation(Action onComplete) {
    if (onComplete) onComplete();
}

void UIMainUI::QuickStopDiceStoppingAnimation(Action onComplete) {
    PlayDiceStoppingAnimation(std::move(onComplete));
}

void UIMainUI::CancelDiceStoppingAnimation() {}
void UIMainUI::ResetDiceAnimationForRetry() {}
bool UIMainUI::HandlesDiceAnimationAudio() const {
    return false;
}

}  // namespace Zantor
