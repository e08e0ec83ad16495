#include "ui/widgets/SpecailPlotItem.h"

#include "engine/ui/Image.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/config/ConfigRecords.h"
#include "game/GameUtil_Art.h"

namespace Zantor {

ZANTOR_CLASS(SpecailPlotItem, "SpecailPlotItem");

void SpecailPlotItem::Bind(engine::Binder& bind) {
    bind("plotImage", plotImage);
    bind("roleBg", roleBg);
    bind("roleIcon", roleIcon);
    bind("glow", glow);
}

void SpecailPlotItem::Init(const PlotData& plot) {
    const auto show = [this](const engine::Ref<engine::Image>& image, const std::string& name) {
        ResourceMgr::Instance()->SetSpriteSync(GameUtil::GetCommonIconPathByIconName(name), image, &Object());
    };
    const RoleItem* owner = plot.owner > 0 ? ConfigMgr::Instance()->GetRoleItem(plot.owner) : nullptr;
    show(plotImage, (owner ? "specialPlot_" : "specialPlot_grey_") + std::to_string(plot.id));
    roleBg->SetActive(owner != nullptr);
    if (!owner) return;
    show(roleIcon, "role_head_" + owner->icon);
    // Long ears and a cap make these two heads smaller than the others.
    const float scale = owner->icon == "haiketu" || owner->icon == "dandanya" ? 1.1f : 1;
    roleIcon->GetTransform().SetLocalScale({scale, scale, 1});
}

}  // namespace Zantor
