/*
 * Decides when a tutorial step may start, records its progress in the running game and tells the
 * input code when to wait. A step runs through two fields of GameControlData: curGuideId holds the
 * current step, with 0 for none, and completedGuides collects the finished ones. TryShowGuide
 * claims curGuideId before the panel opens, and completing or cancelling frees it for the next
 * step. The two input checks combine curGuideId with what the open UIGuide panel is waiting for.
 */
#include "game/model/GuideUtil.h"

#include "bots/BotTurnRunner.h"
#include "engine/core/Lists.h"
#include "engine/core/Preferences.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/PrefsName.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "ui/panels/setup/UIGuide.h"

namespace Zantor {
namespace {

// None without a game, and none while a bot plays.
std::shared_ptr<GameControlData> TaughtGame() {
    // The instance is checked first, so asking about the guide outside a game gives null instead
    // of reaching for a manager that is not there.
    if (!GameControlMgr::haveInstance() || BotTurnRunner::IsBotTurn()) return nullptr;
    return GameControlMgr::Instance()->GameControlData();
}

UIGuide* GuidePanel() {
    return GameUIMgr::Instance()->GetPanel<UIGuide>();
}

}  // namespace

bool GuideUtil::IsGuideEnabled() {
    return engine::GamePreferences::GetBool(PrefsName::guideCheck, true);
}

void GuideUtil::SetGuideEnabled(bool isEnabled) {
    engine::GamePreferences::SetBool(PrefsName::guideCheck, isEnabled);
}

// A null player counts as a person here; what rules the guide out is a bot as player, a bot's turn
// or the switched-off preference.
bool GuideUtil::IsGameplayGuideEnabled(const std::shared_ptr<PlayerData>& player) {
    return !(player && player->isBot) && !BotTurnRunner::IsBotTurn() && IsGuideEnabled();
}

// Accepts ids 1 to 7, one more than TryShowGuide, and replaces whatever step was current. Any
// other id, a null step or a bot's turn leaves curGuideId as it was.
void GuideUtil::StartGuide(const GuideItem* guideItem) {
    const auto data = TaughtGame();
    if (data && guideItem && guideItem->id >= 1 && guideItem->id <= 7) data->curGuideId = guideItem->id;
}

void GuideUtil::CompleteGuide(const GuideItem* guideItem) {
    CheckCompletedGuide(guideItem);
    CancelGuide(guideItem);
}

// Goes to the game directly and not through TaughtGame, so a step can still be recorded while a
// bot plays. CancelGuide does the same.
void GuideUtil::CheckCompletedGuide(const GuideItem* guideItem) {
    if (!guideItem || !GameControlMgr::haveInstance()) return;
    if (const auto data = GameControlMgr::Instance()->GameControlData())
        engine::AddOnce(data->completedGuides, guideItem->id);
}

void GuideUtil::CancelGuide(const GuideItem* guideItem) {
    if (!guideItem || !GameControlMgr::haveInstance()) return;
    const auto data = GameControlMgr::Instance()->GameControlData();
    // Clears the field only if this step still holds it, so a late cancel of step 1 cannot end
    // step 2.
    if (data && data->curGuideId == guideItem->id) data->curGuideId = 0;
}

// Returns true only once the panel has been asked to show; on false, onClose is dropped without
// being called. allowCompleted lifts just the check for finished steps, not the one for a step
// still current.
bool GuideUtil::TryShowGuide(int guideId, Action onClose, bool allowCompleted) {
    const auto data = TaughtGame();
    if (!data || guideId < 1 || guideId > 6 || !IsGuideEnabled() || data->curGuideId != 0 ||
        (!allowCompleted && engine::Contains(data->completedGuides, guideId)) ||
        GameUIMgr::Instance()->IsActive("UIGuide"))
        return false;
    const GuideItem* guideItem = ConfigMgr::Instance()->GetGuideItem(guideId);
    if (!guideItem) return false;
    StartGuide(guideItem);
    UIPanelMgr::ShowGuide(guideItem, std::move(onClose));
    return true;
}

bool GuideUtil::TryCompleteCurrentGuide(int guideId) {
    UIGuide* panel = GuidePanel();
    return panel && panel->IsActiveAndEnabled() && !BotTurnRunner::IsBotTurn() &&
           panel->TryCompleteGuide(guideId);
}

// Tests the moment only: the first round, with seat 0 to play. Whether the step itself is already
// done is left to TryShowGuide.
bool GuideUtil::CheckGuideCondition(const GuideItem* guideItem) {
    const auto data = TaughtGame();
    if (!guideItem || !data || data->curRound != 1 || data->curPlayerIndex != 0) return false;
    auto done = [&](int id) { return engine::Contains(data->completedGuides, id); };
    switch (guideItem->id) {
        case 1:
            return true;
        case 2:
            return done(1);
        case 3:
            // Either earlier step is enough, so step 3 can still come when step 2 was passed over.
            return done(1) || done(2);
        default:
            return false;
    }
}

// A saved game may hold a step that nobody shows any more, because the tutorial was switched off since.
bool GuideUtil::IsRoundIntroductionActive() {
    const auto data = TaughtGame();
    return data && IsGuideEnabled() && (data->curGuideId == 1 || data->curGuideId == 2);
}

bool GuideUtil::IsDiceInputBlockedByGuide() {
    if (!IsRoundIntroductionActive()) return false;
    const UIGuide* panel = GuidePanel();
    // While step 1 or 2 is current but its panel does not exist, the dice stay blocked.
    if (!panel) return true;
    return GameControlMgr::Instance()->GameControlData()->curGuideId == 1
               ? !panel->IsWaitingForFirstDiceThrow()
               : !panel->IsWaitingForFirstCardUse();
}

// Cards are closed during the whole of step 1. In step 2 they open at the same moment as the dice,
// when the panel waits for the first card use.
bool GuideUtil::IsCardInputBlockedByGuide() {
    if (!IsRoundIntroductionActive()) return false;
    const UIGuide* panel = GuidePanel();
    return GameControlMgr::Instance()->GameControlData()->curGuideId == 1 || !panel ||
           !panel->IsWaitingForFirstCardUse();
}

}  // namespace Zantor
