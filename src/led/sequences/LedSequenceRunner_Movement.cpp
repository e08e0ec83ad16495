// A turn as the board shows it. The mover's square blinks, then breathes. After the throw a white light
// sweeps to the destination, which blinks in the mover's colour. While the piece is lifted its path stays
// dim. When it is put down everything goes back to rest, the destination flashes, and the breath begins
// there.
#include <algorithm>
#include <cmath>

#include "engine/core/Clock.h"
#include "engine/core/Lists.h"
#include "foundation/CoroutineCaller.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Finally;
using engine::LogInfo;
using engine::Routine;
using Path = LedColorPalette::Path;

namespace {

constexpr int MoveExpandSpeedMs = 90, GotoDestinationMinExpandCycleMs = 900;
constexpr int MoveTrailMinBrightness = 8;
constexpr float PickUpPieceSweepStepSeconds = 0.035f, ArriveDestinationTailSweepStepSeconds = 0.02f;
constexpr float MovePathClearWaitSeconds = 0.12f;
constexpr const char* GotoDestinationName = "[灯效][前往目的地]";
constexpr int DestinationBlinkMs = 600, DestinationBlinkDutyPct = 50;

bool IsIn(const std::map<int, std::vector<int>>& takers, int square) {
    return std::ranges::any_of(takers,
                               [square](auto& taker) { return engine::Contains(taker.second, square); });
}

}  // namespace

// --- The turn begins

Routine LedSequenceRunner::EnterRound(int targetSquare) {
    const int token = ++_activeEnterRoundBreathToken;
    RefreshAmbientPositionLights();
    StopActiveEnterRoundBlink(true);
    StopActiveEnterRoundBreath(true, false);
    StopActiveArriveDestinationBreath(false);

    const LedEffect blink(LedBoardEffectAdapter::Instance().StartBlink(
        targetSquare, Path::MoveConfirm, LedColorPalette::Off, SquareBlinkIntervalMs, SquareBlinkDutyPct,
        SquareBlinkRepeat));
    _state._activeEnterRoundBlink = {blink, LedAddressing::NormalizeSquare(targetSquare)};
    Finally stopBlink([blink] {
        if (_state._activeEnterRoundBlink.Effect == blink) StopActiveEnterRoundBlink(true);
    });
    if (blink) co_await engine::Seconds(EstimateBlinkSeconds(SquareBlinkIntervalMs, SquareBlinkRepeat));
    if (token != _activeEnterRoundBreathToken) co_return;
    stopBlink.Run();
    RecordActiveEnterRoundBreath(StartCurrentPositionBreath("EnterRound.PositionBreath", targetSquare),
                                 targetSquare);
}

void LedSequenceRunner::RecordActiveEnterRoundBreath(LedEffect effect, int square) {
    if (!effect || effect == _state._activeEnterRoundBreath.Effect) return;
    StopActiveEnterRoundBreath(true, false);
    _state._activeEnterRoundBreath = {effect, LedAddressing::NormalizeSquare(square)};
}

void LedSequenceRunner::StopActiveEnterRoundBlink(bool restoreKnownColors) {
    std::exchange(_state._activeEnterRoundBlink, {}).Effect.Stop(restoreKnownColors);
}

void LedSequenceRunner::StopActiveEnterRoundBreath(bool restoreKnownColors, bool cancelPendingBreath) {
    if (cancelPendingBreath) {
        StopActiveEnterRoundBlink(restoreKnownColors);
        ++_activeEnterRoundBreathToken;
    }
    const SquareEffect breath = std::exchange(_state._activeEnterRoundBreath, {});
    if (!breath) return;
    _state._lastTurnStartBreath = breath;
    breath.Effect.Stop(restoreKnownColors);
    RestorePlotAndPropertyStateBySquare(breath.Square);
}

void LedSequenceRunner::ForceStopTurnStartBreath() {
    for (const int square : {_state._activeEnterRoundBreath.Square, _state._lastTurnStartBreath.Square}) {
        if (square >= 0) StopPathSquareActors(square, false);
    }
    StopActiveEnterRoundBreath(false);
    const SquareEffect last = std::exchange(_state._lastTurnStartBreath, {});
    // The board may have missed the first stop. A slot that was handed out again is left alone.
    const int actor = last.Effect.ActorId();
    if (last && LedBoardEffectAdapter::Instance().GetActorGeneration(actor) < 0) {
        LedTransport::StopEffects({&actor, 1});
    }
    if (last.Square >= 0) RestorePlotAndPropertyStateBySquare(last.Square);
}

// --- Where the piece has to go

Routine LedSequenceRunner::GotoDestination(int fromSquare, int targetSquare, bool clockwise, int repeatCount,
                                           int actualMoveStep) {
    StopActiveEnterRoundBreath(false);
    StopActiveArriveDestinationBreath(false);
    CancelPickUpPiece(true, true);
    StopActiveMovePathExpandActor(true);  // a lifted piece has kept its destination, and that may be another
    const int token = ++_pickUpPieceSequenceToken;

    const int destination = LedAddressing::NormalizeSquare(targetSquare);
    const Player mover = TryGetCurrentPlayer();
    _state._activeGotoDestinationWhiteSquare = destination;
    _state._gotoDestinationColor = PlayerColor(std::clamp(mover ? mover->roleId : 0, 1, 4));
    RefreshAmbientPositionLights();
    co_await engine::Until([destination] { return !IsSquareTaken(destination); });
    if (token != _pickUpPieceSequenceToken) co_return;
    StopPathSquareActors(destination, false);
    EnsureGotoDestinationBlink();

    LitPath path{LedAddressing::NormalizeSquare(fromSquare),
                 GetPathCount(fromSquare, targetSquare, clockwise) - 1, clockwise};
    if (path.Start == destination && actualMoveStep > 0) {  // a whole lap
        path.Start = LedAddressing::StepSquare(path.Start, 1, clockwise);
        path.Count = LedAddressing::SquareCount - 1;
    }
    if (path.Count < 1) co_return;
    LogInfo(
        "[灯效][前往目的地] 开始 起点={0}, 目标={1}, 顺时针={2}, 路径格数={3}, "
        "重复次数={4}",
        fromSquare, targetSquare, clockwise, path.Count, repeatCount);

    StopActiveGotoDestinationStartBlink();
    const LedEffect blink(LedBoardEffectAdapter::Instance().StartBlink(
        fromSquare, GetTrapHintOrFallbackColor(fromSquare, Path::White), LedColorPalette::Off,
        SquareBlinkIntervalMs, SquareBlinkDutyPct, SquareBlinkRepeat));
    _state._activeGotoDestinationStartBlink = {blink, LedAddressing::NormalizeSquare(fromSquare)};
    Finally stopBlink([blink] {
        if (_state._activeGotoDestinationStartBlink.Effect == blink) StopActiveGotoDestinationStartBlink();
    });
    if (blink) co_await engine::Seconds(EstimateBlinkSeconds(SquareBlinkIntervalMs, SquareBlinkRepeat));
    stopBlink.Run();
    if (token != _pickUpPieceSequenceToken) co_return;

    repeatCount = NormalizeRepeat(repeatCount);
    StartDestinationSweep(path, repeatCount);
    if (repeatCount == 0) co_return;  // it sweeps until the piece is lifted

    const LedEffect expand = _state._activeGotoDestinationdActorId;
    const float seconds =
        EstimateExpandSeconds(path.Count, GetGotoDestinationExpandSpeedMs(path.Count), repeatCount);
    LogInfo("[灯效][{0}] 路径扩展预计时长={1:F3}s", GotoDestinationName, seconds);
    const Finally stopExpand([expand] {
        if (_state._activeGotoDestinationdActorId == expand) StopActiveMovePathExpandActor(false);
    });
    co_await engine::Seconds(seconds);
    if (token == _pickUpPieceSequenceToken && _state._activeGotoDestinationdActorId == expand) {
        expand.Stop();
        RestorePlotAndPropertyStatesByPath(path.Start, path.Count, clockwise);
    }
}

void LedSequenceRunner::StartDestinationSweep(LitPath path, int repeat) {
    const int speedMs = GetGotoDestinationExpandSpeedMs(path.Count);
    _state._activeGotoDestinationdActorId =
        PathExpand(GotoDestinationName, path.Start, path.Count, path.Clockwise, Path::White, speedMs, repeat,
                   true, MoveTrailMinBrightness);
    _state._activeGotoDestinationPath = path;
    _state._activeGotoDestinationExpandStartedAt = engine::Clock::Time();
    _state._activeGotoDestinationExpandCycleSeconds = EstimateExpandCycleSeconds(path.Count, speedMs);
}

int LedSequenceRunner::GetGotoDestinationExpandSpeedMs(int pathCount) {
    pathCount = std::max(pathCount, 1);
    return std::max(MoveExpandSpeedMs, (GotoDestinationMinExpandCycleMs + pathCount - 1) / pathCount);
}

float LedSequenceRunner::GetActiveMovePathExpandRemainingSeconds() {
    const double startedAt = _state._activeGotoDestinationExpandStartedAt;
    const float cycle = _state._activeGotoDestinationExpandCycleSeconds;
    if (!_state._activeGotoDestinationdActorId || startedAt < 0 || cycle <= 0) return 0;
    const double passed = std::max(0.0, engine::Clock::Time() - startedAt);
    return cycle - static_cast<float>(std::fmod(passed, cycle));
}

// Whoever restores the destination's square calls this, so the blink comes back when another effect, or a
// lost link, has ended it.
void LedSequenceRunner::EnsureGotoDestinationBlink() {
    if (_state._activeGotoDestinationWhiteSquare < 0 || _state._gotoDestinationBlinkActor.IsCurrent() ||
        IsSquareTaken(_state._activeGotoDestinationWhiteSquare)) {
        return;
    }
    _state._gotoDestinationBlinkActor = LedEffect(LedBoardEffectAdapter::Instance().StartBlink(
        _state._activeGotoDestinationWhiteSquare, _state._gotoDestinationColor, LedColorPalette::Off,
        DestinationBlinkMs, DestinationBlinkDutyPct));
}

engine::Finally LedSequenceRunner::TakeSquares(const Squares& squares) {
    const int number = ++_lastTakenSquareNumber;
    _state.TakenSquares[number] = GetUniqueSquares(squares);
    return engine::Finally([number] {
        _state.TakenSquares.erase(number);
        const int destination = _state._activeGotoDestinationWhiteSquare;
        if (destination >= 0 && !_state._gotoDestinationBlinkActor.IsCurrent())
            RestorePathSquare(destination);
    });
}

bool LedSequenceRunner::IsSquareTaken(int square) {
    return IsIn(_state.TakenSquares, square);
}

engine::Finally LedSequenceRunner::HideAmbientLights(const Squares& squares) {
    const int number = ++_lastTakenSquareNumber;
    _state.SquaresWithoutAmbientLights[number] = GetUniqueSquares(squares);
    return engine::Finally([number] { _state.SquaresWithoutAmbientLights.erase(number); });
}

bool LedSequenceRunner::AreAmbientLightsHidden(int square) {
    return IsIn(_state.TakenSquares, square) || IsIn(_state.SquaresWithoutAmbientLights, square);
}

void LedSequenceRunner::StopGotoDestinationBlink() {
    std::exchange(_state._gotoDestinationBlinkActor, {}).Stop();
}

void LedSequenceRunner::StopActiveGotoDestinationStartBlink() {
    const SquareEffect blink = std::exchange(_state._activeGotoDestinationStartBlink, {});
    if (blink.Square < 0) return;
    blink.Effect.Stop();
    RestorePlotAndPropertyStateBySquare(blink.Square);
    LogInfo("[灯效][前往目的地] 已停止起点确认闪烁 actor={0}, 起点={1}", blink.Effect.ActorId(),
            blink.Square);
}

void LedSequenceRunner::StopActiveMovePathExpandActor(bool clearPath) {
    if (clearPath && _state._activeGotoDestinationWhiteSquare >= 0) {
        StopGotoDestinationBlink();
        RestorePlotAndPropertyStateBySquare(std::exchange(_state._activeGotoDestinationWhiteSquare, -1));
    }
    const LedEffect expand = std::exchange(_state._activeGotoDestinationdActorId, {});
    expand.Stop();
    if (const LitPath path = std::exchange(_state._activeGotoDestinationPath, {})) {
        // The sweep went over the traps: they show again, also on a path that stays lit.
        if (clearPath)
            RestorePlotAndPropertyStatesByPath(path.Start, path.Count, path.Clockwise);
        else
            RestoreTrapPlotStatesByPath(path.Start, path.Count, path.Clockwise);
    }
    _state._activeGotoDestinationExpandStartedAt = -1;
    _state._activeGotoDestinationExpandCycleSeconds = 0;
    if (expand) LogInfo("[灯效][移动完成] 已停止路径扩展循环 actor={0}", expand.ActorId());
}

// --- The piece is lifted

engine::RoutineHandle LedSequenceRunner::PickUpPiece(int fromSquare, int targetSquare, bool clockwise,
                                                     int actualMoveStep) {
    CancelPickUpPiece(true, false);
    const int token = ++_pickUpPieceSequenceToken;
    _state._activePickUpPieceCoroutine = CoroutineCaller::Instance()->Call(
        PickUpPieceRoutine(fromSquare, targetSquare, clockwise, actualMoveStep, token));
    return _state._activePickUpPieceCoroutine;
}

Routine LedSequenceRunner::PickUpPieceRoutine(int fromSquare, int targetSquare, bool clockwise,
                                              int actualMoveStep, int token) {
    const int pathCount = GetMovePathCount(fromSquare, targetSquare, clockwise, actualMoveStep);
    const LitPath path{LedAddressing::NormalizeSquare(fromSquare), pathCount - 1, clockwise};
    LogInfo("[灯效][拿起棋子] App端快速扫灯，前往actor={0}, 前往剩余={1:F3}s, pathCount={2}",
            _state._activeGotoDestinationdActorId.ActorId(), GetActiveMovePathExpandRemainingSeconds(),
            pathCount);
    // Traps on the way show again until the dim light reaches them.
    StopActiveMovePathExpandActor(false);
    _state._activePickUpPiecePath = path;
    EnsureGotoDestinationBlink();
    co_await PlayPickUpPathSweep(path, token);
    CompletePickUpPieceCoroutine(token, false);  // the path stays dim until the piece is put down
}

void LedSequenceRunner::CompletePickUpPieceCoroutine(int token, bool clearPathRecord) {
    if (token != _pickUpPieceSequenceToken) return;
    _state._activePickUpPieceCoroutine = {};
    if (clearPathRecord) ClearActivePickUpPiecePathMetadata();
}

void LedSequenceRunner::ClearActivePickUpPiecePathMetadata() {
    _state._activePickUpPiecePath = {};
}

Routine LedSequenceRunner::PlayPickUpPathSweep(LitPath path, int token) {
    for (int i = 0; i < path.Count && token == _pickUpPieceSequenceToken; ++i) {
        const int square = LedAddressing::StepSquare(path.Start, i, path.Clockwise);
        if (square == _state._activeGotoDestinationWhiteSquare) continue;
        LedAppEffectRunner::Instance().SetColor(LedAddressing::PathLed(square), PickUpPiecePathColor);
        if (i + 1 < path.Count) co_await engine::Seconds(PickUpPieceSweepStepSeconds);
    }
}

void LedSequenceRunner::CancelPickUpPiece(bool clearPath, bool stopGotoExpand) {
    ++_pickUpPieceSequenceToken;
    StopActiveGotoDestinationStartBlink();
    std::exchange(_state._activePickUpPieceCoroutine, {}).Stop();
    const LitPath path = _state._activePickUpPiecePath;
    ClearActivePickUpPiecePathMetadata();
    if (stopGotoExpand) StopActiveMovePathExpandActor(clearPath && !path);
    if (clearPath && path) RestorePlotAndPropertyStatesByPath(path.Start, path.Count, path.Clockwise);
}

// --- It is put down

Routine LedSequenceRunner::ArriveDestination(int fromSquare, int targetSquare, bool clockwise,
                                             int actualMoveStep) {
    const LitPath dimmed = _state._activePickUpPiecePath;
    CancelPickUpPiece(false, true);
    ForceStopTurnStartBreath();
    StopPathSquareActors(fromSquare, false);
    const int token = ++_activeArriveDestinationBreathToken;
    const int pathCount = GetMovePathCount(fromSquare, targetSquare, clockwise, actualMoveStep);
    LogInfo("[灯效][到达目的地] 开始 起点={0}, 目标={1}, 顺时针={2}, 路径格数={3}", fromSquare, targetSquare,
            clockwise, pathCount);
    StopActiveArriveDestinationBreath(false, false);
    StopActiveMovePathExpandActor(true);
    _state.TakenSquares.clear();

    Finally restorePath([=] { RestorePlotAndPropertyStatesByPath(fromSquare, pathCount, clockwise); });
    if (dimmed) co_await PlayArrivePickUpTailSweep(dimmed);
    restorePath.Run();
    co_await engine::Seconds(MovePathClearWaitSeconds);
    const int target = LedAddressing::NormalizeSquare(targetSquare);
    co_await engine::Until([target] { return !IsSquareTaken(target); });
    co_await SquareBlink("到达目的地/阶段3-目标白金闪", targetSquare, Path::WarmWhite, LedColorPalette::Off,
                         SquareBlinkIntervalMs, SquareBlinkDutyPct, SquareBlinkRepeat, true);
    RefreshAmbientPositionLights();  // the move has hidden the duck's mines
    if (token == _activeArriveDestinationBreathToken) {
        StartArriveDestinationBreath("Arrive.PositionBreath", targetSquare);
    }
}

Routine LedSequenceRunner::PlayArrivePickUpTailSweep(LitPath path) {
    // A trap may have ended the move early, and then this path is longer than the one that was gone.
    Finally restoreAll(
        [path] { RestorePlotAndPropertyStatesByPath(path.Start, path.Count, path.Clockwise); });
    for (int i = 0; i < path.Count; ++i) {
        RestorePathSquare(LedAddressing::StepSquare(path.Start, i, path.Clockwise));
        if (i + 1 < path.Count) co_await engine::Seconds(ArriveDestinationTailSweepStepSeconds);
    }
    restoreAll.Dismiss();
}

void LedSequenceRunner::StartArriveDestinationBreath(const std::string& stage, int square) {
    StopActiveArriveDestinationBreath(false, false);
    _state._activeArriveDestinationBreath = {StartCurrentPositionBreath(stage, square),
                                             LedAddressing::NormalizeSquare(square)};
}

void LedSequenceRunner::StopActiveArriveDestinationBreath(bool restoreKnownColors, bool cancelPendingBreath) {
    if (cancelPendingBreath) ++_activeArriveDestinationBreathToken;
    const SquareEffect breath = std::exchange(_state._activeArriveDestinationBreath, {});
    if (!breath) return;
    breath.Effect.Stop(restoreKnownColors);
    RestorePlotAndPropertyStateBySquare(breath.Square);
}

}  // namespace Zantor
