#include "ui/widgets/SelectObjectItem.h"

#include "engine/core/Log.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"

namespace Zantor {

ZANTOR_CLASS(SelectObjectItem, "SelectObjectItem");

void SelectObjectItem::Init(int seat, Selected selected) {
    index = seat;
    selectPot = false;
    onSelect = std::move(selected);
    const auto player = GameControlMgr::Instance()->PlayerMgr().GetPlayerData(seat);
    const RoleItem* role = player ? player->RoleConfig() : nullptr;
    if (role) Show(GameUtil::GetRoleIconPathById(player->roleId), role->LocalizedName());
}

void SelectObjectItem::InitPlot(int position, Selected selected) {
    index = position;
    selectPot = true;
    onSelect = std::move(selected);
    const PlotItem* square = ConfigMgr::Instance()->GetPlotItem(position);
    Show(GameUtil::GetCommonIconPathByIconName("plot"), square ? square->LocalizedName() : "");
}

void SelectObjectItem::Show(const std::string& picture, const std::string& caption) {
    ResourceMgr::Instance()->SetSpriteSync(picture, icon, &Object());
    name->SetText(caption);
}

void SelectObjectItem::OnClickSelect() {
    engine::LogInfo(selectPot ? "选择了地块{0}" : "选择了玩家{0}", index);
    if (onSelect) onSelect(index);
    GameUIMgr::Instance()->ClosePanel("UISelectObject");
}

void SelectObjectItem::Bind(engine::Binder& bind) {
    bind("icon", icon);
    bind("name", name);
    bind.Method("OnClickSelect", [this] { OnClickSelect(); });
}

}  // namespace Zantor
