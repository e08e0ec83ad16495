#include "ui/panels/property/UICashChange.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/scene/Scene.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "foundation/config/GameConst.h"
#include "foundation/Localization.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

ZANTOR_CLASS(GeMingItem, "GeMingItem");
ZANTOR_CLASS(UICashChange, "UICashChange");

namespace {
constexpr float Margin = 80;
}

void GeMingItem::Bind(engine::Binder& bind) {
    bind("roleIcon", roleIcon);
    bind("cashChange", cashChange);
}

void GeMingItem::Init(const UICashChangeData& data) {
    const int change = data.change;
    const std::string what = data.isInvest ? Localization::GetText("GeMingItem.text01") : "";
    cashChange->SetText(what + (change > 0 ? "+" : "") + std::to_string(change));
    cashChange->SetColor(GameConst::HexToColor(change > 0 ? "#54B556" : change < 0 ? "#DB2523" : "#CCC4AC"));
    roleIcon->SetPlayerData(data.playerData, change > 0   ? RoleSpineAnimation::Happy2
                                             : change < 0 ? RoleSpineAnimation::Sad
                                                          : RoleSpineAnimation::Idle);
}

void GeMingItem::Apply(const UICashChangeData& data) {
    if (!data.playerData || data.change == 0) return;
    auto& finance = data.playerData->FinanceService();
    data.isInvest ? finance.UpdateInvest(data.change) : finance.UpdateCash(data.change);
}

void UICashChange::Bind(engine::Binder& bind) {
    bind("title", title);
    bind("items", items);
}

void UICashChange::Show() {
    if (param->cashChanges.empty()) {
        engine::LogError("UICashChange 缺少现金变化数据");
        return CloseSelf();
    }
    title->SetText(param->title);
    engine::SceneObject& row = *items.front()->Object().Parent();
    while (items.size() < param->cashChanges.size())
        items.emplace_back(row.GetScene().Clone(items.front()->Object(), &row).Get<GeMingItem>());
    for (std::size_t i = 0; i < items.size(); ++i) {
        items[i]->Object().SetActive(i < param->cashChanges.size());
        if (i < param->cashChanges.size()) items[i]->Init(param->cashChanges[i]);
    }
    const float room = GetTransform().Size().x - 2 * Margin, need = engine::Layout::SizesOf(row, 0).preferred;
    row.GetTransform().SetLocalScale(engine::Vector3(std::min(room / need, 1.0f)));
    CloseWithDelay(DisplaySeconds);
}

void UICashChange::Answer(UICashChangeParam& last) {
    for (auto& change : last.cashChanges) GeMingItem::Apply(change);
    last.Complete();
}

}  // namespace Zantor
