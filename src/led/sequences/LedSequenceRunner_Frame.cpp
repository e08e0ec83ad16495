// What every sequence is made of: blinks, paths, how long the board takes for them, and the fresh start.
#include <algorithm>

#include "engine/core/Reset.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "led/engine/LedAddressing.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::LogInfo;
using engine::Routine;

namespace {

constexpr int MinStepMs = 20, MaxStepMs = 5000, TickMs = 20;  // the board's own
constexpr int MarginMs = 180, MarqueeMarginMs = 250, BurstMarginMs = 200;

float AsSeconds(int milliseconds) {
    return static_cast<float>(milliseconds) / 1000;
}

}  // namespace

// --- Pieces

Routine LedSequenceRunner::SquareBlink(std::string name, int square, RGBColor onColor, RGBColor offColor,
                                       int intervalMs, int dutyPct, int repeat, bool restoreKnownColors) {
    repeat = NormalizeRepeat(repeat);
    const float seconds = repeat == 0 ? 0 : EstimateBlinkSeconds(intervalMs, repeat);
    LogInfo(
        "[灯效][{0}] 单格闪烁 位置={1}, 周期={2}ms, 占空比={3}%, 次数={4}, "
        "预计时长={5:F3}s",
        name, square, intervalMs, dutyPct, FormatRepeat(repeat), seconds);
    const LedEffect blink(
        LedBoardEffectAdapter::Instance().StartBlink(square, onColor, offColor, intervalMs, dutyPct, repeat));
    if (!blink || repeat == 0) {
        LogInfo("[灯效][{0}] 单格闪烁已启动，actor={1}", name, blink.ActorId());
        co_return;
    }
    engine::Finally stop([blink, restoreKnownColors] { blink.Stop(restoreKnownColors); });
    co_await engine::Seconds(seconds);
    stop.Run();
    LogInfo("[灯效][{0}] 单格闪烁结束。", name);
}

LedEffect LedSequenceRunner::PathExpand(const std::string& name, int startSquare, int pathCount,
                                        bool clockwise, RGBColor color, int speedMs, int repeat, bool retain,
                                        int minBrightness) {
    LogInfo(
        "[灯效][{0}] 路径扩展 起点={1}, 路径格数={2}, 顺时针={3}, 速度={4}ms/步, "
        "次数={5}, retain保留={6}, 最低亮度={7}",
        name, startSquare, pathCount, clockwise, speedMs, FormatRepeat(repeat), retain, minBrightness);
    return LedEffect(LedBoardEffectAdapter::Instance().StartExpandPath(
        startSquare, pathCount, color, speedMs, clockwise, NormalizeRepeat(repeat), retain, minBrightness));
}

void LedSequenceRunner::StopActorEffect(int actorId, bool restoreKnownColors) {
    if (actorId >= 0) LedBoardEffectAdapter::Instance().Stop(actorId, restoreKnownColors);
}

int LedSequenceRunner::NormalizeRepeat(int repeat) {
    return std::clamp(repeat, 0, 63);
}

std::string LedSequenceRunner::FormatRepeat(int repeat) {
    return repeat < 1 ? "无限循环" : std::to_string(repeat);
}

int LedSequenceRunner::GetMovePathCount(int fromSquare, int targetSquare, bool clockwise,
                                        int actualMoveStep) {
    // Only the steps tell a whole lap from no move at all.
    return actualMoveStep < 1 ? GetPathCount(fromSquare, targetSquare, clockwise)
                              : std::min(actualMoveStep + 1, LedAddressing::SquareCount);
}

RGBColor LedSequenceRunner::PlayerColor(int roleId) {
    return RoleId::IsRole(roleId) ? LedColorPalette::Player::ByRoleId(roleId) : LedColorPalette::Off;
}

// --- How long the board takes

float LedSequenceRunner::EstimateBlinkSeconds(int intervalMs, int repeat) {
    return AsSeconds(std::max(intervalMs, MinStepMs) * std::max(repeat, 1) + MarginMs);
}

float LedSequenceRunner::EstimateExpandSeconds(int pathCount, int speedMs, int repeat) {
    return AsSeconds(std::max(pathCount, 1) * std::max(speedMs, MinStepMs) * std::max(repeat, 1) + MarginMs);
}

float LedSequenceRunner::EstimateExpandCycleSeconds(int pathCount, int speedMs) {
    return AsSeconds(std::max(pathCount, 1) * std::max(speedMs, MinStepMs));
}

float LedSequenceRunner::EstimateBurstSeconds(int radius, int speedMs, int fadeDurationMs) {
    return AsSeconds(fadeDurationMs + std::max(radius, 1) * std::max(speedMs, MinStepMs) + BurstMarginMs);
}

// The board counts in ticks, what is over counts for the next step, and the acceleration changes every step.
float LedSequenceRunner::EstimateMarqueeSeconds(int pathCount, int /*lightWidth*/, int speedMs, int accelMs) {
    const auto limited = [](int stepMs) { return std::clamp(stepMs, MinStepMs, MaxStepMs); };
    int stepMs = limited(speedMs <= 0 ? 200 : speedMs), elapsedMs = 0, gatheredMs = 0;
    for (int left = std::max(pathCount, 1); left > 0;) {
        elapsedMs += TickMs;
        gatheredMs += TickMs;
        if (gatheredMs < stepMs) continue;
        gatheredMs -= stepMs;
        stepMs = limited(stepMs + accelMs);
        --left;
    }
    return AsSeconds(elapsedMs + MarqueeMarginMs);
}

// --- The fresh start

void LedSequenceRunner::ResetRuntimeState() {
    StopMissileFlySound();
    ++_taxiSelectionSequenceToken;
    ++_pickUpPieceSequenceToken;
    ++_activeEnterRoundBreathToken;
    ++_activeArriveDestinationBreathToken;
    StopGotoDestinationBlink();
    const LedSequenceState before = std::exchange(_state, {});
    before._activePickUpPieceCoroutine.Stop();
    for (const auto& [role, breath] : before._chaFengBreathCoroutines) breath.Stop();

    engine::Ref<GameControlMgr> control;
    if (GameControlMgr::TryGetExisting(control)) {
        for (const auto& player : control->PlayerMgr().PlayerDatas()) {
            if (player) player->BuffActorId = -1;
        }
    }
    LogInfo("[LedSequenceRunner] Runtime state reset.");
}

void LedSequenceRunner::ShowAgain() {
    if (const LitPath path = _state._activeGotoDestinationPath) StartDestinationSweep(path, 0);
    for (const Action& show : {_state._showToll, _state._showChoice})  // which they set anew
        if (show) show();
}

[[maybe_unused]] const bool LedSequenceRunner::_resetWithApp = engine::Reset::Also([] {
    _state = {};
    PendingPetLightRestores.clear();
});

}  // namespace Zantor
