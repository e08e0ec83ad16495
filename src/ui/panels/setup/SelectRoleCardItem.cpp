#include "ui/panels/setup/SelectRoleCardItem.h"

#include <cmath>
#include <string_view>

#include "engine/animation/SkeletonGraphic.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/config/GameConst.h"
#include "foundation/GameEventMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"

namespace Zantor {
namespace {

ZANTOR_CLASS(SelectRoleCardItem, "SelectRoleCardItem");

constexpr int SensedPower = 40;  // what is shown until the piece has told its own
constexpr float SensedSeconds = 6;

// How each role celebrates, and how large, so that it stands on the card's name.
struct Celebration {
    std::string_view icon;
    const char* file;
    const char* animation;
    float scale;
};
constexpr Celebration Celebrations[] = {
    {"tiaotiaowa", "tiaotiaowa_vA_4s/frog_celebrate", "celebrate", 0.53f},
    {"dandanya", "dandanya_vB_4s/bomb_juggle", "bomb_juggle", 0.44f},
    {"fengzhangyu", "fengzhangyu/octopus_victory", "victory_loop", 0.36f},
    {"haiketu", "haiketu/hacker_celebrate", "celebrate", 0.6f},
};

}  // namespace

void SelectRoleCardItem::OnCreated() {
    power_.Use(state2_slider);
    pieceHome_ = state1_piece->GetTransform().AnchoredPosition();
    clothHome_ = cloth->GetTransform().AnchoredPosition();
}

void SelectRoleCardItem::OnEnabled() {
    GameEventMgr::AddListener(this, &SelectRoleCardItem::OnAddPlayer);
    GameEventMgr::AddListener(this, &SelectRoleCardItem::OnBindRole);
    GameEventMgr::AddListener(this, &SelectRoleCardItem::OnChargeDone);
    GameEventMgr::AddListener(this, &SelectRoleCardItem::OnChargeCanceled);
    GameEventMgr::AddListener(this, &SelectRoleCardItem::OnRemovePlayer);
}

void SelectRoleCardItem::OnDisabled() {
    GameEventMgr::RemoveListener(this, &SelectRoleCardItem::OnAddPlayer);
    GameEventMgr::RemoveListener(this, &SelectRoleCardItem::OnBindRole);
    GameEventMgr::RemoveListener(this, &SelectRoleCardItem::OnChargeDone);
    GameEventMgr::RemoveListener(this, &SelectRoleCardItem::OnChargeCanceled);
    GameEventMgr::RemoveListener(this, &SelectRoleCardItem::OnRemovePlayer);
    _chargeCompletionCallbacks.clear();
    _chargeCompletionPending = false;
    power_.Kill();
}

void SelectRoleCardItem::Init(int seat) {
    index = seat;
    roleId = 0;
    power_.Kill();
    power_.Begin();
    _chargeCompletionCallbacks.clear();
    _hasRealPower = _chargeCompletionPending = _chargePresentationComplete = false;
    state2_slider->SetValue(0);
    Show(Look::Waiting);

    engine::Tween::KillOn(*state1_piece);
    engine::Transform& piece = state1_piece->GetTransform();
    piece.SetAnchoredPosition(pieceHome_ + engine::Vector2(0, 70));
    engine::Tween::MoveAnchoredY(piece, pieceHome_.y - 20, 1)
        .SetEase(engine::Ease::Linear)
        .SetLoops(-1, engine::Loops::BackAndForth);
}

void SelectRoleCardItem::Show(Look look) {
    state1->SetActive(look == Look::Waiting);
    state2->SetActive(look == Look::Charging);
    state3->SetActive(look == Look::Bound);
}

// --- Charging.

void SelectRoleCardItem::PlaceCharge() {
    if (state2->IsActiveSelf() || _hasRealPower) return;
    Show(Look::Charging);
    UpdatePowerSlide(SensedPower, SensedSeconds);
}

void SelectRoleCardItem::ForgetSensed() {
    if (state2->IsActiveSelf() && !_hasRealPower && !_chargeCompletionPending) Init(index);
}

void SelectRoleCardItem::UpdatePowerSlide(int power, float seconds) {
    if (!_chargeCompletionPending && !_chargePresentationComplete)
        power_.Update(power, seconds, _hasRealPower);
}

void SelectRoleCardItem::CompleteCharging(Action onComplete) {
    if (_chargePresentationComplete) {
        if (onComplete) onComplete();
        return;
    }
    if (onComplete) _chargeCompletionCallbacks.push_back(std::move(onComplete));
    if (std::exchange(_chargeCompletionPending, true)) return;
    Show(Look::Charging);
    power_.Complete(0.35f, 0.15f, [this] {
        _chargeCompletionPending = false;
        _chargePresentationComplete = true;
        Show(Look::Bound);
        Unveil();
        for (const Action& callback : std::exchange(_chargeCompletionCallbacks, {})) callback();
    });
}

// He bursts out, and the cloth flies away.
void SelectRoleCardItem::Unveil() {
    engine::Transform& figure = celebration->GetTransform();
    const engine::Vector3 size = figure.LocalScale();
    figure.SetLocalScale(size * engine::Vector3(1.12f, 0.86f, 1));
    engine::Tween::Scale(figure, size, 0.45).SetEase(engine::Ease::OutBack).SetUnscaled();

    cloth->SetActive(true);
    engine::Transform& place = cloth->GetTransform();
    auto& veil = cloth->GetOrAdd<engine::CanvasGroup>();
    place.SetAnchoredPosition(clothHome_);
    place.SetLocalRotation({1, 0, 0, 0});
    veil.SetAlpha(1);
    engine::Tween::MoveAnchored(place, clothHome_ + engine::Vector2(120, 220), 0.5).SetUnscaled();
    engine::Tween::Rotate(place, -60.0f, 0.5).SetUnscaled();
    engine::Tween::Of<&engine::CanvasGroup::Alpha, &engine::CanvasGroup::SetAlpha>(veil, 0.0f, 0.5)
        .SetUnscaled()
        .OnComplete([cloth = cloth] { cloth->SetActive(false); });
}

// --- What happens to this seat, and to the others.

void SelectRoleCardItem::ShowAsOther(int seat) {
    Show(index < seat ? Look::Bound : Look::None);
}

void SelectRoleCardItem::OnAddPlayer(const AddPlayerEvent& event) {
    if (_chargeCompletionPending) return;
    event.index == index ? Show(Look::Waiting) : ShowAsOther(event.index);
}

void SelectRoleCardItem::OnBindRole(const BindRoleEvent& event) {
    event.index == index ? ShowCharging(event.roleId, event.initPower) : ShowAsOther(event.index);
}

void SelectRoleCardItem::ShowCharging(int role, int power) {
    roleId = role;
    ApplyRoleInfo(GameControlMgr::Instance()->PlayerMgr().GetPlayerDataByRoleId(roleId));
    if (!std::exchange(_hasRealPower, true)) power_.Begin();
    UpdatePowerSlide(power, 0);
    Show(Look::Charging);
}

void SelectRoleCardItem::OnChargeDone(const PieceChargeDoneEvent& event) {
    constexpr int LastSeat = 3;
    if (event.index == index) return CompleteCharging();
    if (!_chargeCompletionPending) ShowAsOther(event.index == LastSeat ? LastSeat + 1 : event.index);
}

void SelectRoleCardItem::OnChargeCanceled(const PieceChargeCanceledEvent& event) {
    if (event.index == index) Init(index);
}

void SelectRoleCardItem::OnRemovePlayer(const RemovePlayer& event) {
    if (event.index == index) Init(index);
    if (event.index + 1 == index) Object().SetActive(false);
}

// --- Who it is.

void SelectRoleCardItem::ShowBoundPlayer(const std::shared_ptr<PlayerData>& player) {
    if (!player || player->roleId <= 0) return;
    index = player->index;
    roleId = player->roleId;
    power_.Kill();
    _chargeCompletionCallbacks.clear();
    _chargeCompletionPending = false;
    _chargePresentationComplete = true;
    state2_slider->SetValue(1);
    ApplyRoleInfo(player);
    Show(Look::Bound);
}

void SelectRoleCardItem::ApplyRoleInfo(const std::shared_ptr<PlayerData>& player) {
    const RoleItem* role = player && player->roleId > 0 ? player->RoleConfig() : nullptr;
    if (!role) return;
    roleBgIcon->SetSprite(
        engine::Catalogue::Load<engine::Sprite>(GameUtil::GetSelectRoleBgIconPathById(role->id)).Result());
    roleName->SetText(role->LocalizedName());
    roleName->SetColor(GameConst::PlayerTexColors.at(role->id - 1));
    roleDesc->SetText(role->LocalizedDesc());

    const auto found = std::ranges::find(Celebrations, role->icon, &Celebration::icon);
    if (found == std::end(Celebrations))
        return engine::LogWarning("[选角色] 未配置庆祝动画：{0}", role->icon);
    const std::string address =
        std::string("Assets/Arts/Animation/Spine/roleWin/") + found->file + "_SkeletonData.asset";
    const auto data = engine::Catalogue::Load<engine::SkeletonData>(address).Result();
    if (!data) return engine::LogWarning("[选角色] 庆祝动画加载失败：{0}", address);
    celebration->SetData(data);
    celebration->Initialize();
    celebration->GetTransform().SetLocalScale(engine::Vector3(found->scale));
    // By the clock: he goes on when another panel shows him.
    if (const auto dance = celebration->Tracks().Set(0, found->animation, true))
        dance->SetTrackTime(std::fmod(static_cast<float>(engine::Clock::Time()), dance->Length()));
}

void SelectRoleCardItem::Bind(engine::Binder& bind) {
    bind("state1", state1);
    bind("state2", state2);
    bind("state3", state3);
    bind("state1_piece", state1_piece);
    bind("state2_slider", state2_slider);
    bind("celebration", celebration);
    bind("roleBgIcon", roleBgIcon);
    bind("roleName", roleName);
    bind("roleDesc", roleDesc);
    bind("cloth", cloth);
}

}  // namespace Zantor
