#include "ui/panels/setup/UISwipeCardTips.h"

#include "engine/core/Clock.h"
#include "engine/core/Reset.h"
#include "engine/ui/Image.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"

namespace Zantor {
namespace {

ZANTOR_CLASS(UISwipeCardTips, "UISwipeCardTips");

constexpr double HelpAfter = 10;
constexpr std::uint64_t Never = -1;
std::uint64_t confirmedFrame = Never;
const bool reset = engine::Reset::Also([] { confirmedFrame = Never; });

}  // namespace

bool UISwipeCardTips::ConfirmedThisFrame() {
    return confirmedFrame == engine::Clock::Frame();
}

bool UISwipeCardTips::BlocksRoleSkill() {
    return ConfirmedThisFrame() || IsWaitingForRoleCard();
}

bool UISwipeCardTips::TryConsumeRoleCard(int roleId) {
    if (!BlocksRoleSkill()) return false;
    auto* panel = GameUIMgr::Instance()->GetPanel<UISwipeCardTips>();
    if (panel && panel->IsActiveAndEnabled()) panel->TakeCard(roleId);
    return true;
}

void UISwipeCardTips::Show() {
    InputHolds::AwaitRoleCard(true);
    confirmed = false;
    const RoleItem* role = param->playerData ? param->playerData->RoleConfig() : nullptr;
    if (!role || !IsValid()) return CloseSelf();
    SetSpriteSync("Assets/Arts/UI/common/swipeCardTips_" + role->icon + ".png", swipeCardImage.Get());
    StartRoutine(prompt_.PlayAboveMusic("Assets/Sounds/systems/swipeCard_useDaZhao.mp3"));
    StartRoutine(HelpWithoutCard());
}

void UISwipeCardTips::Hide() {
    InputHolds::AwaitRoleCard(false);
    prompt_.Stop();
}

// Cards get lost, and nothing else leads on from here.
engine::Routine UISwipeCardTips::HelpWithoutCard() {
    co_await engine::Seconds(HelpAfter);
    help->SetActive(true);
}

// The turn may go on without the card: nobody waits for it then.
void UISwipeCardTips::OnUpdate() {
    if (param && !IsValid()) CloseSelf();
}

void UISwipeCardTips::TakeCard(int roleId) {
    if (!param || confirmed || param->playerData->roleId != roleId) return;
    confirmed = IsValid();
    if (confirmed) confirmedFrame = engine::Clock::Frame();
    CloseSelf();
}

void UISwipeCardTips::Answer(UISwipeCardTipsParam& last) {
    if (const Action answer = confirmed ? last.onConfirmed : last.onClose) answer();
}

void UISwipeCardTips::Bind(engine::Binder& bind) {
    bind("swipeCardImage", swipeCardImage);
    bind("help", help);
    bind.Method("SwipeCard", [] {
        if (const auto player = GameControlMgr::Instance()->CurPlayerData())
            TryConsumeRoleCard(player->roleId);
    });
}

}  // namespace Zantor
