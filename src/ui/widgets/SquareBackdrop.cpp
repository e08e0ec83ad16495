#include "ui/widgets/SquareBackdrop.h"

#include "engine/ui/Image.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMovementService.h"

namespace Zantor {

ZANTOR_CLASS(SquareBackdrop, "SquareBackdrop");

void SquareBackdrop::Bind(engine::Binder& bind) {
    bind("picture", picture);
}

void SquareBackdrop::OnEnabled() {
    const auto player =
        GameControlMgr::haveInstance() ? GameControlMgr::Instance()->CurPlayerData() : nullptr;
    if (!player) return;
    // He is where he has put his piece down, though the move only ends when what lay on its way was shown.
    const int square = player->MovementService().IsDestinationSettled() ? player->nextPos : player->curPos;
    GameUtil::ApplyPlotBackgroundStyle(picture.Get(), GameUtil::GetPlotBgPathById(square));
}

}  // namespace Zantor
