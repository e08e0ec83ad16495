#include "ui/widgets/GetRoleItem.h"

#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/config/GameConst.h"
#include "game/model/PlayerData.h"
#include "ui/widgets/MoneyCounter.h"

namespace Zantor {

ZANTOR_CLASS(GetRoleItem, "GetRoleItem");

namespace {
constexpr engine::Vector2 CashInTargetAnchoredPosition{0, -105};
}

void GetRoleItem::Bind(engine::Binder& bind) {
    bind("roleIcon", roleIcon);
    bind("count", count);
    bind.Optional("cashIcon", cashIcon);
}

void GetRoleItem::Init(const std::shared_ptr<PlayerData>& player, int value) {
    const RoleItem* role = player->RoleConfig();
    ResourceMgr::Instance()->SetSpriteSync(
        "Assets/Arts/UI/common/role_head_" + (role ? role->icon : "") + ".png", roleIcon, &Object());
    count->Show(value);
    ShowValue(value);
}

void GetRoleItem::ShowValue(int value) {
    value_ = value;
    count->Number()->SetColor(GameConst::HexToColor(value < 0 ? "#B82500" : "#7F7454"));
    if (cashIcon) cashIcon->Object().SetActive(value != 0);
}

engine::Tween GetRoleItem::PlayCashIn(engine::Vector3 from, int amount, float seconds) {
    ShowValue(value_ + amount);
    count->CountTo(value_, seconds);
    if (!cashIcon) return {};
    engine::Transform& coin = cashIcon->GetTransform();
    engine::Tween::KillOn(coin);
    cashIcon->Object().SetActive(true);
    coin.SetPosition(from);
    return engine::Tween::MoveAnchored(coin, CashInTargetAnchoredPosition, seconds);
}

}  // namespace Zantor
