#include "ui/widgets/SquareBackdrop.h"

#include "engine/ui/Image.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/PlayerData.h"

namespace Zantor {

ZANTOR_CLASS(SquareBackdrop, "SquareBackdrop");

void SquareBackdrop::Bind(engine::Binder& bind) {
    bind("picture", picture);
}

void SquareBackdrop::OnEnabled() {
    const auto player =
        GameControlMgr::haveInstance() ? GameControlMgr::Instance()->CurPlayerData() : nullptr;
    if (player)
        GameUtil::ApplyPlotBackgroundStyle(picture.Get(), GameUtil::GetPlotBgPathById(player->curPos));
}

}  // namespace Zantor
