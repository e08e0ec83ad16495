#include "game/model/PlayerMovementService.h"

#include "game/flow/GameControlMgr.h"

namespace Zantor {

void PlayerMovementService::ChangeToWaitMovePieceAfterPassCardShop() {
    GameControlMgr::Instance()->ChangeGameState(PlayGameProcedure::WaitMovePiece);
}

}  // namespace Zantor
