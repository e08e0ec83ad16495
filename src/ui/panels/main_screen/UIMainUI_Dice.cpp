// The dice: idle on their tray, in the hand, on the arena. And the prompt that asks for the throw.
#include "cards/PlayerCardService.h"
#include "dice_view/roller/UIIdleDiceMotion.h"
#include "dice_view/views/MainUIDice3DView.h"
#include "engine/animation/Animator.h"
#include "engine/animation/SkeletonGraphic.h"
#include "engine/animation/UiTweens.h"
#include "engine/core/Clock.h"
#include "engine/ui/Text.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/InputHolds.h"
#include "game/model/GameControlData.h"
#include "game/model/PlayerData.h"
#include "ui/panels/main_screen/DiceTrails.h"
#include "ui/panels/main_screen/UIMainUI.h"

namespace Zantor {

using State = PlayGameProcedure;

namespace {

constexpr float StopSeconds = 0.7f, FlightSeconds = 0.45f, ArenaSeconds = 0.35f, IdleVoiceSeconds = 8;
constexpr float OnTheArena = 2;  // the dice are so much larger there
constexpr engine::Vector2 WayToTheArena{1194 - 1764, 892 - 710};
constexpr float FlightHeight = 200;
constexpr float IdleGrowth = 0.42f, IdleDistance = 49;  // there they lie like the solid ones

}  // namespace

void UIMainUI::SetUpDice() {
    diceHome = diceGroup->GetTransform().AnchoredPosition();
    dice3DView = &Object().GetOrAdd<MainUIDice3DView>();
    dice3DView->Initialize(mainDicePrefab, mainBlackDicePrefab, *state2, *state3_dice1, *state3_dice2,
                           state1_wenHao1, state1_wenHao2);
    Object().GetOrAdd<MainUIQuestionDice3DView>().Initialize(questionDiceAssets, state1_wenHao1,
                                                             state1_wenHao2);
    diceTrails->Follow(*dice3DView);
}

void UIMainUI::SetIdleDiceVisible(bool visible, bool animate) {
    diceAreIdle = visible && !_waitingCardUseComplete;
    for (auto& part : {state1_wenHao1, state1_wenHao2})
        part->GetOrAdd<UIIdleDiceMotion>().SetVisible(diceAreIdle, animate);
    ShowCallToThrow(animate);
}

// On the tray in the corner, or on the arena. Nobody has to throw for a bot.
void UIMainUI::ShowCallToThrow(bool animate) {
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    tray->GetOrAdd<UIIdleDiceMotion>().SetVisible(diceAreIdle && !diceAreOut, animate);
    callToThrow->GetOrAdd<UIIdleDiceMotion>().SetVisible(
        diceAreIdle && diceAreOut && player && !player->isBot, animate);
    usherReady->SetActive(diceAreIdle);
}

// They lie where the group is, and grow with it. Who throws from the arena throws them up.
void UIMainUI::SendDice(bool toTheArena, bool animate) {
    const bool stay = std::exchange(diceAreOut, toTheArena) == toTheArena;
    if (stay && !(toTheArena && animate)) return;
    engine::Transform& group = diceGroup->GetTransform();
    engine::Tween::KillOn(group);
    ShowCallToThrow(animate);
    const bool areThrown = GameControlMgr::Instance()->GetCurrentState() == State::DiceStopping;
    diceTrails->Object().SetActive(animate && areThrown);
    const float end = toTheArena ? 1 : 0;
    const auto fly = [this, &group, end, stay](float done) {
        const float way = stay ? end : end == 1 ? done : 1 - done, size = 1 + (OnTheArena - 1) * way;
        group.SetAnchoredPosition(diceHome + WayToTheArena * way +
                                  engine::Vector2(0, FlightHeight * 4 * done * (1 - done)));
        group.SetLocalScale({size, size, 1});
        Object().Get<MainUIQuestionDice3DView>()->Spread(1 + IdleGrowth * way, IdleDistance * way,
                                                         way > 0 ? OnTheArena * (1 + IdleGrowth) : 1);
    };
    if (!stay) ShowArena(toTheArena, animate);
    if (!animate) return fly(1);
    _view.arena = toTheArena;  // they are seen to fly: nothing has to fade
    engine::Tween::Value([] { return 0.f; }, fly, 1.f, FlightSeconds)
        .SetEase(engine::Ease::OutCubic)
        .SetTarget(group)
        .OnComplete([this] { diceTrails->Object().SetActive(false); });
}

void UIMainUI::ShowArena(bool visible, bool animate) {
    auto& group = *arena->Get<engine::CanvasGroup>();
    engine::Tween::KillOn(group);
    engine::Tween::KillOn(*arena);
    arena->SetActive(visible || animate);
    arena->GetTransform().SetLocalScale(engine::Vector3(visible && animate ? 0.9f : 1));
    group.SetAlpha(visible == animate ? 0 : 1);
    if (!animate) return;
    engine::Fade(group, visible ? 1 : 0, ArenaSeconds).OnComplete([this] { arena->SetActive(diceAreOut); });
    engine::Tween::Scale(arena->GetTransform(), 1, ArenaSeconds).SetEase(engine::Ease::OutBack);
}

void UIMainUI::ShowMainUiDiceTestRolling() {
    ShowGroups(State::PickUpDices);
    if (dice3DView) dice3DView->StartRolling();
    SyncCardButtonLeds();
}

void UIMainUI::ShowMainUiDiceTestResult() {
    ShowGroups(State::DiceResult);
    UpdateState3_DiceResult();
}

void UIMainUI::ShowMainUiDiceTestReady() {
    if (dice3DView) dice3DView->Hide();
    Refresh();
}

// --- What the throw tells

void UIMainUI::SetDiceAnimationContext(const std::string& context) {
    if (dice3DView) dice3DView->SetTraceContext(context);
}

void UIMainUI::PlayDiceReleasedAnimation() {
    if (dice3DView) dice3DView->PlayReleased();
}

void UIMainUI::PlayDiceStoppingAnimation(Action onComplete) {
    if (onComplete) QuickStopDiceStoppingAnimation(std::move(onComplete));
}

// While the screen is hidden nothing would ever stop.
void UIMainUI::QuickStopDiceStoppingAnimation(Action onComplete) {
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    if (dice3DView && player && IsActiveAndEnabled())
        dice3DView->StopAt(player->dice1, player->dice2, StopSeconds, std::move(onComplete));
    else if (onComplete)
        onComplete();
}

void UIMainUI::CancelDiceStoppingAnimation() {
    if (dice3DView) dice3DView->CancelCompletion();
}

void UIMainUI::ResetDiceAnimationForRetry() {
    if (dice3DView) dice3DView->ResetForRetry();
    if (!Object().IsActiveInHierarchy()) return;
    shaking->SetActive(false);
    state2->SetActive(false);
    state3->SetActive(false);
    usherWaits->SetActive(false);
    ShowTurn(true, false);
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    SendDice(handIsAside && player && player->needStayPrisonRound <= 0, false);
    SetIdleDiceVisible(true, true);
}

bool UIMainUI::HandlesDiceAnimationAudio() const {
    return dice3DView && Object().IsActiveInHierarchy();
}

void UIMainUI::UpdateState3_DiceResult() {
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    const int sum = player->dice1 + player->dice2;
    engine::LogInfo("[{0:yyyy-MM-dd HH:mm:ss.fff}] [骰子结果] Ui展示点数{1}", engine::Clock::LocalNow(), sum);
    state3_diceCount->SetText(Localization::GetText("UIMainUI.text06", sum));
    if (dice3DView) dice3DView->ShowResult(player->dice1, player->dice2);

    const bool waits = player->TotalRestRound(true) >= 1, isDouble = player->dice1 == player->dice2;
    state3_tagGood->SetActive(player->isExtraRound || (waits && isDouble));
    state3_tagBad->SetActive(player->isTwiceSameDice || (waits && !isDouble));
    if (player->isExtraRound)
        state3_GoodText->SetText(Localization::GetText("UIMainUI.text07"));
    else if (player->isTwiceSameDice)
        state3_BadText->SetText(Localization::GetText("UIMainUI.text08"));
    else if (waits && isDouble)
        state3_GoodText->SetText(Localization::GetText("UIMainUI.text09"));
    else if (waits)
        state3_BadText->SetText(Localization::GetText("UIMainUI.text10"));
    // Nothing is seen in its place before it comes in.
    for (auto* part : state3->GetAllInChildren<engine::Animator>()) part->Advance(0);
}

// --- The round's prompt

bool UIMainUI::IsRoundSoundSuppressed() const {
    auto& control = *GameControlMgr::Instance();
    const auto player = control.CurPlayerData();
    return !player || player->isBot || InputHolds::Any() || control.GameControlData()->curGuideId != 0 ||
           GameUIMgr::Instance()->IsActive("UIGuide");
}

// Once for each player and state: refreshes don't start it anew.
void UIMainUI::PlayRoundSound() {
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    const State state = GameControlMgr::Instance()->GetCurrentState();
    if (IsRoundSoundSuppressed() ||
        (_roundVoiceInProgress && _roundVoicePlayer == player && _roundVoiceProcedure == state))
        return;
    _roundVoiceInProgress = true;
    _roundVoicePlayer = player;
    _roundVoiceProcedure = state;
    roundReminder.Stop();
    _roundSoundCoroutine.Stop();
    _roundSoundCoroutine = StartRoutine(SayRoundSound(++_roundSoundVersion, state));
}

engine::Routine UIMainUI::SayRoundSound(int version, State state) {
    co_await engine::FrameEnd();
    if (version != _roundSoundVersion) co_return;
    if (GameControlMgr::Instance()->GetCurrentState() != state || IsRoundSoundSuppressed()) {
        _roundVoiceInProgress = false;
        co_return;
    }
    const bool canUseCard =
        state == State::WaitUsePropOrThrowDice && _roundVoicePlayer->CardService().HasUsableRoundAction();
    SoundMgr::Instance()->PlayRoundActionVoice(_roundVoicePlayer, canUseCard,
                                               [screen = engine::Ref<UIMainUI>(this), version] {
                                                   if (screen) screen->OnRoundSoundEnded(version);
                                               });
}

void UIMainUI::OnRoundSoundEnded(int version) {
    if (version != _roundSoundVersion) return;
    _roundVoiceInProgress = false;
    const auto isStillAsked = [this, version, player = _roundVoicePlayer] {
        auto& control = *GameControlMgr::Instance();
        return version == _roundSoundVersion && control.CurPlayerData() == player &&
               control.GetCurrentState() == State::WaitUsePropOrThrowDice;
    };
    if (_roundVoiceProcedure != State::WaitUsePropOrThrowDice || !IsActiveAndEnabled() || !isStillAsked())
        return;
    roundReminder.Start(
        this, IdleVoiceSeconds, isStillAsked,
        [this] { return !IsRoundSoundSuppressed() && !_waitingCardUseComplete; },
        [this] { PlayRoundSound(); });
}

void UIMainUI::StopPendingRoundSound() {
    roundReminder.Stop();
    _roundVoiceInProgress = false;
    _roundVoicePlayer = nullptr;
    ++_roundSoundVersion;
    std::exchange(_roundSoundCoroutine, {}).Stop();
}

}  // namespace Zantor
