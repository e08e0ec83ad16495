#include "ui/panels/setup/UIBindRole.h"

#include "board_link/MessageProcessor.h"
#include "engine/animation/SkeletonGraphic.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/GameEventMgr.h"
#include "foundation/Localization.h"
#include "foundation/panels/Farewell.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "led/engine/LedMgr.h"
#include "led/engine/LedTool.h"
#include "ui/panels/setup/SelectRoleCardItem.h"
#include "ui/panels/setup/UIBindPieceParam.h"
#include "ui/panels/setup/UIRoleSkill.h"
#include "ui/panels/setup/UIRoleSkillParam.h"
#include "ui/widgets/LookAt.h"

namespace Zantor {
namespace {

ZANTOR_CLASS(UIBindRole, "UIBindRole");

}  // namespace

void UIBindRole::Show() {
    GameEventMgr::AddListener(this, &UIBindRole::OnAddPlayer);
    GameEventMgr::AddListener(this, &UIBindRole::OnDevicePlaced);
    GameEventMgr::AddListener(this, &UIBindRole::OnBindRole);
    GameEventMgr::AddListener(this, &UIBindRole::OnBatteryLevel);
    GameEventMgr::AddListener(this, &UIBindRole::OnDeviceRemoved);
    GameEventMgr::AddListener(this, &UIBindRole::OnCanceled);
    GameEventMgr::AddListener(this, &UIBindRole::OnChargeDone);

    UIRoleSkill::PreloadIntroductions();
    LedMgr::Instance()->BoardLedController().PlayBoardTwinkle_FourColor(0.5f);
    roleSelectCardItem->Init(0);
    AskForPiece();
    const int total = GameControlMgr::Instance()->GameControlData()->bindOrderDiceTotal;
    if (total >= 2 && total <= 12)
        SoundMgr::Instance()->PlaySound(
            engine::Format("Assets/Sounds/systems/UIBindDice.extra{0:D2}.mp3", total));
    LedTool::SetPcdLight(LedTool::ChargeHere);
}

void UIBindRole::Hide() {
    GameEventMgr::RemoveListener(this, &UIBindRole::OnAddPlayer);
    GameEventMgr::RemoveListener(this, &UIBindRole::OnDevicePlaced);
    GameEventMgr::RemoveListener(this, &UIBindRole::OnBindRole);
    GameEventMgr::RemoveListener(this, &UIBindRole::OnBatteryLevel);
    GameEventMgr::RemoveListener(this, &UIBindRole::OnDeviceRemoved);
    GameEventMgr::RemoveListener(this, &UIBindRole::OnCanceled);
    GameEventMgr::RemoveListener(this, &UIBindRole::OnChargeDone);
    _isRevealing = false;
}

void UIBindRole::OnLateUpdate() {
    if (!param) return;
    for (auto& figure : crowd) LookAt(figure->Object(), roleSelectCardItem->GetTransform().Position());
}

std::string UIBindRole::GetActionOrderTips(int diceTotal) {
    if (diceTotal >= 2 && diceTotal <= 12)
        return Localization::GetText(engine::Format("UIBindRole.extra{0:D2}", diceTotal + 1));
    engine::LogWarning("[UIBindRole] 无效的骰子总点数: {0}", diceTotal);
    return "";
}

// A piece that lies there already is bound now.
void UIBindRole::OnAddPlayer(const AddPlayerEvent& event) {
    if (_isRevealing || event.index != 0) return;
    roleSelectCardItem->Init(0);
    MessageProcessor::Instance()->ResumePieceChargeBinding();
}

void UIBindRole::OnDevicePlaced(const DevicePlaceChargeEvent&) {
    if (_isRevealing) return;
    title->SetText(ChargingTips());
    roleSelectCardItem->PlaceCharge();
}

void UIBindRole::OnBindRole(const BindRoleEvent& event) {
    if (!_isRevealing && event.index == 0) title->SetText(ChargingTips());
}

void UIBindRole::OnBatteryLevel(const BatteryLevelChanged& event) {
    if (_isRevealing) return;
    if (event.type != 0) return AskForPiece();  // a die lies there
    if (event.param == roleSelectCardItem->roleId) roleSelectCardItem->UpdatePowerSlide(event.power, 0);
}

void UIBindRole::OnDeviceRemoved(const DeviceRemovedChargeEvent&) {
    if (!_isRevealing && roleSelectCardItem->roleId == 0) AskForPiece();
}

// The card begins anew by itself.
void UIBindRole::OnCanceled(const PieceChargeCanceledEvent&) {
    if (!_isRevealing) AskForPiece();
}

void UIBindRole::AskForPiece() {
    roleSelectCardItem->ForgetSensed();
    title->SetText(GetActionOrderTips(GameControlMgr::Instance()->GameControlData()->bindOrderDiceTotal));
}

void UIBindRole::OnChargeDone(const PieceChargeDoneEvent& event) {
    if (_isRevealing || event.index != 0) return;
    _playerData = GameControlMgr::Instance()->PlayerMgr().GetPlayerData(0);
    const RoleItem* role = _playerData && _playerData->roleId > 0 ? _playerData->RoleConfig() : nullptr;
    if (!role || role->icon.empty())
        return engine::LogError("[UIBindRole] 无法读取已绑定棋子的角色配置。playerIndex={0}", event.index);
    _isRevealing = true;
    roleSelectCardItem->CompleteCharging(WhileShown([this, who = role->icon] {
        Farewell::ShowView(Object());
        title->SetText(BindSuccessTips());
        for (auto& rays : joy) rays->SetActive(true);
        for (auto& figure : crowd) {
            figure->Tracks().Set(0, "happy", false);
            figure->Tracks().Queue(0, "idle", true);
            // He has come out of the card: nobody stands behind the table twice.
            if (figure->Object().Name() == who) figure->Object().SetActive(false);
        }
        IntroduceRole();
    }));
}

void UIBindRole::IntroduceRole() {
    SoundMgr::Instance()->PlayRequiredRoleVoice(_playerData, RoleVoiceEvent::Start, WhileShown([this] {
                                                    auto introduction = std::make_shared<UIRoleSkillParam>();
                                                    introduction->playerData = _playerData;
                                                    introduction->onClose =
                                                        WhileShown([this] { OpenBindPiece(); });
                                                    UIRoleSkill::ShowIntroduction(introduction);
                                                }));
}

void UIBindRole::OpenBindPiece() {
    auto others = std::make_shared<UIBindPieceParam>();
    others->firstPlayerData = GameControlMgr::Instance()->PlayerMgr().GetPlayerData(0);
    others->firstCardAt = roleSelectCardItem->GetTransform().Position();
    CloseSelf();
    GameUIMgr::Instance()->ShowPanel("UIBindPiece", others);
}

void UIBindRole::Bind(engine::Binder& bind) {
    bind("roleSelectCardItem", roleSelectCardItem);
    bind("title", title);
    bind("crowd", crowd);
    trial.Bind(bind, *this);
    bind.Method("OnPlaceCharger", [this] { OnDevicePlaced({}); });
    bind("joy", joy);
}

}  // namespace Zantor
