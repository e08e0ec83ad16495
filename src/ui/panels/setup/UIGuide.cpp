#include "ui/panels/setup/UIGuide.h"

#include "board_link/MessageProcessor.h"
#include "bots/BotTurnRunner.h"
#include "cards/PlayerCardService.h"
#include "engine/core/Lists.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "foundation/assets/LocalizedSpriteLoader.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/GameEventMgr.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "foundation/TimerManager.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/MessageCenterMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GameEvents.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMovementService.h"
#include "led/engine/BoardButtonLedController.h"
#include "ui/panels/main_screen/UIMainUI.h"
#include "ui/widgets/Entrance.h"
#include "ui/widgets/UIBoardButtonFeedback.h"
#include "ui/widgets/UIGuideHoleMask.h"

namespace Zantor {

using engine::Ease;
using engine::Format;
using engine::Tween;
using engine::Vector2;
using engine::Vector3;

namespace {

ZANTOR_CLASS(UIGuide, "UIGuide");

constexpr const char* AppearSound = "Assets/Sounds/short/guideImageAppear.mp3";
constexpr const char* BetweenPurchaseVoices = "Assets/Sounds/guide/guide_4_1_1.mp3";
constexpr int PurchaseParts = 3, CardParts = 3, LastStep = 6;

// Where a picture goes when it has been seen, so that one sees again what it is about.
constexpr Vector2 SmallPlace{425, 125};
constexpr float SmallScale = 0.6f;
constexpr double HoldSeconds = 1, MoveSeconds = 1;
enum class PictureMotion { None, Shrinks, Grows };  // of a step's record

constexpr float NoSoundGuideDuration = 2;

std::string VoicePath(const std::string& name) {
    return UIGuide::BuildAssetPath(name, "Assets/Sounds/guide/{0}.mp3", ".mp3");
}

std::shared_ptr<PlayerData> CurrentPlayer() {
    return GameControlMgr::Instance()->CurPlayerData();
}

// Lies over the other one, wherever both hang; with its size as well.
void PlaceOver(engine::SceneObject& object, engine::SceneObject& source, bool sized) {
    engine::Transform &place = object.GetTransform(), &from = source.GetTransform();
    const engine::Rect rect = from.LocalRect();
    if (rect.width <= 0 || rect.height <= 0) return;
    place.SetPosition(from.ToWorld(Vector3(rect.Center(), 0)));
    place.SetRotation(from.Rotation());
    if (sized) place.SetSizeDelta(rect.Size() * Vector2(from.Scale()) / Vector2(place.Scale()));
    object.SetActive(true);
}

engine::Routine AfterThisFrame(Action next) {
    co_await engine::FrameEnd();
    next();
}

}  // namespace

int UIGuide::Step() const {
    return IsActiveAndEnabled() && !_isCompleted && param && param->config ? param->config->id : 0;
}

std::string UIGuide::BuildAssetPath(std::string name, std::string_view format, std::string_view extension) {
    if (name.empty()) return "";
    const std::size_t stem = name.size() - std::min(name.size(), extension.size());
    const bool hasExtension = SoundPath::StartsWith(std::string_view(name).substr(stem), extension);
    if (SoundPath::StartsWith(name, "Assets/")) return hasExtension ? name : name.append(extension);
    return Format(format, hasExtension ? name.substr(0, stem) : name);
}

UIMainUI* UIGuide::MainScreen() {
    return GameUIMgr::Instance()->GetPanel<UIMainUI>();
}

// --- One showing.

void UIGuide::Show() {
    _isCompleted = _waitingForFirstDiceThrow = _waitingForFirstCardUse = _ready = false;
    const auto player = CurrentPlayer();
    if (BotTurnRunner::IsBotTurn() || (player && player->isBot)) return CloseSelf();
    if (!param->config) return CompleteCurrentGuide();

    GuideUtil::StartGuide(param->config);
    if (Step() <= 2) {
        MessageProcessor::Instance()->ResetDice();
        BoardButtonLedController::TurnOffAll(this);
    }
    languageListener_ = Localization::AddLanguageChanged([this] { LoadPicture(); });
    SetPicture(Step() <= 2   ? ""
               : Step() == 3 ? "guide_3_" + (player ? player->RoleConfig()->icon : "")
                             : param->config->icon);
    RefreshGuideDescription(1);
    SetGuideTips(param->config->content);
    RefreshGuideTargets();
    PlayHighlightEntrance();
    SoundMgr::Instance()->SetGuideMusicDucking(this, true);
    Speak();
}

void UIGuide::Hide() {
    Localization::RemoveLanguageChanged(std::exchange(languageListener_, -1));
    if (SoundMgr::haveInstance()) SoundMgr::Instance()->SetGuideMusicDucking(this, false);
    BoardButtonLedController::TurnOffAll(this);
    ++imageRequest_;
    ++pictures_;
    maskGo->SetHole(nullptr);
}

void UIGuide::Answer(UIGuideParam& last) {
    if (!_isCompleted) GuideUtil::CancelGuide(last.config);
    if (last.onClose) CoroutineCaller::Instance()->Call(AfterThisFrame(last.onClose));
}

void UIGuide::CompleteCurrentGuide() {
    if (std::exchange(_isCompleted, true)) return;
    const GuideItem* done = param->config;
    GuideUtil::CompleteGuide(done);
    CloseSelf();
    if (UIMainUI* screen = MainScreen(); screen && done && done->id <= 2) screen->Refresh();
}

// --- What is said.

void UIGuide::Speak() {
    switch (Step()) {
        case 1:
            return Say("guide_1_1", [this] { OnFirstThrowExplained(); });
        case 2:
            return ExplainCards(1);
        case 3: {
            const auto player = CurrentPlayer();
            if (!player || !player->NextPosPlotConfig()) return;
            const bool byTrap = player->CardService().ConsumePendingPathTrapGotoVoice();
            return SoundMgr::Instance()->PlayGotoVoice(player->NextPosPlotConfig()->sound, byTrap);
        }
        case 4:
            return ExplainPurchase(1);
        case 5:
        case 6:
            return ExplainPicture(Format("guide_{0}", Step()));
        default:
            return ExplainByRecord();
    }
}

// Whatever comes next only happens while the same step shows.
void UIGuide::Say(const std::string& voice, Action next) {
    SoundMgr::Instance()->PlaySound(VoicePath(voice), 1,
                                    WhileShown([this, step = Step(), next = std::move(next)] {
                                        if (step != 0 && step == Step()) next();
                                    }));
}

// His cards are explained in the same breath, and only then the opener goes on.
void UIGuide::OnFirstThrowExplained() {
    const GuideItem* cards = ConfigMgr::Instance()->GetGuideItem(2);
    const auto game = GameControlMgr::Instance()->GameControlData();
    if (!cards || !game || engine::Contains(game->completedGuides, 2)) return CompleteCurrentGuide();
    _isCompleted = true;
    GuideUtil::CompleteGuide(param->config);
    UIPanelMgr::ShowGuide(cards, std::exchange(param->onClose, nullptr));
}

void UIGuide::ExplainCards(int part) {
    if (part < CardParts) {
        SetGuideTips(Localization::GetText(Format("UIGuide_2_{0}", part)));
    } else {
        SetGuideTips("");
        btns2->SetActive(true);
        for (auto& button : {btns2_1, btns2_2, btns2_3}) button->SetInteractable(false);
        if (UIMainUI* screen = MainScreen()) screen->Refresh();
    }
    RefreshGuideTargets();
    if (part == CardParts) RefreshCardGuideButtons();
    Say(Format("guide_2_{0}", part),
        [this, part] { part < CardParts ? ExplainCards(part + 1) : CompleteCurrentGuide(); });
}

void UIGuide::ExplainPurchase(int part) {
    SetPicture(Format("guide_4_{0}", part));
    RefreshGuideDescription(part);
    if (part == 1) StartRoutine(SoundMgr::Instance()->PrewarmSound(BetweenPurchaseVoices));
    const Action next = [this, part] { part < PurchaseParts ? ExplainPurchase(part + 1) : AwaitButton(); };
    Say(Format("guide_4_{0}", part), part > 1 ? next : [this, next] { Say(BetweenPurchaseVoices, next); });
}

void UIGuide::ExplainPicture(const std::string& name) {
    SetPicture(name);
    RefreshGuideDescription(1);
    if (Step() == 6) BoardButtonLedController::TurnOffAll(this);
    Say(name, [this] { AwaitButton(); });
}

// Without a voice it takes its time, unless it waits for what the player does.
void UIGuide::ExplainByRecord() {
    const bool endsByItself = param->config->completedWay == GuideCompletedType::SoundCompleted;
    if (const std::string voice = GetGuideSoundPath(); !voice.empty())
        Say(voice, [this, endsByItself] {
            if (endsByItself) CompleteCurrentGuide();
        });
    else if (endsByItself)
        StartRoutine(CompleteAfterDelay(GetConfiguredDuration()));
}

engine::Routine UIGuide::CompleteAfterDelay(float seconds) {
    co_await engine::Seconds(seconds);
    CompleteCurrentGuide();
}

float UIGuide::GetConfiguredDuration() const {
    return param && param->config && param->config->duration > 0 ? param->config->duration
                                                                 : NoSoundGuideDuration;
}

std::string UIGuide::GetGuideSoundPath() const {
    return param && param->config ? VoicePath(param->config->sound) : "";
}

// Any of the three will do, and all are lit.
void UIGuide::AwaitButton() {
    _ready = true;
    btns->SetActive(true);
}

// --- What is pressed.

bool UIGuide::TryCompleteAndConsumeBoardButton(int buttonMask) {
    if (!param || !param->config) return false;
    switch (param->config->id) {
        case 1:
            return true;
        case 2:
            HandleCardGuideButton(buttonMask);
            return true;
        case 4:
        case 5:
        case 6:
            TryCompleteByBoardButton(buttonMask);
            return true;
        default:
            return false;
    }
}

bool UIGuide::TryCompleteByBoardButton(int buttonMask) {
    if (!_ready || Step() < 4 || (buttonMask != 1 && buttonMask != 2 && buttonMask != 4)) return false;
    btns->Get<Entrance>()->Finish();  // the press is to be seen
    UIBoardButtonFeedback::Click(this, gotIt.Get(), [this] { CompleteCurrentGuide(); });
    return true;
}

bool UIGuide::TryCompleteGuide(int guideId) {
    if (guideId == 0 || guideId != Step() || (guideId >= 4 && guideId <= LastStep) ||
        (guideId == 1 && !IsWaitingForFirstDiceThrow()) || (guideId == 2 && !IsWaitingForFirstCardUse()))
        return false;
    CompleteCurrentGuide();
    return true;
}

void UIGuide::OnBack() {
    if (Step() > LastStep) UIPanelBase::OnBack();
}

// On the screen, not on the board. The game hears of what isn't meant for the tutorial.
void UIGuide::Press(int buttonMask) {
    if (TryCompleteAndConsumeBoardButton(buttonMask)) return;
    ClickBoardBtn event;
    event.btnId = buttonMask;
    GameEventMgr::BroadcastNow(event);
}

void UIGuide::RefreshCardGuideButtons() {
    UIMainUI* screen = MainScreen();
    if (IsWaitingForFirstCardUse()) btns2_2->SetInteractable(screen && screen->CanUseSelectedCardInGuide());
}

void UIGuide::HandleCardGuideButton(int buttonMask) {
    UIMainUI* screen = MainScreen();
    if (!IsWaitingForFirstCardUse() || !screen) return;
    if (buttonMask == 2 && !screen->CanUseSelectedCardInGuide()) return RefreshCardGuideButtons();
    const auto& button = buttonMask == 1 ? btns2_1 : buttonMask == 2 ? btns2_2 : btns2_3;
    UIBoardButtonFeedback::Click(this, button.Get(), [this, buttonMask] {
        if (UIMainUI* now = MainScreen()) now->HandleCardGuideButton(buttonMask);
        RefreshCardGuideButtons();
    });
}

// --- What is seen.

void UIGuide::SetPicture(const std::string& name) {
    _guideImagePath = name;
    picture->SetActive(!name.empty());
    guideImage->SetEnabled(false);
    ++pictures_;
    LoadPicture();
    if (!name.empty()) StartRoutine(PlayOpenAnimation());
}

std::string UIGuide::GetGuideIconPath(const std::string& icon) {
    return BuildAssetPath(icon, "Assets/Arts/UI/guide/{0}.png", ".png");
}

// In the language of the moment.
void UIGuide::LoadPicture() {
    const int request = ++imageRequest_;
    if (_guideImagePath.empty()) return;
    StartRoutine(LocalizedSpriteLoader::LoadAsync(GetGuideIconPath(_guideImagePath), &Object(),
                                                  WhileShown([this, request](auto sprite) {
                                                      if (request != imageRequest_) return;
                                                      guideImage->SetSprite(sprite);
                                                      guideImage->SetEnabled(sprite != nullptr);
                                                      picture->SetActive(sprite != nullptr);
                                                  })));
}

// It appears, is looked at, and makes room.
engine::Routine UIGuide::PlayOpenAnimation() {
    const int shown = pictures_;
    engine::Transform& place = picture->GetTransform();
    Tween::KillOn(*picture);
    const auto motion = static_cast<PictureMotion>(param->config->scaleAnim);
    const bool isSmall = motion == PictureMotion::Grows;
    place.SetLocalScale(Vector3(0));
    place.SetAnchoredPosition(isSmall ? SmallPlace : Vector2(0, 0));
    co_await engine::Until([this] { return guideImage->IsEnabled() || !picture->IsActiveSelf(); });
    if (shown != pictures_ || !picture->IsActiveSelf()) co_return;
    SoundMgr::Instance()->PlayShortSound(AppearSound);
    co_await Tween::Scale(place, isSmall ? SmallScale : 1, 0.35).SetEase(Ease::OutBack).SetUnscaled().Done();
    if (shown != pictures_ || motion == PictureMotion::None) co_return;
    co_await engine::RealSeconds(HoldSeconds);
    if (shown != pictures_) co_return;
    const bool grows = motion == PictureMotion::Grows;
    Tween::Scale(place, grows ? 1 : SmallScale, MoveSeconds).SetEase(Ease::InOutSine).SetUnscaled();
    Tween::MoveAnchored(place, grows ? Vector2(0, 0) : SmallPlace, MoveSeconds)
        .SetEase(Ease::InOutSine)
        .SetUnscaled();
}

void UIGuide::RefreshGuideDescription(int part) {
    std::string text;
    if (Step() == 3) {
        const auto player = CurrentPlayer();
        const PlotItem* target = player ? player->NextPosPlotConfig() : nullptr;
        text = Localization::GetText("UIGuide.extra04", target ? target->LocalizedName() : std::string());
    } else if (Step() == 4) {
        text = Localization::GetText(Format("UIGuide.extra0{0}", part));
    } else if (Step() == 5 || Step() == 6) {
        text = Localization::GetText(Format("UIGuide.extra0{0}", Step()));
    }
    guideDesc->SetText(text);
}

void UIGuide::SetGuideTips(const std::string& content) {
    const auto player = CurrentPlayer();
    std::string text = content;
    if (const auto at = text.find("{0}"); at != std::string::npos)
        text.replace(at, 3, player && player->RoleConfig() ? player->RoleConfig()->LocalizedName() : "");
    guideTips->SetText(text);
    tips->SetActive(!text.empty());
}

// What the first two steps are about is on the main screen. Without it, all of the screen is dark.
void UIGuide::RefreshGuideTargets() {
    arrowRect->SetActive(false);
    kuangRect->SetActive(false);
    ApplyUiGuideTargets();
    maskGo->Object().SetActive(Step() <= LastStep);
    ApplyHighlightScale();
}

bool UIGuide::ApplyUiGuideTargets() {
    UIMainUI* screen = MainScreen();
    if (!screen || Step() > 2) return false;
    Node frame, arrow;
    screen->TryGetGuideTargetRects(Step(), frame, arrow);
    kuangRect->GetTransform().SetLocalScale(Vector3(1));
    if (frame) PlaceOver(*kuangRect, *frame, true);
    if (arrow && Step() == 1) PlaceOver(*arrowRect, *arrow, false);
    if (Step() == 2) {
        if (const Node anchor = screen->GetCardGuideButtonAnchor())
            btns2->GetTransform().SetPosition(anchor->GetTransform().Position());
        if (const Node anchor = screen->GetCardGuideTipsAnchor())
            tips->GetTransform().SetPosition(anchor->GetTransform().Position());
    }
    return kuangRect->IsActiveSelf();
}

// The window follows the frame as it settles.
void UIGuide::ApplyHighlightScale() {
    kuangRect->GetTransform().SetLocalScale(Vector3(_frameEntranceFactor));
    maskGo->SetHole(kuangRect->IsActiveSelf() ? &kuangRect->GetTransform() : nullptr);
}

void UIGuide::PlayHighlightEntrance() {
    auto fade = [](engine::SceneObject& object, double delay, double seconds, Ease ease) {
        auto& group = object.GetOrAdd<engine::CanvasGroup>();
        group.SetAlpha(0);
        Tween::Of<&engine::CanvasGroup::Alpha, &engine::CanvasGroup::SetAlpha>(group, 1.0f, seconds)
            .SetDelay(delay)
            .SetEase(ease)
            .SetUnscaled();
    };
    fade(maskGo->Object(), 0, 0.75, Ease::InOutSine);
    _frameEntranceFactor = 1;
    if (!kuangRect->IsActiveSelf()) return;
    fade(*kuangRect, 0.08, 0.2, Ease::OutCubic);
    _frameEntranceFactor = 1.35f;
    ApplyHighlightScale();
    Tween::Value([this] { return _frameEntranceFactor; },
                 [this](float factor) {
                     _frameEntranceFactor = factor;
                     ApplyHighlightScale();
                 },
                 1.0f, 0.65)
        .SetDelay(0.08)
        .SetEase({Ease::OutBack, 1.25f})
        .SetUnscaled()
        .SetTarget(*this);
}

// --- What nothing in the game calls.

void UIGuide::SetBoardButtonsReady() {
    for (const int button : {0, 1, 2}) BoardButtonLedController::SetLight(button, {0, 1, 0}, true, this);
}

void UIGuide::SetRectCenter(engine::Transform& rect, Vector2 center) {
    rect.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    rect.SetPivot({0.5f, 0.5f});
    rect.SetLocalPosition({center, rect.LocalPosition().z});
}

void UIGuide::SetRectCenterAndSize(engine::Transform& rect, Vector2 center, Vector2 size) {
    SetRectCenter(rect, center);
    rect.SetSizeDelta(size);
}

void UIGuide::Bind(engine::Binder& bind) {
    bind("maskGo", maskGo);
    bind("guideImage", guideImage);
    bind("guideDesc", guideDesc);
    bind("guideTips", guideTips);
    bind("picture", picture);
    bind("tips", tips);
    bind("arrowRect", arrowRect);
    bind("kuangRect", kuangRect);
    bind("btns", btns);
    bind("btns2", btns2);
    bind("gotIt", gotIt);
    bind("btns2_1", btns2_1);
    bind("btns2_2", btns2_2);
    bind("btns2_3", btns2_3);
    bind.Method("OnClickBtn1", [this] { Press(1); });
    bind.Method("OnClickBtn2", [this] { Press(2); });
    bind.Method("OnClickBtn3", [this] { Press(4); });
    BindShortcuts(bind);
}

// For developers, who have no table at hand; see tools/ScreenCommands.h.
void UIGuide::BindShortcuts(engine::Binder& bind) {
    bind.Method("ThrowDice", [this] {
        const auto control = GameControlMgr::Instance();
        const auto state = control->GetCurrentState();
        if (state == PlayGameProcedure::WaitUsePropOrThrowDice || state == PlayGameProcedure::InPrison)
            control->ChangeGameState(PlayGameProcedure::PickUpDices);
        TimerManager::Instance()->AddTimerCounter(
            2, [](auto&) { MessageCenterMgr::Instance()->OnDiceResult(); }, &Object());
    });
    bind.Method("MovePiece", [] {
        const auto control = GameControlMgr::Instance();
        control->ChangeGameState(PlayGameProcedure::PickUpDices);
        if (const auto movement = control->CurMovementService()) movement->PutdownPiece();
    });
    bind.Method("UseCard", [] { MessageProcessor::Instance()->TryEnterSelectCardBySwipe(); });
}

}  // namespace Zantor
