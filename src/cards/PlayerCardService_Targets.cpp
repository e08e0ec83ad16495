// Cards that take from another player. Until they have their effects, they are used up for nothing.
#include "cards/PlayerCardService.h"

namespace Zantor {

PlayerCardService::Players PlayerCardService::GetForwardSixPlotPlayers(const Plots& plots,
                                                                       const PlayerTest& test) const {
    return {};
}
void PlayerCardService::ShowForwardRoleCardSelect(CardType card, PlayerTest test,
                                                  std::function<void(const PlayerPtr&)> onConfirm) {
    UseCardDone();
}
void PlayerCardService::StartForwardRoleConfirmEffect(Routine effect, Action onStarted) {
    if (onStarted) onStarted();
}

void PlayerCardService::QiangQian() {
    UseCardDone();
}
void PlayerCardService::RobCash(const PlayerPtr& target) {}
void PlayerCardService::QiangJie() {
    UseCardDone();
}
void PlayerCardService::QiangJie(const PlayerPtr& target) {}
void PlayerCardService::HeiKe() {
    UseCardDone();
}
void PlayerCardService::HeiKe(const PlayerPtr& target) {}
void PlayerCardService::QiangKa() {
    UseCardDone();
}
void PlayerCardService::QiangCard(const PlayerPtr& target) {}
void PlayerCardService::Devil() {
    UseCardDone();
}
void PlayerCardService::Silence() {
    UseCardDone();
}

// The hail comes with the events.
void PlayerCardService::Freeze() {
    UseCardDone();
}

}  // namespace Zantor
