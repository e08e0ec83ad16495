#include "ui/panels/setup/UIPieceChargeTips.h"

#include "board_link/MessageProcessor.h"
#include "engine/core/Log.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/GameEventMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil.h"
#include "game/GameUtil_Art.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerMgr.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {
namespace {

ZANTOR_CLASS(UIPieceChargeTips, "UIPieceChargeTips");

constexpr int Piece = 0;  // the type of device in the events
constexpr float InTheAir = -10, OnTheCharger = -120;
// Where a fly sleeps on each role, from her place in the template: on the frog's tongue, on the others'
// heads.
constexpr int Frog = 1;
constexpr engine::Vector2 FlySeats[] = {{-134, -302}, {0, -6}, {0, 0}, {20, -100}};

}  // namespace

void UIPieceChargeTips::Show() {
    _finishingCharge = isComplete_ = false;
    const RoleItem* role = ConfigMgr::Instance()->GetRoleItem(param->roleId);
    if (!role) {
        // There is no piece to wait for, and no way to dismiss the prompt: whoever asked goes on.
        engine::LogWarning("[UIPieceChargeTips] There is no role {0}.", param->roleId);
        isComplete_ = true;
        return CloseSelf();
    }
    GameEventMgr::AddListener(this, &UIPieceChargeTips::OnPower);
    GameEventMgr::AddListener(this, &UIPieceChargeTips::OnRemoved);
    SetSpriteSync(GameUtil::GetRoleKitPath("banner", role->id), banner.Get());
    SetSpriteSync("Assets/Arts/UI/common/piece_" + role->icon + ".png", pieceImg.Get());
    owner->SetPlayerData(GameControlMgr::Instance()->PlayerMgr().GetPlayerDataByRoleId(role->id));
    tongue->SetActive(role->id == Frog);
    for (auto& one : {fly, fleeing}) {
        engine::Transform& seat = one->GetTransform();
        seat.SetAnchoredPosition(seat.AnchoredPosition() + FlySeats[(role->id - 1) % std::size(FlySeats)]);
    }
    // The template lets him come from the edge of an ordinary screen; on a long one it is further away.
    engine::Transform& place = way->GetTransform();
    place.SetAnchoredPosition({(GetTransform().Size().x - engine::Canvas::ReferenceSize.x) / 2, 0});
    engine::Tween::MoveAnchoredX(place, 0, 0.35).SetDelay(0.15).SetEase(engine::Ease::OutCubic).SetUnscaled();
    power_.Use(powerSlider);
    ShowWaiting();
    SoundMgr::Instance()->PlaySystemVoice(SystemVoice::PleaseChargePiece);
    MessageProcessor::Instance()->ReplayCurrentChargePower();
}

void UIPieceChargeTips::Hide() {
    GameEventMgr::RemoveListener(this, &UIPieceChargeTips::OnPower);
    GameEventMgr::RemoveListener(this, &UIPieceChargeTips::OnRemoved);
    power_.Kill();
    engine::Tween::KillOn(pieceImg->Object());
}

// Closed by somebody else, it leads nowhere.
void UIPieceChargeTips::Answer(UIPieceChargeTipsParam& last) {
    if (isComplete_) last.Complete();
}

bool UIPieceChargeTips::AcceptsChargePrompt(std::optional<std::uint32_t> hardwareId) const {
    if (_finishingCharge || !param || param->roleId < 1) return false;
    return !hardwareId || static_cast<std::uint32_t>(param->roleId) == *hardwareId + 1;
}

void UIPieceChargeTips::ShowWaiting() {
    power_.Kill();
    power_.Begin();
    powerSlider->SetValue(0);
    state1->SetActive(true);
    state2->SetActive(false);
    asleep->SetActive(true);
    fleeing->SetActive(false);
    owner->Play(RoleSpineAnimation::Sad);
    owner->Play("eyes_closed", true, 1, 1);

    engine::Transform& piece = pieceImg->GetTransform();
    engine::Tween::KillOn(pieceImg->Object());
    piece.SetAnchoredPosition({0, InTheAir});
    engine::Tween::MoveAnchoredY(piece, OnTheCharger, 0.5)
        .SetEase(engine::Ease::Linear)
        .SetLoops(-1, engine::Loops::BackAndForth)
        .SetUnscaled();
}

void UIPieceChargeTips::ShowChargingProgress() {
    if (state2->IsActiveSelf()) return;
    state1->SetActive(false);
    state2->SetActive(true);
    asleep->SetActive(false);
    fleeing->SetActive(true);
    engine::Tween::KillOn(pieceImg->Object());
    pieceImg->GetTransform().SetAnchoredPosition({0, OnTheCharger});

    // As soon as power flows he stands on end.
    owner->Play(RoleSpineAnimation::Idle);
    owner->Play("eyes_wide", true, 1, 1);
    engine::Transform& figure = owner->GetTransform();
    const engine::Vector3 size = figure.LocalScale();
    figure.SetLocalScale(size * engine::Vector3(1.1f, 0.8f, 1));
    engine::Tween::Scale(figure, size, 0.4).SetEase(engine::Ease::OutBack).SetUnscaled();
}

void UIPieceChargeTips::OnPower(const BatteryLevelChanged& event) {
    if (event.type != Piece || event.param != param->roleId || event.power == BatteryPowerSlider::NoReading ||
        _finishingCharge)
        return;
    ShowChargingProgress();
    GameUtil::IsBatteryPowerMax(event.power) ? CompleteCharging() : power_.Update(event.power);
}

void UIPieceChargeTips::CompleteCharging() {
    _finishingCharge = true;
    owner->StopAll();
    owner->Play(RoleSpineAnimation::Happy2);
    power_.Complete(0.6f, 0.2f, [this] {
        isComplete_ = true;
        CloseSelf();
    });
}

void UIPieceChargeTips::OnRemoved(const DeviceRemovedChargeEvent& event) {
    if (event.type == Piece && event.param == param->roleId && !_finishingCharge) ShowWaiting();
}

void UIPieceChargeTips::Bind(engine::Binder& bind) {
    bind("pieceImg", pieceImg);
    bind("powerSlider", powerSlider);
    bind("state1", state1);
    bind("state2", state2);
    bind("asleep", asleep);
    bind("tongue", tongue);
    bind("fly", fly);
    bind("fleeing", fleeing);
    bind("owner", owner);
    bind("way", way);
    bind("banner", banner);
}

}  // namespace Zantor
