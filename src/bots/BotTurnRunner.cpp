#include "bots/BotTurnRunner.h"

#include <algorithm>

#include "bots/BotLog.h"
#include "bots/BotStrategy.h"
#include "bots/BotStrategySettings.h"
#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/scene/Scene.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelBase.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/RoleChargeUtil.h"
#include "led/engine/LedAddressing.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/main_screen/UIMainUI.h"
#include "ui/panels/setup/UISetting.h"
#include "ui/widgets/UIBoardButtonFeedback.h"

namespace Zantor {

using engine::Clock;
using engine::Routine;
using State = PlayGameProcedure;

ZANTOR_CLASS(BotTurnRunner, "BotTurnRunner");

namespace {

constexpr double StandstillSeconds = 60;
constexpr int LongestLight = LedAddressing::SquareCount;  // a light that grows covers each square once

const BotStrategySettings& Settings() {
    return BotStrategySettings::Current();
}

double AtLeast(float seconds, double least) {
    return std::max<double>(seconds, least);
}

bool IsHeld() {
    return BotTurnRunner::IsPaused() || BotTurnRunner::FindModalPanel();
}

// All panels of the lowest band ask him, or show something, and cover the game's screen with its menu button.
bool IsQuestionOpen() {
    return std::ranges::any_of(GameUIMgr::Instance()->GetAllActivePanelInfo(), [](auto& info) {
        return info.depth == static_cast<int>(PanelDepth::Depth_1) &&
               info.panelScript->Object().Name() != "UIMainUI";
    });
}

bool GameIsOver() {
    auto& panels = *GameUIMgr::Instance();
    return panels.IsActive("UIWin") || panels.IsActive("UIPlayAgain");
}

}  // namespace

void BotTurnRunner::Install() {
    auto& scene = engine::Scene::App();
    if (scene.FindComponent<BotTurnRunner>(true)) return;
    engine::SceneObject& object = scene.Create("BotTurnRunner");
    scene.KeepAlways(object);
    object.Add<BotTurnRunner>();
}

bool BotTurnRunner::IsBotTurn() {
    if (!GameControlMgr::haveInstance()) return false;
    auto& control = *GameControlMgr::Instance();
    if (control.MainProcedure() != GameMainProcedure::PlayGame) return false;
    auto player = control.CurPlayerData();
    return player && player->isBot;
}

bool BotTurnRunner::IsPaused() {
    if (!GameUIMgr::haveInstance()) return false;
    auto& panels = *GameUIMgr::Instance();
    const auto* settings = panels.GetPanel<UISetting>();
    return (GameControlMgr::haveInstance() && GameControlMgr::Instance()->IsGameplayInputBlocked()) ||
           panels.IsLoadingOrActive("UIMenu") || (settings && settings->IsVisible()) ||
           panels.IsActive("UIDisconnectBLE") || Clock::Scale() == 0;
}

void BotTurnRunner::OnDisabled() {
    Forget();
    finishedMoveVersion = -1;
    lights.Clear();
}

void BotTurnRunner::Forget() {
    movementRoutine.Stop();
    actor = nullptr;
}

void BotTurnRunner::OnUpdate() {
    if (!GameControlMgr::haveInstance() || !GameUIMgr::haveInstance()) return;
    auto& control = *GameControlMgr::Instance();
    const auto& players = control.PlayerMgr().PlayerDatas();
    if (control.MainProcedure() != GameMainProcedure::PlayGame || players.empty()) {
        Forget();
        return lights.Clear();
    }
    const bool isOver = GameIsOver();
    lights.Tick(!isOver, players);
    if (!IsBotTurn()) return Forget();
    if (isOver || IsPaused()) return;

    const State state = control.GetCurrentState();
    if (const Player current = control.CurPlayerData();
        actor != current || control.BotStateVersion() != stateVersion)
        TakeOver(current, state);
    WatchForStandstill(state);

    UIPanelBase* panel = FindModalPanel();
    auto* main = GameUIMgr::Instance()->GetPanel<UIMainUI>();
    const bool canAct = !panel && main && main->IsActiveAndEnabled() && !main->BotPresentationBusy();
    if (state == State::WaitMovePiece && !panel) {
        if (canAct) StartMove();
        return;
    }
    const double now = Clock::Time();
    if (now < nextDecision) return;
    nextDecision = now + AtLeast(Settings().actionIntervalSeconds, 0.3);

    if (panel) return AnswerPanel(*panel);
    lastPanel = nullptr;
    if (!canAct) return;
    if (state == State::InPrison)
        main->PickUpDice();
    else if (state == State::PickUpDices && now - stateStarted >= AtLeast(Settings().diceRollSeconds, 0.5))
        ThrowDice();
    else if (state == State::WaitUsePropOrThrowDice)
        UseCardOrThrow(*main);
}

// After all that may open a panel in this frame.
void BotTurnRunner::OnLateUpdate() {
    questionShield.Set(*this, IsBotTurn() && IsQuestionOpen());
}

void BotTurnRunner::TakeOver(const Player& current, State state) {
    movementRoutine.Stop();
    if (state == State::EnterRound || actor != current) {
        attemptedCards.clear();
        pendingCardId = 0;
        pendingCardCount = -1;
        normalCardUsesThisTurn = 0;
        BotLog::Write(current, engine::Format("开始回合：位置{0}，现金{1}", current->curPos, current->cash));
    }
    actor = current;
    stateVersion = GameControlMgr::Instance()->BotStateVersion();
    stateStarted = Clock::Time();
    stoodFor = 0;
    nextDecision = stateStarted + AtLeast(Settings().stateThinkSeconds, 0.3);
}

// Nobody else can go on for him. Whoever reads the log learns where it happened.
void BotTurnRunner::WatchForStandstill(State state) {
    const double before = stoodFor;
    stoodFor += Clock::Delta();
    if (before >= StandstillSeconds || stoodFor < StandstillSeconds) return;
    const UIPanelBase* panel = FindModalPanel();
    engine::LogWarning("[机器人] {0} has stood in state {1} for {2} s, panel: {3}", BotLog::Role(actor.get()),
                       state, StandstillSeconds, panel ? panel->Object().Name() : "none");
}

// --- Panels

UIPanelBase* BotTurnRunner::FindModalPanel() {
    UIPanelBase* top = nullptr;
    int depth = 0;
    for (auto& info : GameUIMgr::Instance()->GetAllActivePanelInfo()) {
        UIPanelBase* panel = info.panelScript.Get();
        const std::string& name = panel->Object().Name();
        if (name == "UIMainUI" || name == "UISetting" || name == "UIMap" || name == "UIGameLauncher")
            continue;
        if (top && (info.depth < depth || (info.depth == depth && panel->BotShownAt() <= top->BotShownAt())))
            continue;
        top = panel;
        depth = info.depth;
    }
    return top;
}

void BotTurnRunner::AnswerPanel(UIPanelBase& panel) {
    if (lastPanel != &panel || panel.BotShowVersion() != panelVersion) {
        lastPanel = &panel;
        panelVersion = panel.BotShowVersion();
        return;
    }
    if (Clock::Time() - panel.BotShownAt() >= AtLeast(Settings().panelReadSeconds, 0.5) &&
        !UIBoardButtonFeedback::IsBusy(&panel))
        panel.BotStep(actor);
}

// --- Cards and dice

void BotTurnRunner::UseCardOrThrow(UIMainUI& main) {
    auto& hand = actor->FinanceService();
    if (pendingCardId >= 1 && hand.GetCardCount(pendingCardId) >= pendingCardCount) {
        attemptedCards.insert(pendingCardId);
        BotLog::Write(actor, BotLog::Card(pendingCardId) + "使用后未消耗，本回合不再尝试");
    }
    pendingCardId = 0;

    const int card = BotStrategy::ChooseCard(actor, attemptedCards);
    const bool isUltimate = RoleChargeUtil::IsRoleSkillCard(card);
    if (card < 1 || attemptedCards.contains(card) ||
        (!isUltimate && normalCardUsesThisTurn >= MaxNormalCardUsesPerTurn))
        return main.PickUpDice();

    const int count = hand.GetCardCount(card);
    if (isUltimate) attemptedCards.insert(card);
    if (!main.TryUseBotCard(card)) {
        attemptedCards.insert(card);
        BotLog::Write(actor, "用卡未启动：" + BotLog::Card(card) + "，改为掷骰子");
        return main.PickUpDice();
    }
    if (!isUltimate) {
        pendingCardId = card;
        pendingCardCount = count;
        ++normalCardUsesThisTurn;
    }
    BotLog::Write(actor, "使用" + BotLog::Card(card));
}

void BotTurnRunner::ThrowDice() {
    const int first = engine::Random::Range(1, 7), second = engine::Random::Range(1, 7);
    BotLog::Write(actor, engine::Format("掷骰子：{0}+{1}={2}", first, second, first + second));
    GameControlMgr::Instance()->MainProcedureDiceResult(first, second);
}

// --- The move. No hand carries the piece: a light shows its way, square by square.

int BotTurnRunner::GetMoveExpandSpeedMs(int steps, const BotStrategySettings& settings) {
    steps = std::max(1, steps);
    const double whole = std::min(steps * AtLeast(settings.moveExpandStepSeconds, 0.02),
                                  AtLeast(settings.moveMaxExpandDurationSeconds, 0.02));
    constexpr double Rounding = 0.001;  // 0.08 s are 80 ms
    return std::max(20, static_cast<int>(whole * 1000 / steps + Rounding));
}

void BotTurnRunner::StartMove() {
    if (finishedMoveVersion == stateVersion ||
        Clock::Time() - stateStarted < Settings().moveStartDelaySeconds)
        return;
    finishedMoveVersion = stateVersion;
    movementRoutine = StartRoutine(MoveBot(actor, stateVersion));
}

// A pause or a panel puts the light out. Afterwards it goes on at the first square that it had not reached.
Routine BotTurnRunner::MoveBot(Player player, int version) {
    const auto isValid = [player, version] {
        return IsBotTurn() && GameControlMgr::Instance()->CurPlayerData() == player &&
               GameControlMgr::Instance()->BotStateVersion() == version;
    };
    const int steps = std::max(1, std::abs(player->curMoveStep));
    const int speedMs = GetMoveExpandSpeedMs(steps, Settings());
    const bool clockwise = !player->MovementService().ledFanZhuan;
    const RGBColor color = LedColorPalette::Player::ByRoleId(player->roleId);
    LedSequenceRunner::CancelPickUpPiece(true, true);
    BotLog::Write(player, engine::Format("移动：{0}→{1}，{2}格，角色色扩展{3}毫秒/格", player->curPos,
                                         player->nextPos, steps, speedMs));

    for (int completed = 0; completed < steps;) {
        co_await engine::Until([isValid] { return !isValid() || !IsHeld(); });
        if (!isValid()) co_return;
        const int count = std::min(steps - completed, LongestLight);
        const bool arrives = completed + count == steps;
        const double duration =
            speedMs * count / 1000.0 + (arrives ? AtLeast(Settings().moveArrivalHoldSeconds, 0) : 0);
        const LedEffect light(LedBoardEffectAdapter::Instance().StartExpandPath(
            LedAddressing::StepSquare(player->curPos, completed + 1, clockwise), count, color, speedMs,
            clockwise, 1, true, 35));
        const engine::Finally off([light] { light.Stop(true); });
        double elapsed = 0;
        while (elapsed < duration && isValid() && !IsHeld()) {
            elapsed += Clock::Delta();
            co_await engine::NextFrame();
        }
        completed +=
            elapsed >= duration ? count : std::min(count - 1, static_cast<int>(elapsed * 1000 / speedMs));
    }
    if (!isValid()) co_return;
    BotLog::Write(player, engine::Format("到达{0}，开始结算", player->nextPos));
    player->MovementService().PutdownPiece();
}

}  // namespace Zantor
