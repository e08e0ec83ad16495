#include "ui/panels/events/UIPrison.h"

#include <algorithm>

#include "bots/BotLog.h"
#include "bots/BotStrategySettings.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/platform/Device.h"
#include "engine/ui/Image.h"
#include "engine/ui/Input.h"
#include "engine/ui/TextField.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/InputHolds.h"
#include "game/flow/MessageCenterMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/PanelRecords.h"
#include "game/model/PlayerFinanceService.h"
#include "ui/effects/UIPrisonWheelFx.h"
#include "ui/widgets/LuckyWheelItem.h"
#include "ui/widgets/LuckyWheelParent.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

ZANTOR_CLASS(UIPrison, "UIPrison");

using engine::Clock;
using engine::Seconds;

namespace {

constexpr double DiceStopAnimationDelay = 1, RevealDelay = 0.5, SlideSeconds = 0.5, AnnounceDelay = 1.5;
constexpr float ReminderSeconds = 5;

// How he sits in the cell: his size, and how far his feet are below the gate's mouth.
struct Seat {
    float scale, depth;
};
constexpr Seat Seats[] = {{0.66f, 460}, {0.66f, 438}, {0.6f, 378}, {0.62f, 408}};

}  // namespace

void UIPrison::Bind(engine::Binder& bind) {
    bind("luckyWheelParents", luckyWheelParents);
    bind("lights", lights);
    bind("leftSelectedItem", leftSelectedItem);
    bind("rightSelectedItem", rightSelectedItem);
    bind("selectedLucky", selectedLucky);
    bind("fists", fists);
    bind("role", role);
}

void UIPrison::Show() {
    player = GameControlMgr::Instance()->CurPlayerData();
    sentence.reset();
    lostCards.clear();
    botThrewAt.reset();
    trackingWheelLights = false;
    if (!player) return CloseSelf();
    SoundMgr::Instance()->PlayMusic(SoundPath::Bgms::Prison);

    penalties = PrisonRules::GetPenalties(luckyWheelParents[0]->Items().size());
    coefficients = PrisonRules::GetCoefficients(luckyWheelParents[1]->Items().size());
    std::vector<const PrisonData*> shown;
    for (auto& penalty : penalties) shown.push_back(&penalty);
    luckyWheelParents[0]->InitLeft_Prison(shown);
    luckyWheelParents[1]->InitRight(coefficients);

    role->SetPlayerData(player, RoleSpineAnimation::Idle);
    const Seat& seat = Seats[std::clamp(player->roleId, 1, 4) - 1];
    role->GetTransform().SetLocalScale({seat.scale, seat.scale, 1});
    role->GetTransform().SetAnchoredPosition(role->GetTransform().AnchoredPosition() +
                                             engine::Vector2(0, Seats[0].depth - seat.depth));
    for (auto* fist : fists->GetAllInChildren<engine::Image>())
        SetSpriteSync(GameUtil::GetRoleKitPath("fist", player->roleId), fist);
    ShowFace("eyes_plead", "mouth_wave");
    MoveEntrance(0);

    if (player->isBot) return;
    const auto prompt = [] { SoundMgr::Instance()->PlaySystemVoice(SystemVoice::PleaseThrowDice1); };
    prompt();
    idleReminder.Start(
        this, ReminderSeconds, [] { return true; },
        [] { return !GameUIMgr::Instance()->IsActive("UIGuide"); }, prompt);
}

void UIPrison::ShowFace(const char* eyes, const char* mouth) {
    role->Play(eyes, true, 1, 1);
    role->Play(mouth, true, 1, 2);
}

void UIPrison::MoveEntrance(float to) {
    auto* animator = Object().Get<engine::Animator>();
    if (animator && animator->Play("enter", to)) animator->Advance(0);
}

void UIPrison::OnDicePickedUp() {
    if (!CanRoll()) return;
    MoveEntrance(1);
    idleReminder.Stop();
    SoundMgr::Instance()->PlayMusic(SoundPath::Bgms::PaoMaDeng);
    for (auto& wheel : luckyWheelParents) wheel->PiecePickUpAnim();
    for (auto& light : lights) light->Begin();
    ShowFace("eyes_wide", "mouth_gasp");
    if (!std::exchange(trackingWheelLights, true)) boardFill.Start();
}

// Developers have keys in place of the dice, whenever a person could throw: F5 picks them up, F6 throws.
void UIPrison::OnUpdate() {
    const engine::Input& input = engine::Input::App();
    auto& control = *GameControlMgr::Instance();
    const auto& panels = *GameUIMgr::Instance();
    if (!engine::Device::Settings().developer || !CanRoll() || player->isBot ||
        control.MainProcedure() != GameMainProcedure::PlayGame || panels.IsActive("UIMenu") ||
        panels.IsActive("UIGuide") || InputHolds::Any() || engine::TextField::Focused())
        return;
    if (input.KeyBegan(engine::KeyCode::F5)) {
        if (control.GetCurrentState() == PlayGameProcedure::PickUpDices)
            OnDicePickedUp();
        else
            control.ChangeGameState(PlayGameProcedure::PickUpDices);
    }
    if (input.KeyBegan(engine::KeyCode::F6)) MessageCenterMgr::Instance()->OnDiceResult();
}

// The board shows the same cells as the screen.
void UIPrison::OnLateUpdate() {
    if (!trackingWheelLights) return;
    boardFill.SetPrisonHighlights(luckyWheelParents[0]->HighlightedIndex(),
                                  luckyWheelParents[1]->HighlightedIndex(), Clock::RealTime(), false);
}

void UIPrison::OnDiceResult(int dice1, int dice2) {
    if (!CanRoll()) return;
    MoveEntrance(1);
    idleReminder.Stop();
    const int faces[] = {std::clamp(dice1, 1, 6), std::clamp(dice2, 1, 6)};
    for (std::size_t i = 0; i < luckyWheelParents.size(); ++i) {
        chosen[i] = static_cast<std::size_t>(faces[i] - 1);
        if (chosen[i] < luckyWheelParents[i]->Items().size()) continue;
        const std::string text = Localization::GetText(i == 0 ? "UIPrison.text02" : "UIPrison.text03");
        engine::LogError("[UIPrison] {0}", text);
        sentence = PrisonRules::Sentence();
        return Tell(false, text);
    }
    for (std::size_t i = 0; i < luckyWheelParents.size(); ++i) {
        luckyWheelParents[i]->PieceStop(faces[i], faces[i] - 1);
        lights[i]->Finish();
    }
    sentence = PrisonRules::Sentence{penalties[chosen[0]], coefficients[chosen[1]]};
    if (sentence->penalty.itemId == PrisonRules::Cards)
        lostCards = PrisonRules::ChooseCards(player, sentence->coefficient);

    if (!std::exchange(trackingWheelLights, false)) boardFill.Start();
    boardFill.SetPrisonHighlights(faces[0] - 1, faces[1] - 1, Clock::RealTime(), true);
    ShowFace("eyes_shut", "mouth_grit");
    SoundMgr::Instance()->StopMusic();
    StartRoutine(ShowSelected(*sentence));
}

engine::Routine UIPrison::ShowSelected(PrisonRules::Sentence result) {
    co_await Seconds(DiceStopAnimationDelay);
    boardFill.FinishSpin();
    co_await Seconds(RevealDelay);
    ShowFace("eyes_wide", "mouth_gasp");
    if (!result.IsPunished(player)) {
        Tell(true, Localization::GetText("UIPrison.text04"));
        co_return;
    }
    leftSelectedItem->InitPrisonItem(&result.penalty);
    rightSelectedItem->InitCoefficient(result.coefficient);
    selectedLucky->SetActive(true);
    SlideIn(*leftSelectedItem, *luckyWheelParents[0]->Items()[chosen[0]]);
    SlideIn(*rightSelectedItem, *luckyWheelParents[1]->Items()[chosen[1]]);
    for (auto& wheel : luckyWheelParents) wheel->Object().SetActive(false);
    SoundMgr::Instance()->PlayShortSound(SoundPath::Shorts::PrisonResultReveal);
    co_await Seconds(AnnounceDelay);
    Announce(result);
    selectedLucky->SetActive(false);  // what is announced covers them
}

void UIPrison::SlideIn(LuckyWheelItem& cell, const LuckyWheelItem& from) {
    engine::Transform& place = cell.GetTransform();
    const engine::Vector2 end = place.AnchoredPosition();
    place.SetPosition(from.GetTransform().Position());
    engine::Tween::MoveAnchored(place, end, SlideSeconds);
}

void UIPrison::Announce(const PrisonRules::Sentence& result) {
    const int amount = result.GetPunishAmount(player);
    const int kind = result.penalty.itemId;
    if (kind != PrisonRules::Cards)
        return Tell(false, Localization::GetText(
                               kind == PrisonRules::Cash ? "UIPrison.text07" : "UIPrison.text08", amount));
    if (lostCards.empty()) return Tell(true, Localization::GetText("UIPrison.text06"));
    std::vector<RewardData> lines;
    for (const int card : lostCards) {
        RewardData& line = lines.emplace_back();
        line.player = player;
        line.rewardId = card;
        line.count = 1;
        line.isLose = true;
    }
    UIPanelMgr::ShowLosePanel(lines, WhileShown([this] { CloseSelf(); }));
}

void UIPrison::Tell(bool good, const std::string& text) {
    const auto close = WhileShown([this] { CloseSelf(); });
    good ? UIPanelMgr::ShowGoodTipsPanle(text, player, close)
         : UIPanelMgr::ShowBadTipsPanel(text, player, close);
}

void UIPrison::BotStep(const std::shared_ptr<PlayerData>& bot) {
    if (!CanRoll()) return;
    const double now = Clock::Time();
    if (!botThrewAt) {
        botThrewAt = now;
        return OnDicePickedUp();
    }
    if (now - *botThrewAt < std::max(BotStrategySettings::Current().diceRollSeconds, 0.5f)) return;
    const int first = engine::Random::Range(1, 7), second = engine::Random::Range(1, 7);
    BotLog::Write(bot, engine::Format("监狱掷骰子：{0}+{1}", first, second));
    OnDiceResult(first, second);
}

void UIPrison::Hide() {
    trackingWheelLights = false;
    for (auto& light : lights) light->ResetFx();
    boardFill.Stop();
    idleReminder.Stop();
    role->StopAll();
    SoundMgr::Instance()->PlayMusic(SoundPath::Bgms::Common);
}

// What the dice said holds, also when the panel was closed before it could say so.
void UIPrison::Answer(PanelParam&) {
    if (!player) return;
    PrisonRules::Serve(std::exchange(sentence, std::nullopt).value_or(PrisonRules::Sentence()), player,
                       lostCards);
}

}  // namespace Zantor
