// The lucky wheel: a press starts it, another one stops it, and it slows down on to the sector that was drawn
// when it started.
#include <array>
#include <cmath>
#include <numbers>
#include <optional>

#include "engine/animation/UiTweens.h"
#include "engine/core/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/PanelFrame.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/sound/IdleVoiceReminder.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/GameControlData.h"
#include "game/model/PanelRecords.h"
#include "led/sequences/LuckyWheelBoardFill.h"
#include "ui/effects/UIWheelAtmosphere.h"
#include "ui/effects/UIWheelSectorHighlight.h"
#include "ui/effects/UIWheelSparks.h"
#include "ui/panels/events/LuckyWheelRules.h"
#include "ui/widgets/RoleSpinePlayer.h"
#include "ui/widgets/UIBoardButtonFeedback.h"

namespace Zantor {

using engine::Clock;
using engine::Ease;
using engine::NextFrame;
using engine::Routine;
using engine::Seconds;
using engine::Tween;

namespace {

constexpr float SpinSpeed = 1080;  // degrees a second
constexpr float EarlyStopUnlockDelay = 1, EarlyStopSlowdownDuration = 1.25f;
constexpr float ShortestSlowdown = SpinSpeed * EarlyStopSlowdownDuration / 4;  // degrees
constexpr float ResultDelay = 0.35f, SectorFlashDuration = 0.42f, FlashPause = 0.1f;
constexpr float PointerFastFrequency = 13, PointerSlowFrequency = 1.5f, PointerMaxAngle = 12;
constexpr float SpinSoundVolume = 0.85f;
constexpr float ButtonBreathScale = 1.05f, ButtonBreathHalfDuration = 0.65f;
constexpr float ReminderSeconds = 5;
constexpr const char* IdlePrompt = "Assets/Sounds/systems/pleaseClickBtn.mp3";
constexpr const char* FlashSound = "Assets/Sounds/short/luckyWheelFlashLouder.wav";

float Within(float degrees) {  // one turn
    return degrees - 360 * std::floor(degrees / 360);
}
float Smooth(float x) {
    x = std::clamp(x, 0.0f, 1.0f);
    return x * x * (3 - 2 * x);
}

}  // namespace

class WheelItem : public engine::Component {
public:
    void Init(const LuckyWheelData& sector) {
        using namespace LuckyWheelRules;
        noReward->SetActive(sector.itemId == NoReward);
        cardGo->SetActive(sector.itemId == Card);
        cashGo->SetActive(sector.itemId == Cash);
        cashCount->SetText(std::to_string(sector.count));
    }
    // What is to come to rest under the pointer.
    const engine::Transform& Marker(const LuckyWheelData& sector) const {
        using namespace LuckyWheelRules;
        return sector.itemId == Cash   ? cashGo->GetTransform()
               : sector.itemId == Card ? CardImage->GetTransform()
                                       : noReward->GetTransform();
    }
    engine::Image* Picture() const { return CardImage.Get(); }

    void Bind(engine::Binder& bind) override {
        bind("noReward", noReward);
        bind("cardGo", cardGo);
        bind("cashGo", cashGo);
        bind("CardImage", CardImage);
        bind("cashCount", cashCount);
    }

private:
    engine::Ref<engine::SceneObject> noReward, cardGo, cashGo;
    engine::Ref<engine::Image> CardImage;
    engine::Ref<engine::Text> cashCount;
};
ZANTOR_CLASS(WheelItem, "WheelItem");

class UILuckyWheel : public PanelAbout<> {
public:
    void StartRolling();  // or ask it to stop, when it turns
    void StopRolling();
    void OnBack() override {}  // the turn waits for the wheel
    void BotStep(const std::shared_ptr<PlayerData>&) override {
        UIBoardButtonFeedback::ClickBot(this, "StartRolling");
    }
    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Hide() override;
    void Answer(PanelParam& last) override;

private:
    bool InitView();
    void ShowPlayer();
    void SetInput(bool accepts);
    void ShowSpeech(bool isShown);
    void Abort(const std::string& reason);
    void TellBadNews(const std::string& text);
    float CalculateTargetAngle(std::size_t index) const;
    void TurnTo(float angle);
    void UpdateSpinEffects(float strength);
    Routine FlyOff();
    Routine RollToSelectedItem();
    Routine ShowRewardAfterDelay();
    Routine FlashSector();
    void ShowSelectedReward();
    bool Wins() const { return prize && prize->refusal.empty(); }

    engine::Ref<engine::Image> streaks, puller;
    engine::Ref<engine::SceneObject> wheelRect, prizes, topRect, btnBreath, hub, hubJoy;
    engine::Ref<engine::SceneObject> stars;                  // over his head, as long as he is dizzy
    engine::Ref<engine::SceneObject> howToStart, howToStop;  // what the wheel says
    engine::Ref<engine::Button> press;
    engine::Ref<UIWheelAtmosphere> atmosphere;
    engine::Ref<UIWheelSectorHighlight> highLight;
    engine::Ref<UIWheelSparks> wheelSparks;
    engine::Ref<RoleSpinePlayer> role;
    std::vector<engine::Ref<WheelItem>> items;
    std::vector<engine::Ref<engine::Graphic>> speech;  // the bubble and all that stands in it
    float autoStopDelay = 5;

    std::shared_ptr<PlayerData> player;
    LuckyWheelRules::Sectors sectors;
    std::optional<LuckyWheelRules::Prize> prize;  // decided by the press that starts the wheel
    bool celebrates = false;                      // the sector does, also when he can't take what it holds
    float wheelAngle = 0, targetAngle = 0, pointerPhase = 0;
    bool isRolling = false, earlyStopRequested = false;
    Tween breath, pull;
    LuckyWheelBoardFill boardFill;
    IdleVoiceReminder idleReminder;
};
ZANTOR_CLASS(UILuckyWheel, "UILuckyWheel");

void UILuckyWheel::Bind(engine::Binder& bind) {
    bind("highLight", highLight);
    bind("streaks", streaks);
    bind("puller", puller);
    bind("wheelRect", wheelRect);
    bind("prizes", prizes);
    bind("topRect", topRect);
    bind("btnBreath", btnBreath);
    bind("hub", hub);
    bind("hubJoy", hubJoy);
    bind("press", press);
    bind("atmosphere", atmosphere);
    bind("wheelSparks", wheelSparks);
    bind("role", role);
    bind("stars", stars);
    bind("items", items);
    bind("speech", speech);
    bind("howToStart", howToStart);
    bind("howToStop", howToStop);
    bind("autoStopDelay", autoStopDelay);
    bind.Method("StartRolling", [this] { StartRolling(); });
}

void UILuckyWheel::Show() {
    player = GameControlMgr::Instance()->CurPlayerData();
    prize.reset();
    sectors.clear();
    isRolling = earlyStopRequested = false;
    wheelAngle = targetAngle = pointerPhase = 0;
    if (!player) return CloseSelf();
    SoundMgr::Instance()->PlayMusic(SoundPath::Bgms::LuckyWheel);
    ShowPlayer();
    SetInput(false);
    if (!InitView()) return;
    SetInput(true);

    if (player->isBot) return;
    const auto prompt = [] { SoundMgr::Instance()->PlaySound(IdlePrompt); };
    prompt();
    idleReminder.Start(
        this, ReminderSeconds, [this] { return !prize; },
        [] { return !GameUIMgr::Instance()->IsActive("UIGuide"); }, prompt);
}

bool UILuckyWheel::InitView() {
    sectors = LuckyWheelRules::GetSectors();
    if (items.size() != LuckyWheelRules::SlotCount || sectors.size() != items.size()) {
        const bool isDrawn = items.size() == LuckyWheelRules::SlotCount;
        const std::string text =
            isDrawn ? Localization::GetText("UILuckyWheel.text02",
                                            GameControlMgr::Instance()->GameControlData()->curRound)
                    : Localization::GetText("UILuckyWheel.text01");
        Abort(text);
        return false;
    }
    for (std::size_t i = 0; i < items.size(); ++i) {
        items[i]->Init(sectors[i]);
        if (sectors[i].itemId == LuckyWheelRules::Card)
            SetSpriteSync("Assets/Arts/UI/common/icon_card_" + std::to_string(sectors[i].count) + ".png",
                          items[i]->Picture());
    }
    return true;
}

// He hangs on the rim and pulls, in time with the button.
void UILuckyWheel::ShowPlayer() {
    SetSpriteSync(GameUtil::GetRoleKitPath("wheel_pull", player->roleId), puller.Get());
    role->SetPlayerData(player);
    role->Object().SetActive(false);
    puller->Object().SetActive(true);
    pull = Tween::Scale(puller->GetTransform(), 1.03f, ButtonBreathHalfDuration)
               .SetEase(Ease::InOutSine)
               .SetLoops(-1, engine::Loops::BackAndForth);
}

void UILuckyWheel::SetInput(bool accepts) {
    press->SetInteractable(accepts);
    breath.Kill();
    btnBreath->GetTransform().SetLocalScale({1, 1, 1});
    if (accepts)
        breath = Tween::Scale(btnBreath->GetTransform(), ButtonBreathScale, ButtonBreathHalfDuration)
                     .SetEase(Ease::InOutSine)
                     .SetLoops(-1, engine::Loops::BackAndForth);
}

void UILuckyWheel::StartRolling() {
    if (isRolling) return StopRolling();
    if (!press->Interactable() || prize) return;
    SetInput(false);
    const int index = LuckyWheelRules::SelectLuckyWheelDataIndexByWeight(sectors);
    if (index < 0) return Abort(Localization::GetText("UILuckyWheel.text03"));
    const auto selected = static_cast<std::size_t>(index);
    prize = LuckyWheelRules::GetPrize(sectors[selected], player);
    celebrates = LuckyWheelRules::HoldsPrize(sectors[selected]);
    targetAngle = CalculateTargetAngle(selected);
    idleReminder.Stop();
    ShowSpeech(false);
    isRolling = true;
    atmosphere->SetSpinning(true);
    SoundMgr::Instance()->PlayLoopShortSound(ShortSound::LuckyWheelSpin, SpinSoundVolume);
    boardFill.Start();
    StartRoutine(FlyOff());
    StartRoutine(RollToSelectedItem());
}

void UILuckyWheel::StopRolling() {
    if (!isRolling || !press->Interactable()) return;
    earlyStopRequested = true;
    SetInput(false);
}

// It speaks only of a button that can be pressed.
void UILuckyWheel::ShowSpeech(bool isShown) {
    for (auto& part : speech) engine::Fade(*part, isShown ? 1 : 0, 0.2);
}

// The wheel tears itself away from him.
Routine UILuckyWheel::FlyOff() {
    pull.Kill();
    puller->Object().SetActive(false);
    engine::Transform& figure = role->GetTransform();
    const engine::Vector2 ground = figure.AnchoredPosition();
    role->Object().SetActive(true);
    role->Play(RoleSpineAnimation::Idle);
    role->Play("eyes_wide", true, 1, 1);
    role->Play("mouth_gasp", true, 1, 2);
    figure.SetAnchoredPosition(ground + engine::Vector2(130, 90));
    figure.SetLocalAngle(24);
    Tween::MoveAnchoredX(figure, ground.x, 0.4);
    Tween::MoveAnchoredY(figure, ground.y, 0.4).SetEase(Ease::InQuad);
    co_await Seconds(0.4);
    figure.SetLocalAngle(0);
    role->Play("eyes_dizzy", true, 1, 1);
    role->Play("mouth_wave", true, 1, 2);
    stars->SetActive(true);
}

float UILuckyWheel::CalculateTargetAngle(std::size_t index) const {
    const engine::Transform& parent = Object().GetTransform();
    const auto middle = [&](const engine::Transform& part, float height) {
        const engine::Rect rect = part.LocalRect();
        return parent.ToLocal(part.ToWorld({rect.Center().x, rect.y + rect.height * height, 0}));
    };
    const engine::Vector3 center = middle(wheelRect->GetTransform(), 0.5f);
    const auto direction = [&](const engine::Vector3& point) {
        return std::atan2(point.y - center.y, point.x - center.x) * 180 / std::numbers::pi_v<float>;
    };
    const float marker = direction(middle(items[index]->Marker(sectors[index]), 0.5f));
    return wheelAngle - Within(marker - direction(middle(topRect->GetTransform(), 0)));
}

void UILuckyWheel::TurnTo(float angle) {
    wheelAngle = angle;
    wheelRect->GetTransform().SetLocalAngle(angle);
    prizes->GetTransform().SetLocalAngle(angle);
    boardFill.SetAngle(-angle, Clock::RealTime(), false);
}

void UILuckyWheel::UpdateSpinEffects(float strength) {
    SoundMgr::Instance()->SetLoopShortSoundSpeed(ShortSound::LuckyWheelSpin, 0.55f + 0.45f * strength,
                                                 SpinSoundVolume * Smooth(8 * strength));
    wheelSparks->SetSpinStrength(strength);
    streaks->SetAlpha(strength);
    const float frequency = PointerSlowFrequency + (PointerFastFrequency - PointerSlowFrequency) * strength;
    pointerPhase += 2 * std::numbers::pi_v<float> * frequency * static_cast<float>(Clock::Delta());
    topRect->GetTransform().SetLocalAngle(PointerMaxAngle * Smooth(strength) * std::sin(pointerPhase));
}

Routine UILuckyWheel::RollToSelectedItem() {
    hub->SetActive(false);
    hubJoy->SetActive(true);
    bool unlocked = false;
    for (float elapsed = 0; !earlyStopRequested; co_await NextFrame()) {
        const auto seconds = static_cast<float>(Clock::Delta());
        elapsed += seconds;
        TurnTo(wheelAngle - SpinSpeed * seconds);
        UpdateSpinEffects(1);
        if (elapsed >= EarlyStopUnlockDelay && !std::exchange(unlocked, true)) {
            SetInput(true);
            howToStart->SetActive(false);
            howToStop->SetActive(true);
            ShowSpeech(true);
        }
        if (elapsed >= std::max(autoStopDelay, EarlyStopUnlockDelay)) StartRolling();
    }

    ShowSpeech(false);
    stars->SetActive(false);
    role->Play("eyes_plead", true, 1, 1);
    float distance = Within(wheelAngle - targetAngle);
    if (distance < ShortestSlowdown) distance += 360;
    const float duration = 4 * distance / SpinSpeed, end = wheelAngle - distance;
    for (float elapsed = 0; elapsed < duration; co_await NextFrame()) {
        elapsed = std::min(duration, elapsed + static_cast<float>(Clock::Delta()));
        const float left = 1 - elapsed / duration;
        TurnTo(end + distance * left * left * left * left);
        UpdateSpinEffects(left * left * left);
    }
    SoundMgr::Instance()->StopLoopShortSound(ShortSound::LuckyWheelSpin);
    topRect->GetTransform().SetLocalAngle(0);
    boardFill.FinishSpin();
    isRolling = false;
    atmosphere->SetSpinning(false);
    wheelSparks->Stop(false);
    co_await ShowRewardAfterDelay();
}

Routine UILuckyWheel::ShowRewardAfterDelay() {
    const bool wins = Wins();
    if (celebrates) atmosphere->Celebrate();
    hub->SetActive(!wins);
    hubJoy->SetActive(wins);
    role->Stop(1);
    role->Stop(2);
    role->Play(wins ? RoleSpineAnimation::Happy2 : RoleSpineAnimation::Sad);
    highLight->SetAlpha(0);
    highLight->Object().SetActive(true);
    co_await FlashSector();
    co_await Seconds(FlashPause);
    co_await FlashSector();
    highLight->Object().SetActive(false);
    co_await Seconds(ResultDelay);
    ShowSelectedReward();
}

Routine UILuckyWheel::FlashSector() {
    if (celebrates) SoundMgr::Instance()->PlayShortSound(FlashSound);
    for (float elapsed = 0; elapsed < SectorFlashDuration; co_await NextFrame()) {
        elapsed += static_cast<float>(Clock::Delta());
        const float at = elapsed / SectorFlashDuration;
        highLight->SetAlpha(at < 0.65f ? Smooth(at / 0.2f) : 1 - Smooth((at - 0.65f) / 0.35f));
    }
}

void UILuckyWheel::ShowSelectedReward() {
    if (!prize) return CloseSelf();
    if (!Wins()) return TellBadNews(Localization::GetText(prize->refusal));
    RewardData line;
    line.player = player;
    line.rewardId = prize->card ? prize->card->id : 0;
    line.count = prize->card ? 1 : prize->cash;
    UIPanelMgr::ShowRewardPanle({line}, WhileShown([this] { CloseSelf(); }));
}

void UILuckyWheel::Abort(const std::string& reason) {
    engine::LogError("[UILuckyWheel] {0}", reason);
    idleReminder.Stop();
    TellBadNews(reason);
}

void UILuckyWheel::TellBadNews(const std::string& text) {
    UIPanelMgr::ShowBadTipsPanel(text, player, WhileShown([this] { CloseSelf(); }));
}

void UILuckyWheel::Hide() {
    SoundMgr::Instance()->StopLoopShortSound(ShortSound::LuckyWheelSpin);
    SoundMgr::Instance()->PlayMusic(SoundPath::Bgms::Common);
    idleReminder.Stop();
    boardFill.Stop();
    wheelSparks->Stop(true);
    role->StopAll();
}

// What was drawn is his, also when the panel was closed before it could say so.
void UILuckyWheel::Answer(PanelParam&) {
    if (!player) return;
    if (const auto won = std::exchange(prize, std::nullopt)) LuckyWheelRules::Give(*won, player);
    GameControlMgr::Instance()->NextPlayer();
}

}  // namespace Zantor
