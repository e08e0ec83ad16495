// What the screen shows in each state of the turn.
#include "ui/panels/main_screen/UIMainUI.h"

#include <algorithm>

#include "foundation/panels/UIPanelMgr.h"
#include "game/model/PlayerData.h"
#include "ui/widgets/RoleInfoItem.h"

namespace Zantor {

ZANTOR_CLASS(UIMainUI, "UIMainUI");

void UIMainUI::Refresh() {}
void UIMainUI::PrepareForRoundEntry() {}
void UIMainUI::PrepareRoundTips() {}
void UIMainUI::RequestSwitchBackAnimationOnNextEnterRound() {}

RoleInfoItem* UIMainUI::GetRoleItem(const Player& player) const {
    const auto cards = Object().GetAllInChildren<RoleInfoItem>(true);
    const auto found = std::ranges::find_if(
        cards, [&](const RoleInfoItem* card) { return player && card->RoleId() == player->roleId; });
    return found == cards.end() ? nullptr : *found;
}

bool UIMainUI::TryGetGuideTargetRects(int guideId, engine::Ref<engine::SceneObject>& frame,
                                      engine::Ref<engine::SceneObject>& arrow) {
    return false;
}
engine::Ref<engine::SceneObject> UIMainUI::GetCardGuideButtonAnchor() {
    return nullptr;
}
engine::Ref<engine::SceneObject> UIMainUI::GetCardGuideTipsAnchor() {
    return nullptr;
}

void UIMainUI::OnSettingClick() {}
void UIMainUI::OnClickSetting() {
    UIPanelMgr::ShowSettingPanel(true);
}

}  // namespace Zantor
