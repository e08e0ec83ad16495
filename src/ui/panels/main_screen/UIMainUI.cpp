// What the screen shows in each state of the turn.
#include "ui/panels/main_screen/UIMainUI.h"

#include <algorithm>

#include "dice_view/views/MainUIDice3DView.h"
#include "engine/animation/Animator.h"
#include "engine/animation/SkeletonGraphic.h"
#include "engine/animation/UiTweens.h"
#include "engine/core/Clock.h"
#include "engine/core/Lists.h"
#include "engine/platform/Device.h"
#include "engine/render/Material.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "engine/ui/TextField.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/config/GameConst.h"
#include "foundation/GameEventMgr.h"
#include "foundation/panels/Farewell.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/GameControlData.h"
#include "game/model/GameEvents.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotMgr.h"
#include "led/engine/BoardButtonLedController.h"
#include "ui/panels/main_screen/DiceTrails.h"
#include "ui/panels/main_screen/HandCard.h"
#include "ui/panels/property/UIEnterRoundTipsParam.h"
#include "ui/widgets/FitPlate.h"
#include "ui/widgets/RoleInfoItem.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

ZANTOR_CLASS(UIMainUI, "UIMainUI");

using State = PlayGameProcedure;

namespace {

constexpr double CashDelayAfterTransition = 0.3;
constexpr int FirstGuides[] = {1, 2};
constexpr double HandFadeSeconds = 0.15, StepSeconds = 0.3;
constexpr float RoomBelowTheBed = 80;  // for how one leaves the prison
constexpr float WidestTip = 1600, LowestTip = 88;
constexpr engine::Color Cream = GameConst::HexToColor("#FFF4DC");

bool IsOneOf(State state, std::initializer_list<State> states) {
    return std::ranges::find(states, state) != states.end();
}

State CurProcedure() {
    return GameControlMgr::Instance()->GetCurrentState();
}

std::shared_ptr<PlayerData> CurPlayer() {
    return GameControlMgr::Instance()->CurPlayerData();
}

bool IsPlaying() {
    return GameControlMgr::Instance()->MainProcedure() == GameMainProcedure::PlayGame && CurPlayer();
}

}  // namespace

void UIMainUI::Bind(engine::Binder& bind) {
    bind("state1", state1);
    bind("state2", state2);
    bind("state3", state3);
    bind("state4", state4);
    bind("state4_step", state4_step);
    bind("rolesParents", rolesParents);
    bind("bg", bg);
    bind("round", round);
    bind("priceRate", priceRate);
    bind("state1_startName", state1_startName);
    bind("state1_getFreeTips", state1_getFreeTips);
    bind("state1_prisonTips", state1_prisonTips);
    bind("layout", layout);
    bind("roleItems", roleItems);
    bind("switchBackAnimator", switchBackAnimator);
    bind("switchBackAnimationState", switchBackAnimationState);
    bind("randomEventId", randomEventId);
    bind("state4_endImg", state4_endImg);
    bind("state4_lights", state4_lights);
    bind("state4_gotoTips", state4_gotoTips);
    bind("randomTips", randomTips);
    bind("state4_hero", state4_hero);
    bind("state4_roleFly", state4_roleFly);
    bind("state4_forPeople", state4_forPeople);
    bind("state4_forBots", state4_forBots);

    bind("mainUICardItemPrefab", mainUICardItemPrefab);
    bind("cardParent", cardParent);
    bind("state1_cardsParent", state1_cardsParent);
    bind("state1_cardPrent4", state1_cardPrent4);
    bind("state1_cardPrent5", state1_cardPrent5);
    bind("cardPlaces", cardPlaces);
    bind("handInTheMiddle", handInTheMiddle);
    bind("handAside", handAside);
    bind("cardButtons", cardButtons);
    bind("selectedCardYOffset", selectedCardYOffset);
    bind("cardScale", cardScale);
    bind("unavailableCardSaturation", unavailableCardSaturation);
    bind("unavailableCardMaterial", unavailableCardMaterial);

    bind("mainDicePrefab", mainDicePrefab);
    bind("mainBlackDicePrefab", mainBlackDicePrefab);
    bind("questionDiceAssets", questionDiceAssets);
    bind("state1_wenHao1", state1_wenHao1);
    bind("state1_wenHao2", state1_wenHao2);
    bind("diceGroup", diceGroup);
    bind("tray", tray);
    bind("shaking", shaking);
    bind("diceTrails", diceTrails);
    bind("arena", arena);
    bind("usherWaits", usherWaits);
    bind("usherReady", usherReady);
    bind("callToThrow", callToThrow);
    bind("state3_dice1", state3_dice1);
    bind("state3_dice2", state3_dice2);
    bind("state3_diceCount", state3_diceCount);
    bind("state3_tagGood", state3_tagGood);
    bind("state3_GoodText", state3_GoodText);
    bind("state3_tagBad", state3_tagBad);
    bind("state3_BadText", state3_BadText);

    bind("cardMiddlePos", cardMiddlePos);
    bind("btn1", btn1);
    bind("btn2", btn2);
    bind("btn3", btn3);
    bind.Method("OnClickBtn1", [this] { OnClickBtn1(); });
    bind.Method("OnClickBtn2", [this] { OnClickBtn2(); });
    bind.Method("OnClickBtn3", [this] { OnClickBtn3(); });
    bind.Method("OnSettingClick", [this] { OnSettingClick(); });
    bind.Method("OnClickSetting", [this] { OnClickSetting(); });
    bind.Method("PickUpDice", [this] { PickUpDice(); });
    bind.Method("ThrowDice", [this] { ThrowDice(); });
    bind.Method("MovePiece", [this] { MovePiece(); });
    bind.Method("RevertLastDiceResult", [this] { RevertLastDiceResult(); });
    bind.Method("UseCard", [this] { UseCard(); });
    bind.Method("UpdateState2_PickUpDices", [this] { UpdateState2_PickUpDices(); });
    bind.Method("LoadRoleSpine", [this] { LoadRoleSpine(); });
    bind.Method("StopPendingRoundSound", [this] { StopPendingRoundSound(); });
}

void UIMainUI::OnCreated() {
    randomEventId->Object().SetActive(engine::Device::Settings().developer);
    for (int guide : FirstGuides) {
        Node frame, arrow;
        if (!TryGetGuideTargetRects(guide, frame, arrow)) continue;
        if (frame) frame->SetActive(false);
        if (arrow) arrow->SetActive(false);
    }
    mainUICardItemPrefab->SetActive(false);
    greyedCards = (unavailableCardMaterial ? unavailableCardMaterial : engine::Material::Default())->Clone();
    GreyUnavailableCards();
    switchBackAnimator->SetUnscaled(true);
    StopSwitchBackAnimation();
}

void UIMainUI::OnShow(std::shared_ptr<PanelParam> uiParams) {
    UIPanelBase::OnShow(std::move(uiParams));
    if (!dice3DView) SetUpDice();
    SendDice(false, false);
    if (!CurPlayer()) return;
    UpdateRoles(true);
    _forceSwitchBackAnimationOnNextEnterRound = true;
    Refresh();
}

void UIMainUI::OnEnabled() {
    GameEventMgr::AddListener<ClickBoardBtn>(this, &UIMainUI::OnClickBoardBtn);
    GameEventMgr::AddListener<SwipeRoleCardEvent>(this, &UIMainUI::OnSwipeRoleCard);
    GameEventMgr::AddListener<UpdateRoundEvent>(this, &UIMainUI::OnUpdateRound);
    GameEventMgr::AddListener<UpdateCardsEvent>(this, &UIMainUI::OnUpdateCards);
}

// What waits for the screen goes on without it.
void UIMainUI::OnDisabled() {
    GameEventMgr::RemoveListener<ClickBoardBtn>(this, &UIMainUI::OnClickBoardBtn);
    GameEventMgr::RemoveListener<SwipeRoleCardEvent>(this, &UIMainUI::OnSwipeRoleCard);
    GameEventMgr::RemoveListener<UpdateRoundEvent>(this, &UIMainUI::OnUpdateRound);
    GameEventMgr::RemoveListener<UpdateCardsEvent>(this, &UIMainUI::OnUpdateCards);
    ClearCardGainPresentation();
    CompleteCardUsePresentation();
    CancelDiceStoppingAnimation();
    StopSwitchBackAnimation();
    StopPendingRoundSound();
    ++_cardUseSequence;
    _waitingCardUseComplete = false;
    _displayedCards.clear();
    _displayedCardPlayerRoleId = _selectedCardPlayerRoleId = _selectedCardIndex = -1;
    BoardButtonLedController::TurnOffAll(this);
    if (GameUIMgr::haveInstance()) GameUIMgr::Instance()->ClosePanel("UISwipeCardTips");
}

void UIMainUI::OnLateUpdate() {
    if (std::exchange(_handHasChanged, false)) UpdateCards(true);
    // Much takes the hand away and gives it back, and not all of it tells.
    if (const bool control = CanControlMainCards(); std::exchange(_hadControl, control) != control)
        RefreshCardSelection(false);
    GreyUnavailableCards();
    UpdateRoleListScale();
    FadeOldView();
    if (_selectedCardIndex < 0 || _selectedCardIndex >= static_cast<int>(cards.size())) return;
    constexpr float Left = 508, Right = 40;  // the words stay beside the players, and on the screen
    const engine::Transform& screen = GetTransform();
    const engine::Rect room = screen.LocalRect();
    cards[static_cast<std::size_t>(_selectedCardIndex)]->KeepBubbleWithin(
        screen.ToWorld({room.x + Left, 0, 0}).x, screen.ToWorld({room.Right() - Right, 0, 0}).x);
}

void UIMainUI::Refresh() {
    if (!IsPlaying()) return;
    engine::LogInfo("Refresh");
    const State previous = _lastRefreshProcedure, state = CurProcedure();
    if (previous != State::WaitUsePropOrThrowDice && state == State::WaitUsePropOrThrowDice) {
        _selectedCardIndex = -1;
        _selectedCardPlayerRoleId = CurPlayer()->roleId;
    }
    UpdateView();
    TryPlaySwitchBackAnimationOnEnterRound(previous);
    _lastRefreshProcedure = state;
    TryShowEnterRoundTips();
}

void UIMainUI::UpdateView() {
    UpdateRound();
    UpdateRight();
    UpdateRoles(false);
}

void UIMainUI::OnUpdateRound(const UpdateRoundEvent&) {
    UpdateRound();
}

void UIMainUI::UpdateRound() {
    const auto game = GameControlMgr::Instance()->GameControlData();
    if (!game) return;
    round->SetText(Localization::GetText("UIMainUI.round", game->curRound));
    priceRate->SetText(engine::Format("{0:F1}", static_cast<float>(game->priceIndex) / 100));
}

void UIMainUI::UpdateRight() {
    const State state = CurProcedure();
    if (_waitingCardUseComplete && state == State::UseCardDone) {
        HideDiceForCardUse();
        return SyncCardButtonLeds();
    }
    ShowGroups(state);
    switch (state) {
        case State::WuGuiRound:
            ShowSquareName();
            break;
        case State::InPrison:
            PlayRoundSound();
            UpdateState_EnterRound();
            break;
        case State::EnterRound:
        case State::RestRound:
            UpdateState_EnterRound();
            break;
        case State::WaitUsePropOrThrowDice:
            UpdateState_EnterRound();
            PlayRoundSound();
            break;
        case State::PickUpDices:
            return UpdateState2_PickUpDices();
        case State::DiceGetFree:
        case State::DiceResult:
            UpdateState3_DiceResult();
            break;
        case State::WaitMovePiece:
            UpdateState4_WaitPlacePiece();
            break;
        default:
            break;
    }
    SyncCardButtonLeds();
}

// The groups of each state. What the others say lies on panels over this screen.
void UIMainUI::ShowGroups(State state) {
    const bool rolling = IsOneOf(state, {State::PickUpDices, State::DiceStopping});
    const bool result = IsOneOf(state, {State::DiceGetFree, State::DiceResult});
    const bool showsPlayers = state != State::WaitMovePiece || IsTransferringMisfortune();
    const bool showsTurn =
        IsOneOf(state, {State::EnterRound, State::WuGuiRound, State::WaitUsePropOrThrowDice,
                        State::PickUpDices, State::InPrison, State::RestRound});
    ShowTurn(showsTurn, state == State::DiceStopping);
    const bool thrown = state == State::DiceStopping || result;
    const bool flies = state == State::DiceStopping && _lastRefreshProcedure != state;
    if (thrown || !SharesTheMiddle()) SendDice(thrown, flies);
    shaking->SetActive(state == State::PickUpDices);
    if (rolling || !showsTurn) SetIdleDiceVisible(false, false);
    state2->SetActive(rolling);
    state3->SetActive(result);
    usherWaits->SetActive(rolling);
    if (dice3DView && !rolling && !result) dice3DView->Hide();
    state4->SetActive(!showsPlayers);
    rolesParents->SetActive(showsPlayers);
}

// Whoever has changed it. Dice that fly out bring the arena along.
void UIMainUI::FadeOldView() {
    const View view{bg->GetSprite().get(), rolesParents->IsActiveSelf(), state4->IsActiveSelf(), diceAreOut};
    if (std::exchange(_view, view) != view && !diceTrails->Object().IsActiveSelf())
        Farewell::ShowView(Object());
}

// The hand, and what else there is in his turn. It goes softly when the dice fly.
void UIMainUI::ShowTurn(bool visible, bool fades) {
    auto& group = *state1->Get<engine::CanvasGroup>();
    engine::Tween::KillOn(group);
    const auto player = CurPlayer();
    group.SetBlocksTouches(!player || !player->isBot);  // nobody else touches a bot's cards
    if (!visible && fades && state1->IsActiveSelf()) {
        engine::Fade(group, 0, HandFadeSeconds).OnComplete([this] { state1->SetActive(false); });
        return;
    }
    group.SetAlpha(1);
    state1->SetActive(visible);
}

// In the colour of whom it belongs to, as bright as on the players' cards, whose ground it has.
void UIMainUI::ShowSquareName() {
    const int pos = CurPlayer()->curPos;
    const PlotItem* square = CurPlayer()->CurPosPlotConfig();
    if (!square) return;
    state1_startName->SetText(square->LocalizedName());
    const int owner = GameControlMgr::Instance()->PlotMgr().GetPlotOwner(pos);
    state1_startName->SetColor(owner > 0 ? GameConst::PlayerTexColors2.at(static_cast<std::size_t>(owner) - 1)
                                         : Cream);
}

void UIMainUI::UpdateState_EnterRound() {
    const auto player = CurPlayer();
    const State state = CurProcedure();
    const bool inPrison = state == State::InPrison || player->needStayPrisonRound > 0;
    const bool rolling = IsOneOf(state, {State::PickUpDices, State::DiceStopping});
    ShowSquareName();
    UpdateCards(false);
    state1_getFreeTips->SetActive(inPrison || state == State::RestRound);
    state1_getFreeTips->GetTransform().SetAnchoredPosition({0, inPrison ? RoomBelowTheBed : 0});
    state1_prisonTips->SetActive(inPrison);
    SetIdleDiceVisible(!inPrison && state != State::RestRound && !rolling, !rolling);
}

void UIMainUI::UpdateState2_PickUpDices() {
    UpdateState_EnterRound();
    ShowMainUiDiceTestRolling();
}

void UIMainUI::UpdateState4_WaitPlacePiece() {
    const auto player = CurPlayer();
    if (const RandomTip* tip = ConfigMgr::Instance()->GetRandomTip()) {
        randomTips->SetText(tip->LocalizedContent());
        FitPlate(*randomTips, WidestTip, LowestTip);
    }
    const PlotItem* next = player->NextPosPlotConfig();
    state4_gotoTips->SetText(Localization::GetText("UIMainUI.text11", next ? next->LocalizedName() : ""));
    LoadRoleSpine();
    GameUtil::ApplyPlotBackgroundStyle(state4_endImg.Get(), GameUtil::GetPlotBgPathById(player->nextPos));
    const auto role = static_cast<std::size_t>(player->roleId - 1);
    if (role < GameConst::PlayerTexColors.size())
        for (auto& light : state4_lights) light->SetColor(GameConst::PlayerTexColors[role]);
    // People still have to put their piece down.
    const char* way = player->isBot ? "stands" : "hovers";
    if (state4_hero->CurrentState() != way) state4_hero->Play(way);
    for (auto& part : state4_forPeople) part->SetActive(!player->isBot);
    for (auto& part : state4_forBots) part->SetActive(player->isBot);
    if (!_view.goal) StepOntoSquare();
}

void UIMainUI::LoadRoleSpine() {
    state4_roleFly->SetPlayerData(CurPlayer(), RoleSpineAnimation::Move);
}

// From his card, where he has stood until now.
void UIMainUI::StepOntoSquare() {
    const RoleInfoItem* card = GetRoleItem(CurPlayer());
    if (!card) return;
    const engine::Transform &from = card->FigurePlace(), &figure = state4_roleFly->GetTransform();
    engine::Transform& step = state4_step->GetTransform();
    engine::Tween::KillOn(step);
    step.SetAnchoredPosition({0, 0});
    step.SetLocalScale({1, 1, 1});
    step.SetLocalScale(engine::Vector3(from.Scale().x / figure.Scale().x));
    step.SetPosition(step.Position() + from.Position() - figure.Position());
    engine::Tween::MoveAnchored(step, {0, 0}, StepSeconds).SetEase(engine::Ease::InOutSine).SetUnscaled();
    engine::Tween::Scale(step, 1, StepSeconds).SetEase(engine::Ease::InOutSine).SetUnscaled();
}

// --- The players

void UIMainUI::PrepareForRoundEntry() {
    _roundTipsShown = true;  // nothing is announced before the turn has begun
    state4->SetActive(false);
    rolesParents->SetActive(false);
    if (CurPlayer()) UpdateRoles(false);
}

void UIMainUI::UpdateRoles(bool isFirst) {
    const auto& players = GameControlMgr::Instance()->PlayerMgr().PlayerDatas();
    for (std::size_t i = 0; i < roleItems.size(); ++i) {
        const bool isPlaying = i < players.size();
        roleItems[i]->Object().SetActive(isPlaying);
        if (!isPlaying) continue;
        if (isFirst || !roleItems[i]->IsBoundTo(players[i]))
            roleItems[i]->Init(players[i]);
        else
            roleItems[i]->Refresh();
    }
    UpdateRoleListScale();
    engine::Layout::RebuildNow(layout->Object());
    GameUtil::ApplyPlotBackgroundStyle(bg.Get(), GameUtil::GetPlotBgPathById(CurPlayer()->curPos));
}

// Smaller on narrow screens, and when the cards would be taller than their column.
void UIMainUI::UpdateRoleListScale() {
    const engine::Vector2 screen = GetTransform().Size();
    if (screen.x <= 0 || screen.y <= 0) return;
    float height = 0;
    for (auto& item : roleItems)
        if (item->Object().IsActiveSelf()) height += item->GetTransform().Size().y + layout->Spacing();
    float scale = std::min(1.f, screen.x / screen.y / 1.6f);
    if (height > 0) scale = std::min(scale, layout->GetTransform().Size().y / (height - layout->Spacing()));
    if (std::abs(layout->GetTransform().LocalScale().x - scale) > 1e-3f)
        layout->GetTransform().SetLocalScale({scale, scale, 1});
}

RoleInfoItem* UIMainUI::GetRoleItem(const Player& player) const {
    for (auto& item : roleItems)
        if (player && item && item->RoleId() == player->roleId) return item.Get();
    return nullptr;
}

// --- A new turn

void UIMainUI::TryPlaySwitchBackAnimationOnEnterRound(State previous) {
    const int role = CurPlayer()->roleId;
    const bool entered = CurProcedure() == State::EnterRound && previous != State::EnterRound;
    if (role == _lastSwitchBackRoleId && !entered && !_forceSwitchBackAnimationOnNextEnterRound) return;
    _forceSwitchBackAnimationOnNextEnterRound = false;
    _lastSwitchBackRoleId = role;
    StopSwitchBackAnimation();
    _switchBackAnimationCoroutine = StartRoutine(PlaySwitchBackAnimation());
}

engine::Routine UIMainUI::PlaySwitchBackAnimation() {
    switchBackAnimator->SetEnabled(true);
    if (!switchBackAnimator->Play(switchBackAnimationState)) {
        engine::LogWarning("[UIMainUI] Animator state '{0}' is missing.", switchBackAnimationState);
        co_return;
    }
    _switchBackAnimationPlaying = true;
    co_await engine::Until([this] { return !switchBackAnimator->IsPlaying(switchBackAnimationState); });
    _switchBackAnimationCoroutine = {};
    StopSwitchBackAnimation();
}

void UIMainUI::StopSwitchBackAnimation() {
    std::exchange(_switchBackAnimationCoroutine, {}).Stop();
    if (std::exchange(_switchBackAnimationPlaying, false)) {
        _cashPresentationReadyAt = engine::Clock::UnscaledTime() + CashDelayAfterTransition;
        switchBackAnimator->Play(switchBackAnimationState, 1);
        switchBackAnimator->Advance(0);
    }
    switchBackAnimator->SetEnabled(false);
}

void UIMainUI::PrepareRoundTips() {
    ++_roundTipsTurnVersion;
    _roundTipsShown = false;
    GameUIMgr::Instance()->ClosePanel("UIEnterRoundTips");
}

bool UIMainUI::IsBehindNotices() const {
    auto& panels = *GameUIMgr::Instance();
    return panels.IsActive("UIEnterRoundTips") || panels.IsActive("UIBadTips") ||
           panels.IsActive("UIDisconnectBLE") || GameControlMgr::Instance()->IsMenuInputBlocked();
}

// Once a turn, whose it is. What has hidden the screen tries again when it closes.
void UIMainUI::TryShowEnterRoundTips() {
    const auto player = CurPlayer();
    if (_roundTipsShown || !IsPlaying() || GameControlMgr::Instance()->IsGameplayInputBlocked() ||
        !IsActiveAndEnabled() || IsBehindNotices() || player->TotalRestRound(false) > 0 ||
        ShouldWaitForOpeningGuide() ||
        !IsOneOf(CurProcedure(), {State::EnterRound, State::WaitUsePropOrThrowDice, State::InPrison}))
        return;
    _roundTipsShown = true;
    auto param = std::make_shared<UIEnterRoundTipsParam>();
    param->playerData = player;
    param->isValid = [screen = engine::Ref<UIMainUI>(this), player, turn = _roundTipsTurnVersion] {
        return screen && screen->_roundTipsTurnVersion == turn && screen->IsActiveAndEnabled() &&
               CurPlayer() == player && player->TotalRestRound(false) == 0 &&
               CurProcedure() != State::RestRound && !screen->ShouldWaitForOpeningGuide();
    };
    GameUIMgr::Instance()->ShowPanel("UIEnterRoundTips", param);
}

bool UIMainUI::ShouldWaitForOpeningGuide() const {
    const auto game = GameControlMgr::Instance()->GameControlData();
    if (!game || game->curRound != 1 || game->curPlayerIndex != 0 ||
        !GuideUtil::IsGameplayGuideEnabled(CurPlayer()))
        return false;
    return GuideUtil::IsRoundIntroductionActive() || std::ranges::any_of(FirstGuides, [&](int guide) {
               return !engine::Contains(game->completedGuides, guide) &&
                      GuideUtil::CheckGuideCondition(ConfigMgr::Instance()->GetGuideItem(guide));
           });
}

// --- What others look for

bool UIMainUI::TryGetGuideTargetRects(int guideId, Node& frame, Node& arrow) {
    frame = Object().FindBelow("guideKuang_" + std::to_string(guideId));
    arrow = Object().FindBelow("arrow_" + std::to_string(guideId));
    return frame || arrow;
}

void UIMainUI::OnSettingClick() {
    if (GameControlMgr::Instance()->IsGameplayInputBlocked() ||
        GameUIMgr::Instance()->IsLoadingOrActive("UIMenu"))
        return;
    SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonConfirm);
    GameUIMgr::Instance()->ShowPanel("UIMenu");
}

void UIMainUI::OnClickSetting() {
    UIPanelMgr::ShowSettingPanel(true);
}

}  // namespace Zantor
