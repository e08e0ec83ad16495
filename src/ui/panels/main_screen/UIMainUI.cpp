// What the screen shows in each state of the turn.
#include "ui/panels/main_screen/UIMainUI.h"

#include "foundation/panels/UIPanelMgr.h"
#include "ui/widgets/RoleInfoItem.h"

namespace Zantor {

ZANTOR_CLASS(UIMainUI, "UIMainUI");

void UIMainUI::Refresh() {}
void UIMainUI::PrepareForRoundEntry() {}
void UIMainUI::PrepareRoundTips() {}
void UIMainUI::RequestSwitchBackAnimationOnNextEnterRound() {}

RoleInfoItem* UIMainUI::GetRoleItem(const Player& player) const {
    return nullptr;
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
