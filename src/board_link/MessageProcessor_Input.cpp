// The board's three buttons and its card reader.
#include "board_link/MessageProcessor.h"
#include "bots/BotTurnRunner.h"
#include "engine/core/Log.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/InputHolds.h"
#include "game/flow/MessageCenterMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GuideUtil.h"
#include "ui/panels/setup/UISwipeCardTips.h"

namespace Zantor {

using engine::LogInfo;
using enum PlayGameProcedure;

namespace {

constexpr int MenuButtons = Protocol::BTN1_MSK | Protocol::BTN3_MSK;
constexpr int LastRoleCard = 15;

}  // namespace

// --- Buttons. A report says which are held; what was not held before is a press.

void MessageProcessor::ResetButtonState() {
    _buttonState = 0;
    _menuShortcutHeld = false;
}

void MessageProcessor::ApplyButtonState(int state) {
    const int pressed = state & ~_buttonState;
    if (state != _buttonState) {
        const double now = _pieceDiagnostics.NowMs();
        _selectionButtonGuard.ObserveButton(now / 1000);
        _pieceDiagnostics.Event("button", engine::Format("state={0}; pressed={1}; buttonMs={2}", state,
                                                         pressed, PieceMotionDiagnostics::F(now)));
    }
    _buttonState = state;
    if (_menuShortcutHeld) {
        _menuShortcutHeld = (state & MenuButtons) != 0;
        return;
    }
    if (pressed == 0 || GameControlMgr::Instance()->IsTurnSwitchButtonBlocked()) return;
    if (state == MenuButtons && pressed == MenuButtons && TryOpenMenuByBoardButtons()) {
        _menuShortcutHeld = true;
        return;
    }
    const auto center = MessageCenterMgr::Instance();
    if (pressed & Protocol::BTN1_MSK) center->OnClickBtn1();
    if (pressed & Protocol::BTN2_MSK) center->OnClickBtn2();
    if (pressed & Protocol::BTN3_MSK) center->OnClickBtn3();
}

void MessageProcessor::HandleButtonEvents(const Protocol::ButtonEventBatch& batch) {
    if (batch.overflow()) engine::LogWarning("[BoardButton] 按键缓存溢出，已同步当前状态，等待下一次按下。");
    for (auto& event : batch.events()) ApplyButtonState(event.state());
}

bool MessageProcessor::TryOpenMenuByBoardButtons() {
    const auto control = GameControlMgr::Instance();
    const auto ui = GameUIMgr::Instance();
    const auto data = control->GameControlData();
    if (control->MainProcedure() != GameMainProcedure::PlayGame ||
        control->GetCurrentState() != WaitUsePropOrThrowDice || !data || data->curGuideId != 0 ||
        HasDiceResult() || InputHolds::Any() || control->IsChargingInputBlocked() ||
        !ui->IsActive("UIMainUI"))
        return false;
    if (!ui->IsActive("UIMenu")) ui->ShowPanel("UIMenu");
    return true;
}

// --- Cards. One that is swiped during a throw takes the place of the throw.

void MessageProcessor::HandleCardEvent(const Protocol::CardStatusNotify& card) {
    if (GameControlMgr::Instance()->IsMenuInputBlocked()) return;
    const int cardId = static_cast<int>(card.cardid());
    LogInfo("收到刷卡消息 cardId:{0}", cardId);
    if (cardId == 0) return;
    Post([this, cardId, version = _gameplayInputVersion] {
        if (version == _gameplayInputVersion && !GameControlMgr::Instance()->IsGameplayInputBlocked())
            HandleCard(cardId);
    });
}

void MessageProcessor::HandleCard(int cardId) {
    const bool isRoleCard = cardId <= LastRoleCard;
    if (UISwipeCardTips::BlocksRoleSkill()) {
        if (isRoleCard) UISwipeCardTips::TryConsumeRoleCard(cardId);
        return;
    }
    if (!CanHandleCardSwipe()) return SoundMgr::Instance()->PlayShortSound(ShortSound::UseCardNoUse);
    if (!isRoleCard) {
        LogInfo("收到刷道具卡消息 cardId:{0}", cardId);
        TryEnterSelectCardBySwipe();
        return;
    }
    const auto control = GameControlMgr::Instance();
    const Player player = control->CurPlayerData();
    if (!player || player->roleId != cardId) return;
    if (control->GetCurrentState() == WaitUsePropOrThrowDice)
        return MessageCenterMgr::Instance()->OnSwipeRoleCard(cardId);
    TryEnterSelectCardBySwipe();
    SoundMgr::Instance()->PlayShortSound(ShortSound::SwipeCard);
}

bool MessageProcessor::CanHandleCardSwipe() const {
    const auto control = GameControlMgr::Instance();
    if (control->IsGameplayInputBlocked() || BotTurnRunner::IsBotTurn() || InputHolds::Any() ||
        GuideUtil::IsRoundIntroductionActive() || control->MainProcedure() != GameMainProcedure::PlayGame ||
        GameUIMgr::Instance()->IsActive("UIPrison"))
        return false;
    const auto state = control->GetCurrentState();
    return state == WaitUsePropOrThrowDice || CanInterruptMainDiceRollForCard(state);
}

bool MessageProcessor::CanInterruptMainDiceRollForCard(PlayGameProcedure state) const {
    return !HasDiceResult() && (state == PickUpDices || state == DiceStopping);
}

bool MessageProcessor::ShouldDiscardDiceForCardSwipe(PlayGameProcedure state) const {
    return CanInterruptMainDiceRollForCard(state) || (!HasDiceResult() && judge_.DiceRolling());
}

bool MessageProcessor::TryEnterSelectCardBySwipe() {
    if (!CanHandleCardSwipe()) return false;
    EnterSelectCardBySwipe();
    return true;
}

void MessageProcessor::EnterSelectCardBySwipe() {
    const auto control = GameControlMgr::Instance();
    const auto state = control->GetCurrentState();
    if (ShouldDiscardDiceForCardSwipe(state)) DiscardDiceForCardSwipe();
    if (state == WaitUsePropOrThrowDice)
        UIPanelMgr::RefreshMainUI();
    else
        control->ChangeGameState(WaitUsePropOrThrowDice);
}

}  // namespace Zantor
