// Cards that move the piece.
#include "cards/PlayerCardService.h"
#include "foundation/CoroutineCaller.h"
#include "game/flow/GameControlMgr.h"
#include "ui/panels/cards/UseCardParam.h"

namespace Zantor {
namespace {

engine::Routine WaitUseCardLedThenClose(engine::RoutineHandle lights, std::function<void()> onClose) {
    co_await lights;
    if (onClose) onClose();
}

}  // namespace

void PlayerCardService::StartSelfForcedMove(CardType card) {
    GameControlMgr::Instance()->StartSelfForcedMoveCard(card, [this] { NotifyUseCardDoneCallback(); });
}

void PlayerCardService::RunUseCardPanelCallbacks(const std::shared_ptr<UseCardParam>& param) {
    if (!param) return;
    if (param->onShow) param->onShow();
    if (param->ledCoroutine)
        CoroutineCaller::Instance()->Call(WaitUseCardLedThenClose(param->ledCoroutine, param->onClose));
    else if (param->onClose)
        param->onClose();
}

// The square opposite, seen in the mirror of the board's side; from a corner, the corner across.
int PlayerCardService::GetSlingshotDestination(int square) {
    if (square % 9 == 0) return (square + 18) % 36;
    const bool upright = square < 9 || (square > 18 && square < 27);
    return (upright ? 27 : 45) - square;
}

}  // namespace Zantor
