#include "ui/panels/property/UIGoBroke.h"

#include "engine/ui/Text.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/Localization.h"
#include "foundation/sound/SoundMgr.h"
#include "game/model/PlayerData.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

ZANTOR_CLASS(UIGoBroke, "UIGoBroke");

void UIGoBroke::Bind(engine::Binder& bind) {
    bind("desc", desc);
    bind("roleSpine", roleSpine);
}

void UIGoBroke::Show() {
    if (!param->playerData) return CloseSelf();
    roleSpine->SetPlayerData(param->playerData, RoleSpineAnimation::Sad);
    const RoleItem* role = param->playerData->RoleConfig();
    desc->SetText(Localization::GetText("UIGoBroke.text01", role ? role->LocalizedName() : ""));
    SoundMgr::Instance()->PlayRequiredRoleVoice(param->playerData, RoleVoiceEvent::Bankruptcy);
    StartRoutine(CloseAfterAWhile());
}

// In real time: a paused game goes on without him, too.
engine::Routine UIGoBroke::CloseAfterAWhile() {
    co_await engine::RealSeconds(DisplaySeconds);
    CloseSelf();
}

}  // namespace Zantor
