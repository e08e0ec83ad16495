#include "ui/widgets/SelectRoleItem.h"

#include "engine/animation/Tween.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "foundation/assets/ResourceMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

ZANTOR_CLASS(SelectRoleItem, "SelectRoleItem");

namespace {

constexpr float SelectedScale = 4 / 3.0f;

}  // namespace

void SelectRoleItem::Init(const std::shared_ptr<PlayerData>& player, int index, bool showCardCount) {
    ResetSelection();
    playerIndex = index;
    imgRole->SetPlayerData(player);
    std::string card = GameUtil::GetRoleKitPath("player", player->roleId);
    card.insert(card.size() - std::string_view(".png").size(), "_now");
    ResourceMgr::Instance()->SetSpriteSync(card, background, &Object());
    cardCountGo->SetActive(showCardCount);
    const int held = showCardCount ? player->FinanceService().GetNormalCardCount() : 0;
    for (int i = 0; i < static_cast<int>(cardCount.size()); ++i) cardCount[i]->SetActive(i < held);
    ShowShield(false);
}

void SelectRoleItem::ShowShield(bool shown) {
    baohuzhaoGo->SetActive(shown);
}

void SelectRoleItem::SetSelected(int choosePlayerIndex) {
    const bool selected = choosePlayerIndex == playerIndex;
    selectdGo->SetActive(selected);
    if (std::exchange(_isSelected, selected) == selected) return;
    engine::Transform& figure = scaleAnimTrans->GetTransform();
    const float scale = selected ? SelectedScale : 1;
    engine::Tween::KillOn(figure);
    if (IsActiveAndEnabled())
        engine::Tween::Scale(figure, scale, 0.2).SetEase(engine::Ease::OutCubic).SetUnscaled();
    else
        figure.SetLocalScale({scale, scale, 1});
}

void SelectRoleItem::ResetSelection() {
    _isSelected = false;
    selectdGo->SetActive(false);
    engine::Tween::KillOn(scaleAnimTrans->GetTransform());
    scaleAnimTrans->GetTransform().SetLocalScale({1, 1, 1});
}

void SelectRoleItem::Bind(engine::Binder& bind) {
    bind("background", background);
    bind("imgRole", imgRole);
    bind("scaleAnimTrans", scaleAnimTrans);
    bind("selectdGo", selectdGo);
    bind("cardCountGo", cardCountGo);
    bind("cardCount", cardCount);
    bind("baohuzhaoGo", baohuzhaoGo);
}

}  // namespace Zantor
