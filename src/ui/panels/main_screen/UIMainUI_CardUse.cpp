// The board's buttons choose a card and use it. Then it flies to the middle of the screen and takes effect.
#include "board_link/MessageProcessor.h"
#include "cards/PlayerCardService.h"
#include "dice_view/views/MainUIDice3DView.h"
#include "engine/animation/Tween.h"
#include "engine/ui/Button.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/RuntimeShutdown.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/InputHolds.h"
#include "game/flow/MessageCenterMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GameEvents.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/RoleChargeUtil.h"
#include "led/engine/BoardButtonLedController.h"
#include "led/engine/BoardLedController.h"
#include "led/engine/LedMgr.h"
#include "ui/panels/main_screen/CardUseRules.h"
#include "ui/panels/main_screen/HandCard.h"
#include "ui/panels/main_screen/UIMainUI.h"
#include "ui/panels/setup/UIGuide.h"
#include "ui/panels/setup/UIRoleSkill.h"
#include "ui/panels/setup/UISwipeCardTips.h"
#include "ui/panels/setup/UISwipeCardTipsParam.h"
#include "ui/widgets/UIBoardButtonFeedback.h"

namespace Zantor {

using engine::Ease;
using engine::Tween;
using State = PlayGameProcedure;

namespace {

constexpr int LeftButton = 1, MiddleButton = 2, RightButton = 4;
constexpr int CardGuide = 2;
constexpr int WithoutFlight = 1002;  // the duck's: its show begins at once
constexpr float CardUseFlyDuration = 0.7f, CardUseCenterHoldDuration = 0.25f, MiddleScale = 1.2f;
constexpr engine::Color White(1, 1, 1, 1), Green(0, 1, 0, 1);

// In prison the dice are thrown for its wheels, and a card would send the turn on below them.
bool IsHandTurn() {
    const State state = GameControlMgr::Instance()->GetCurrentState();
    return (state == State::WaitUsePropOrThrowDice || state == State::PickUpDices) &&
           !GameUIMgr::Instance()->IsActive("UIPrison");
}

}  // namespace

bool UIMainUI::CanControlMainCards() const {
    auto& control = *GameControlMgr::Instance();
    return !control.IsGameplayInputBlocked() && !GuideUtil::IsCardInputBlockedByGuide() &&
           !InputHolds::Any() && !_waitingCardUseComplete && !IsCardGainPlaying() &&
           !MessageProcessor::Instance()->HasDiceResult() && IsHandTurn() && control.CurPlayerData() &&
           !_displayedCards.empty() && state1_cardsParent->IsActiveInHierarchy();
}

bool UIMainUI::CanUseSelectedCard() const {
    return CanControlMainCards() && IsCardSelectable(_selectedCardIndex);
}

// The buttons on the screen look like those on the board.
void UIMainUI::SyncCardButtonLeds() {
    if (auto* guide = GameUIMgr::Instance()->GetPanel<UIGuide>()) guide->RefreshCardGuideButtons();
    const bool control = CanControlMainCards();
    const bool canMove = control && SelectableCards() > 1, canUse = CanUseSelectedCard();
    btn1->SetInteractable(canMove);
    btn2->SetInteractable(canUse);
    btn3->SetInteractable(canMove);
    if (InputHolds::IsIntroducing() || !IsActiveAndEnabled()) return;
    // They are the winner's by then, though a card may still be on its way into the hand.
    if (GameControlMgr::Instance()->MainProcedure() == GameMainProcedure::GameEnded) return;
    BoardButtonLedController::SetLight(0, White, canMove, this);
    BoardButtonLedController::SetLight(1, Green, canUse, this);
    BoardButtonLedController::SetLight(2, White, canMove, this);
}

void UIMainUI::OnClickBoardBtn(const ClickBoardBtn& event) {
    if (GameUIMgr::Instance()->IsActive("UIMenu") || !CanControlMainCards()) return;
    if (event.btnId == RightButton) UIBoardButtonFeedback::Click(this, btn3.Get(), [this] { OnClickBtn3(); });
    if (event.btnId == MiddleButton && CanUseSelectedCard())
        UIBoardButtonFeedback::Click(this, btn2.Get(), [this] { OnClickBtn2(); });
    if (event.btnId == LeftButton) UIBoardButtonFeedback::Click(this, btn1.Get(), [this] { OnClickBtn1(); });
}

void UIMainUI::OnClickBtn1() {
    SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonLeftRight);
    SelectRelativeCard(-1);
}

void UIMainUI::OnClickBtn2() {
    if (GameControlMgr::Instance()->IsTurnSwitchButtonBlocked()) return;
    SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonConfirm);
    UseSelectedCard();
}

void UIMainUI::OnClickBtn3() {
    SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonLeftRight);
    SelectRelativeCard(1);
}

void UIMainUI::HandleCardGuideButton(int buttons) {
    if (GameControlMgr::Instance()->GameControlData()->curGuideId != CardGuide || !CanControlMainCards() ||
        GameUIMgr::Instance()->IsActive("UIMenu"))
        return;
    if (buttons == LeftButton) OnClickBtn1();
    if (buttons == MiddleButton) OnClickBtn2();
    if (buttons == RightButton) OnClickBtn3();
}

// --- A card is used

void UIMainUI::UseSelectedCard() {
    if (!CanUseSelectedCard()) return;
    const CardItem& card = *_displayedCards[static_cast<std::size_t>(_selectedCardIndex)];
    auto& control = *GameControlMgr::Instance();
    const auto player = control.CurPlayerData();
    if (!RoleChargeUtil::IsRoleSkillCard(card.id) || player->isBot) return ExecuteSelectedCard(card);

    // An ultimate is a card of cardboard, too: a person swipes it first.
    const auto isSame = [screen = engine::Ref<UIMainUI>(this), use = _cardUseSequence] {
        return screen && screen->IsActiveAndEnabled() && screen->_cardUseSequence == use;
    };
    MessageProcessor::Instance()->CancelDiceForMainCardUse();
    auto param = std::make_shared<UISwipeCardTipsParam>();
    param->playerData = player;
    param->isValid = [isSame, player] {
        auto& now = *GameControlMgr::Instance();
        return isSame() && now.CurPlayerData() == player && IsHandTurn();
    };
    param->onConfirmed = [this, isSame, player, &card] {
        if (isSame() && GameControlMgr::Instance()->CurPlayerData() == player) ExecuteSelectedCard(card);
    };
    param->onClose = [this, isSame] {
        if (!isSame()) return;
        roundReminder.ResetDelay();
        RefreshCardSelection(false);
    };
    GameUIMgr::Instance()->ShowPanel("UISwipeCardTips", param);
    if (control.GetCurrentState() == State::PickUpDices)
        control.ChangeGameState(State::WaitUsePropOrThrowDice);
    SyncCardButtonLeds();
}

void UIMainUI::ExecuteSelectedCard(const CardItem& card) {
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    const auto selected = static_cast<std::size_t>(_selectedCardIndex);
    if (_waitingCardUseComplete || IsCardGainPlaying() || InputHolds::IsIntroducing() || !player ||
        selected >= cards.size())
        return RefreshCardSelection(false);

    HandCard& used = *cards[selected];
    const engine::Vector3 place = used.GetTransform().Position(), size = used.GetTransform().LocalScale();
    _waitingCardUseComplete = true;
    const int sequence = ++_cardUseSequence;
    if (!CardUseRules::TakeFromHand(card.id)) {
        _waitingCardUseComplete = false;
        return RefreshCardSelection(false);
    }
    used.Object().SetActive(false);
    GuideUtil::TryCompleteCurrentGuide(CardGuide);
    HideDiceForCardUse();
    BoardButtonLedController::TurnOffAll(this);
    Refresh();
    _pendingPresentedCardUse = [this, id = card.id, sequence] {
        CardUseRules::TakeEffect(id, [screen = engine::Ref<UIMainUI>(this), sequence] {
            if (screen) screen->OnSelectedCardUseComplete(sequence);
        });
    };
    SoundMgr::Instance()->PlayCardUseVoice(player, &card);
    SoundMgr::Instance()->PlayShortSound(ShortSound::UseCard);
    if (card.id == WithoutFlight) return CompleteCardUsePresentation();

    HandCard& flying = NewCard(Object());
    _cardUseVisual = &flying;
    flying.Show(&card);
    flying.GetTransform().SetPosition(place);
    flying.GetTransform().SetLocalScale(size);
    PlayCardUse();
}

void UIMainUI::PlayCardUse() {
    engine::Transform& card = _cardUseVisual->GetTransform();
    _cardUseVisual->Sparkle();
    Tween::Move(card, cardMiddlePos->GetTransform().Position(), CardUseFlyDuration)
        .SetEase(engine::Curve{{0, 0, 0, 0}, {0.2f, 0.1f, 1.4f, 1.4f}, {0.68f, 1.035f, 0, 0}, {1, 1, 0, 0}});
    Tween::Rotate(card, cardMiddlePos->GetTransform().LocalAngle(), CardUseFlyDuration)
        .SetEase(Ease::InOutSine);
    const engine::Vector3 size = card.LocalScale();
    engine::Sequence show;
    const auto grow = [&](float x, float y, double seconds) {
        show.Append(Tween::Scale(card, {x, y, 1}, seconds).SetEase(Ease::InOutSine));
    };
    grow(size.x * 1.03f, size.y * 0.96f, 0.1);
    grow(MiddleScale * 0.96f, MiddleScale * 1.1f, 0.25);
    grow(MiddleScale * 1.035f, MiddleScale * 0.975f, 0.16);
    grow(MiddleScale, MiddleScale, 0.19);
    show.AppendInterval(CardUseCenterHoldDuration);
    _cardUsePresentation = show.OnComplete([this] { CompleteCardUsePresentation(); });
}

void UIMainUI::CompleteCardUsePresentation() {
    const Action effect = std::exchange(_pendingPresentedCardUse, nullptr);
    _cardUsePresentation.Kill();
    if (HandCard* used = std::exchange(_cardUseVisual, nullptr).Get()) used->Leave();
    if (effect && !RuntimeShutdown::IsStopping()) effect();
}

void UIMainUI::HideDiceForCardUse() {
    SetIdleDiceVisible(false, true);
    shaking->SetActive(false);
    state2->SetActive(false);
    state3->SetActive(false);
    if (dice3DView) dice3DView->Hide();
}

// The rules give the turn back to the player; the refresh that follows shows his screen again.
void UIMainUI::OnSelectedCardUseComplete(int sequence) {
    if (sequence != _cardUseSequence) return;
    _waitingCardUseComplete = false;
    UpdateCards(true);
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    if (GameControlMgr::Instance()->GetCurrentState() == State::WaitUsePropOrThrowDice)
        SetIdleDiceVisible(player && player->needStayPrisonRound < 1, true);
    SyncCardButtonLeds();
}

// --- Others who press for somebody

void UIMainUI::PickUpDice() {
    auto& control = *GameControlMgr::Instance();
    const State state = control.GetCurrentState();
    if (state != State::WaitUsePropOrThrowDice && state != State::InPrison) return;
    if (InputHolds::Any()) return;
    control.ChangeGameState(State::PickUpDices);
}

void UIMainUI::ThrowDice() {
    if (InputHolds::Any() || MessageProcessor::TryStartMainUiDiceLoopTest()) return;
    MessageCenterMgr::Instance()->OnDiceResult();
}

void UIMainUI::MovePiece() {
    auto& control = *GameControlMgr::Instance();
    const State state = control.GetCurrentState();
    const auto player = control.CurPlayerData();
    if (player && control.MainProcedure() == GameMainProcedure::PlayGame &&
        (state == State::WaitMovePiece || state == State::PickUpPiece))
        player->MovementService().PutdownPiece();
}

void UIMainUI::RevertLastDiceResult() {
    auto& control = *GameControlMgr::Instance();
    const State state = control.GetCurrentState();
    if (state != State::DiceResult && state != State::WaitMovePiece) return;
    LedMgr::Instance()->BoardLedController().StopGlobalAnimation();
    control.CurMovementService()->RevertNextPos();
    control.ChangeGameState(State::WaitUsePropOrThrowDice);
}

void UIMainUI::UseCard() {
    if (const auto player = GameControlMgr::Instance()->CurPlayerData())
        MessageCenterMgr::Instance()->OnSwipeRoleCard(player->roleId);
}

bool UIMainUI::TryUseBotCard(int cardId) {
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    if (!player || !player->isBot || !CanControlMainCards()) return false;
    const auto card = std::ranges::find(_displayedCards, cardId, &CardItem::id);
    if (card == _displayedCards.end()) return false;
    SelectCard(static_cast<int>(card - _displayedCards.begin()));
    if (!CanUseSelectedCard() || _displayedCards[static_cast<std::size_t>(_selectedCardIndex)]->id != cardId)
        return false;
    UseSelectedCard();
    return _waitingCardUseComplete;
}

bool UIMainUI::BotPresentationBusy() const {
    return _waitingCardUseComplete || IsCardGainPlaying() || InputHolds::Any();
}

void UIMainUI::OnSwipeRoleCard(const SwipeRoleCardEvent& event) {
    auto& control = *GameControlMgr::Instance();
    if (control.IsGameplayInputBlocked() || UISwipeCardTips::TryConsumeRoleCard(event.roleId)) return;
    const auto player = control.CurPlayerData();
    if (!player || player->roleId != event.roleId || control.MainProcedure() != GameMainProcedure::PlayGame ||
        control.GetCurrentState() != State::WaitUsePropOrThrowDice || BotPresentationBusy() ||
        GuideUtil::IsRoundIntroductionActive())
        return;
    UIRoleSkill::ShowForCurrentTurn(player, [screen = engine::Ref<UIMainUI>(this)] {
        if (!screen || !screen->IsActiveAndEnabled()) return;
        screen->roundReminder.ResetDelay();
        screen->SyncCardButtonLeds();
    });
}

}  // namespace Zantor
