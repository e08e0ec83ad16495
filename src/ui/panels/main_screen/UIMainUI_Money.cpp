// Money that comes or goes, charges, misfortune.
#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/ui/Canvas.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/model/PanelRecords.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "ui/panels/main_screen/MisfortuneMarkers.h"
#include "ui/panels/main_screen/UICashChangeData.h"
#include "ui/panels/main_screen/UIMainUI.h"
#include "ui/widgets/RoleInfoItem.h"

namespace Zantor {
namespace {

// Counted from the last check that still saw the banner, on the unscaled clock, so a change of
// time scale doesn't stretch it.
constexpr double DelayAfterBanner = 0.3;
// Sorting orders fall into blocks of this size. Integer division finds the base of a block: 2350 /
// 1000 * 1000 is 2000.
constexpr int DepthBand = 1000;

}  // namespace

// More than a query: it stores the reason for a refusal and moves the time from which changes may
// be shown. It has to be asked again until it agrees.
bool UIMainUI::CanPresentCashChanges() {
    const auto blocked = [this](std::string reason) {
        CashPresentationBlockReason = std::move(reason);
        return false;
    };
    auto& panels = *GameUIMgr::Instance();
    if (!IsActiveAndEnabled() || !rolesParents->IsActiveInHierarchy() || _switchBackAnimationPlaying)
        return blocked("main UI hidden or opening");
    // A check at 10.0 while the banner is up puts the earliest moment at 10.3, and later checks
    // push it further. The time must be set here, because once the banner has gone nothing in this
    // method tells when it went.
    if (panels.IsActive("UIEnterRoundTips")) {
        _cashPresentationReadyAt = engine::Clock::UnscaledTime() + DelayAfterBanner;
        return blocked("UIEnterRoundTips");
    }
    if (engine::Clock::UnscaledTime() < _cashPresentationReadyAt) return blocked("post-transition delay");

    if (const UIPanelBase* cover = FindCover()) return blocked("covered by " + cover->Object().Name());
    // Without this the reason of an earlier refusal would outlive it.
    CashPresentationBlockReason.clear();
    return true;
}

// Looks for a panel in the same block of sorting orders that lies above this one. Without a canvas
// of its own the screen skips every panel and counts as uncovered.
const UIPanelBase* UIMainUI::FindCover() const {
    const auto* canvas = Object().Get<engine::Canvas>();
    for (const PanelLoadInfo& panel : GameUIMgr::Instance()->GetAllActivePanelInfo()) {
        if (!canvas || !panel.panelScript || panel.panelScript.Get() == this) continue;
        const auto* other = panel.panelScript->Object().Get<engine::Canvas>();
        // With an own order of 2010, a panel of depth 2000 and order 2020 covers the screen. One
        // of depth 3000 belongs to another block and doesn't count.
        if (other && panel.depth == canvas->SortingOrder() / DepthBand * DepthBand &&
            other->SortingOrder() > canvas->SortingOrder())
            return panel.panelScript.Get();
    }
    return nullptr;
}

// Investment changes go straight to the finance service, cash changes by way of the player's card.
// Entries without a player or with an amount of 0 have no effect on either way.
void UIMainUI::PlayCashChangesAnim(const std::vector<UICashChangeData>& changes) {
    for (const UICashChangeData& change : changes)
        if (change.isInvest && change.playerData && change.change != 0)
            change.playerData->FinanceService().UpdateInvest(change.change);
        else if (!change.isInvest)
            PlayCashChangeAnim(change.playerData, change.change);
}

// A player without a card has the amount booked directly, so the money isn't lost when there is
// nothing to animate.
void UIMainUI::PlayCashChangeAnim(const Player& player, int change) {
    if (!player || change == 0) return;
    if (RoleInfoItem* card = GetRoleItem(player))
        card->PlayCashChangeAnim(change);
    else
        player->FinanceService().UpdateCash(change);
}

// Each player's changes are shown as one.
void UIMainUI::PlaySettledCashChanges(const std::vector<CashBalanceChange>& changes, Action onComplete) {
    // Keeps the first fromCash and the last toCash of a player: 500 to 300, then 300 to 450,
    // becomes 500 to 450. The changes must therefore come in the order in which they happened.
    std::vector<CashBalanceChange> merged;
    for (const CashBalanceChange& change : changes) {
        if (!change.player) continue;
        const auto known = std::ranges::find(merged, change.player, &CashBalanceChange::player);
        if (known == merged.end())
            merged.push_back(change);
        else
            known->toCash = change.toCash;
    }
    // Compared after merging, so 500 to 300 and back to 500 plays nothing.
    for (const CashBalanceChange& change : merged)
        if (RoleInfoItem* card = GetRoleItem(change.player); card && change.fromCash != change.toCash)
            card->PlayCashBalanceAnimation(change.fromCash, change.toCash, nullptr);
    // Doesn't wait for the cards, which get no callback of their own.
    if (onComplete) onComplete();
}

void UIMainUI::RecordCashReward(const Player& player, int fromCash) {
    if (RoleInfoItem* card = GetRoleItem(player)) card->RecordCashReward(fromCash);
}

// The callback goes to the card or, without one, is called here at once, so that the caller can go
// on either way.
void UIMainUI::PlaySkillChargeRewardAnim(const Player& player, int from, int to, int limit,
                                         Action onComplete) {
    if (RoleInfoItem* card = GetRoleItem(player))
        card->PlaySkillChargeRewardAnim(from, to, limit, onComplete);
    else if (onComplete)
        onComplete();
}

bool UIMainUI::TryPlayMisfortuneTransfer(const Player& giver, const Player& receiver, Action onComplete) {
    // The callback runs first and may close or hide the screen, so the screen is held by a Ref and
    // tested only afterwards.
    const Action landed = [screen = engine::Ref<UIMainUI>(this), onComplete = std::move(onComplete)] {
        if (onComplete) onComplete();
        if (screen && screen->IsActiveAndEnabled()) screen->Refresh();
    };
    // The screen's parts are switched only after the markers have accepted. A refusal leaves them
    // as they were.
    if (!Object().Get<MisfortuneMarkers>()->TryPlayTransfer(giver, receiver, landed)) return false;
    rolesParents->SetActive(true);
    state4->SetActive(false);
    return true;
}

bool UIMainUI::IsTransferringMisfortune() const {
    return Object().Get<MisfortuneMarkers>()->IsTransferring();
}

}  // namespace Zantor
