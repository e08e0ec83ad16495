// Lasting effects on players.
#include <cmath>

#include "engine/core/Lists.h"
#include "foundation/CoroutineCaller.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Finally;
using engine::LogInfo;
using engine::Routine;
using engine::Seconds;
using Path = LedColorPalette::Path;

// --- A lasting state shows in the colour of the breath under its player.

void LedSequenceRunner::RefreshPersistentBuffActor(PlayerData& player) {
    if (IsBoardPresentationActive()) return;
    StopPersistentBuffActor(player, true);
    RefreshCurrentPlayerPositionBreath(player.shared_from_this());
}

void LedSequenceRunner::RefreshRestRoundActor(PlayerData& player) {
    RefreshPersistentBuffActor(player);
}

void LedSequenceRunner::RefreshWuGuiActor(PlayerData& player) {
    RefreshPersistentBuffActor(player);
}

void LedSequenceRunner::RefreshAllWuGuiActors(const Players& players) {
    for (const auto& player : players) {
        if (player) RefreshPersistentBuffActor(*player);
    }
}

Routine LedSequenceRunner::RolePassiveTriggerBlink(int square, int roleId) {
    const Finally release = TakeSquares({square});
    co_await SquareBlink("RolePassiveTrigger", square, PlayerColor(roleId), LedColorPalette::Off, 180, 50, 3,
                         true);
}

// --- The seal: all properties of its player breathe, as dim as squares that bring nothing.

namespace {

constexpr RGBColor ChaFengIdleColor = {19, 37, 48}, ChaFengDarkGray = {12, 23, 30};
constexpr int ChaFengBreathSteps = 15;
constexpr float ChaFengBreathStepSeconds = 1.1f / ChaFengBreathSteps;
constexpr int ChaFengFadeSteps = 6;
constexpr float ChaFengFadeStepSeconds = 0.05f;
constexpr float ChaFengTriggerOnSeconds = 0.1f, ChaFengTriggerOffSeconds = 0.06f;

Routine FadeProperties(std::vector<int> leds, RGBColor from, RGBColor to, int steps, float stepSeconds) {
    for (int step = 1; step <= steps; ++step) {
        const float share = static_cast<float>(step) / static_cast<float>(steps);
        LedSequenceRunner::SetPropertyLeds(leds, LedColorPalette::Lerp(from, to, share));
        co_await Seconds(stepSeconds);
    }
}

// The seal itself is counted only when its card's animation is over, so the first breath doesn't ask for it.
// Squares that rise, fall or change hands meanwhile are seen at the next step.
Routine BreatheWhileSealed(std::shared_ptr<const PlayerData> player) {
    LedSequenceRunner::Plots lit;
    const Finally refresh([&lit] { LedSequenceRunner::RefreshPropertyStates(lit); });
    do {
        for (int step = 1; step <= 2 * ChaFengBreathSteps; ++step) {
            for (auto& plot : player->PlotDatas()) engine::AddOnce(lit, plot);
            const float share = 1 - std::abs(static_cast<float>(step) / ChaFengBreathSteps - 1);
            LedSequenceRunner::SetPropertyLeds(
                LedSequenceRunner::GetAllPropertyLeds(*player),
                LedColorPalette::Lerp(ChaFengIdleColor, ChaFengDarkGray, share));
            co_await Seconds(ChaFengBreathStepSeconds);
        }
    } while (player->chaFengRound >= 1);
    LogInfo("[灯效][查封] 呼吸结束 恢复颜色 角色={0}", player->roleId);
}

}  // namespace

LedSequenceRunner::Leds LedSequenceRunner::GetAllPropertyLeds(const PlayerData& player) {
    Leds all;
    for (const auto& plot : player.PlotDatas()) {
        if (plot->owner != player.roleId) continue;
        const Leds leds = GetActivePropertyLeds(plot->id, plot->level);
        all.insert(all.end(), leds.begin(), leds.end());
    }
    return all;
}

void LedSequenceRunner::StartChaFengBreath(const PlayerData& target) {
    if (target.plots.empty()) return;
    StopChaFengBreath(target);
    LogInfo("[灯效][查封] 启动呼吸 角色={0}", target.roleId);
    _state._chaFengBreathCoroutines[target.roleId] =
        CoroutineCaller::Instance()->Call(BreatheWhileSealed(target.shared_from_this()));
}

void LedSequenceRunner::StopChaFengBreath(const PlayerData& player) {
    const auto breath = _state._chaFengBreathCoroutines.extract(player.roleId);
    if (!breath || !breath.mapped().IsRunning()) return;
    breath.mapped().Stop();
    LogInfo("[灯效][查封] 停止呼吸 角色={0}", player.roleId);
}

void LedSequenceRunner::RefreshChaFengActors(PlayerData& target) {
    if (IsBoardPresentationActive()) return;
    StopChaFengBreath(target);
    if (target.chaFengRound >= 1) {
        SetPropertyLeds(GetAllPropertyLeds(target), ChaFengIdleColor);
        StartChaFengBreath(target);
    } else {
        SetPropertyLeds(GetAllPropertyLeds(target), PlayerColor(target.roleId));
    }
}

void LedSequenceRunner::RefreshAllChaFengActors(const Players& players) {
    for (const auto& player : players) {
        if (player) RefreshChaFengActors(*player);
    }
}

Routine LedSequenceRunner::ChaFengUseCard(Player /*caster*/, Player target) {
    if (!target || target->plots.empty()) {
        engine::LogWarning("[灯效][查封卡] 跳过：目标无地产。");
        co_return;
    }
    const RGBColor playerColor = PlayerColor(target->roleId);
    const Leds leds = GetAllPropertyLeds(*target);
    LogInfo("[灯效][查封卡] 开始 目标={0}, 地产数={1}, LED数={2}", target->roleId, target->plots.size(),
            leds.size());
    Finally refresh([plots = target->PlotDatas()] { RefreshPropertyStates(plots); });
    SetPropertyLeds(leds, playerColor);
    co_await Seconds(0.12f);
    co_await FadeProperties(leds, playerColor, ChaFengIdleColor, ChaFengFadeSteps, ChaFengFadeStepSeconds);
    refresh.Dismiss();
    StartChaFengBreath(*target);
    LogInfo("[灯效][查封卡] 结束");
}

Routine LedSequenceRunner::ChaFengTrigger(int square) {
    const Finally release = TakeSquares({square});
    const Finally restore([square] { RestorePathSquare(square); });
    SetPathSquares({square}, Path::DisabledGrayBlue);
    co_await Seconds(ChaFengTriggerOnSeconds);
    co_await FlashPathLed(square, Path::DisabledGrayBlue, 1, ChaFengTriggerOnSeconds,
                          ChaFengTriggerOffSeconds);
    co_await Seconds(ChaFengTriggerOffSeconds);
}

// --- The slow walk: a lazy light runs to its victim, under whom it goes on breathing.

Routine LedSequenceRunner::UseWuGuiCard(Player caster, Player target, EffectAction onAuraStarted) {
    if (!caster || !target) co_return;
    constexpr RGBColor WuGuiTailColor = {10, 46, 37};
    const Squares way = CreateShortestPath(caster->curPos, target->curPos);
    const auto breathe = [](int square, RGBColor color, int periodMs, int minBrightness) {
        return LedEffect(
            LedBoardEffectAdapter::Instance().StartBreath(square, color, periodMs, minBrightness, false));
    };
    Finally giveBack = BorrowSquare(way.front(), "WuGui");
    Finally restore([way] { SetPathSquares(way, LedColorPalette::Off); });
    LedEffects breath(breathe(way.front(), Path::White, 800, 35));
    co_await Seconds(0.45f);
    breath.Stop();
    RestorePathSquare(way.front());
    co_await Seconds(0.04f);
    co_await FlashPathLed(way.front(), Path::CleanCyanGreen, 2, 0.1f, 0.06f);
    if (way.size() >= 2) {
        co_await RunningLight(way, Path::CleanCyanGreen, WuGuiTailColor, 0.1f);
        ClearPathExcept(way, way.back());
        co_await Seconds(0.04f);
    }
    restore.Dismiss();
    if (way.size() == 1) giveBack.Dismiss();  // the aura takes the place of the breath
    const LedEffect aura = breathe(way.back(), Path::CleanCyanGreen, 2000, 45);
    if (onAuraStarted) onAuraStarted(aura);
}

LedEffect LedSequenceRunner::StartRestRoundBreath(int square) {
    LogInfo("[灯效][休息回合] 呼吸 位置={0}", square);
    return LedBoardEffectAdapter::Instance().StartBreath(square, RestRoundBreathColor, 1800, 51);
}

LedEffect LedSequenceRunner::StartFreezeBreath(int square) {
    LogInfo("[灯效][冻结] 呼吸 位置={0}", square);
    return LedBoardEffectAdapter::Instance().StartBreath(square, FreezeBreathColor, 2200, 25);
}

// --- Effects that players hold by their bare slot. Nothing in the game calls these.

void LedSequenceRunner::SetPersistentBuffActorId(PlayerData& player, int actorId) {
    StopActorEffect(actorId, true);
    RefreshPersistentBuffActor(player);
}

void LedSequenceRunner::ClearPlayerPersistentBuffActor(PlayerData& player, int keptActorId,
                                                       std::set<int>* stoppedActorIds) {
    if (player.BuffActorId < 0 || player.BuffActorId == keptActorId) return;
    const int actorId = std::exchange(player.BuffActorId, -1);
    if (!stoppedActorIds || stoppedActorIds->insert(actorId).second) StopActorEffect(actorId, false);
}

void LedSequenceRunner::ClearSameSquarePersistentBuffActors(PlayerData& player, int keptActorId) {
    engine::Ref<GameControlMgr> control;
    if (!GameControlMgr::TryGetExisting(control)) return ClearPlayerPersistentBuffActor(player, keptActorId);
    std::set<int> stopped;
    for (const auto& other : control->PlayerMgr().PlayerDatas()) {
        if (other && LedAddressing::NormalizeSquare(other->curPos - player.curPos) == 0)
            ClearPlayerPersistentBuffActor(*other, keptActorId, &stopped);
    }
}

}  // namespace Zantor
