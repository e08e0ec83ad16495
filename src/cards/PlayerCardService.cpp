// A use, from the main screen to its end. Until cards have their effects, it ends at once.
#include "cards/PlayerCardService.h"

#include "foundation/GameEventMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"

namespace Zantor {

void PlayerCardService::UseCardFromMainUI(const CardItem* card, Action onUseDone) {
    _pendingUseCardDoneCallback = std::move(onUseDone);
    NotifyUseCardDoneCallback();
}

void PlayerCardService::UseCardDone() {
    const bool answers = _pendingUseCardDoneCallback != nullptr;
    GameEventMgr::BroadcastNow(PlayerBuffChangedEvent(0));
    NotifyUseCardDoneCallback();
    auto& control = *GameControlMgr::Instance();
    if (answers && control.GetCurrentState() != PlayGameProcedure::UseCardDone) return;
    control.ChangeGameState(PlayGameProcedure::WaitUsePropOrThrowDice);
}

void PlayerCardService::NotifyUseCardDoneCallback() {
    CardUseVoiceRequested = _isResolvingCard = false;
    if (Action done = std::exchange(_pendingUseCardDoneCallback, nullptr)) done();
}

void PlayerCardService::FinishCardUseWithAfterEffect(engine::Routine afterEffect) {
    UseCardDone();
}

bool PlayerCardService::ShouldSkipUseCardPresentation(int cardId) {
    return cardId == 4 || cardId == 14 || cardId == 30 || cardId == 38 || cardId == 44 || cardId == 1002;
}

}  // namespace Zantor
