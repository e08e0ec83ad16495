#include "led/engine/BoardLedController.h"

#include <algorithm>

#include "engine/core/Rounding.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/PlotData.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/engine/LedColorPalette.h"
#include "led/engine/LedTool.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {
namespace {

constexpr RGBColor BoardTwinkleColors[] = {{51, 218, 0}, {255, 187, 0}, {13, 157, 219}, {255, 112, 169}};

}  // namespace

BoardLedController::BoardLedState* BoardLedController::Find(int square) {
    if (square >= 0 && square < LedAddressing::BoardLightCount) {
        return &_ledStates[static_cast<std::size_t>(square)];
    }
    engine::LogError("Invalid plot index: {0}", square);
    return nullptr;
}

// --- One square

RGBColor BoardLedController::GetTrapColor(const std::shared_ptr<PlotData>& plot) {
    return LedSequenceRunner::GetPlotRoundEffectColor(plot);
}

void BoardLedController::SetPlotTrapColor(const std::shared_ptr<PlotData>& plot) {
    if (!plot) return;
    const int square = LedAddressing::NormalizeSquare(plot->id);
    const RGBColor color = plot->HasBoardEffect() ? GetTrapColor(plot) : LedColorPalette::Off;
    _ledStates[static_cast<std::size_t>(square)].PreviousColor = color;
    LedAppEffectRunner::Instance().SetColor(LedAddressing::PathLed(square), color);
    LedSequenceRunner::RefreshActiveCurrentPositionBreath(plot);
    GameEventMgr::BroadcastNow(PlotInfoChange(plot->id));
}

void BoardLedController::SetLightColor(int square, RGBColor color, bool isPrevious) {
    BoardLedState* state = Find(square);
    if (!state) return;
    LedTool::SetLedColor(LedAddressing::PathLed(square), color);
    if (isPrevious) state->PreviousColor = color;
}

void BoardLedController::RecoveryPreviousColor(int square) {
    if (const BoardLedState* state = Find(square)) SetLightColor(square, state->PreviousColor, false);
}

void BoardLedController::StopPlotAnim(int square) {
    BoardLedState* state = Find(square);
    if (!state || !state->IsAnimating()) return;
    engine::LogInfo("停止格子{0}的动画", square);
    std::exchange(state->CurrentCoroutine, {}).Stop();
    RecoveryPreviousColor(square);
}

void BoardLedController::PlayPlotTwinkle(int square, RGBColor color1, RGBColor color2, float interval) {
    Play(square, LedTool::TwinkleAnim_TwoColor(square, color1, color2, interval), "{0}动画为 双色闪烁");
}

void BoardLedController::PlayPlotTwinkle_FourColor(int square, float interval) {
    Play(square, LedTool::TwinkleAnim_FourColor(square, interval), "{0}动画为 4色闪烁");
}

void BoardLedController::Play(int square, engine::Routine animation, const char* logText) {
    BoardLedState* state = Find(square);
    if (!state) return;
    StopPlotAnim(square);
    if (const auto& host = CoroutineCaller::Instance()) {
        state->CurrentCoroutine = host->Call(std::move(animation));
    }
    engine::LogInfo(logText, square);
}

// --- The whole board

bool BoardLedController::CanPlayBindingBoardTwinkle() {
    engine::Ref<GameControlMgr> control;
    if (!GameControlMgr::TryGetExisting(control)) return false;
    if (GameUIMgr::Instance()->IsActive("UIGuideSwitch")) return true;
    if (control->MainProcedure() == GameMainProcedure::BindDice) return true;
    return control->MainProcedure() == GameMainProcedure::BindPiece &&
           control->BindPieceProcedure() != BindPieceProcedure::WaitPlaceStart &&
           control->BindPieceProcedure() != BindPieceProcedure::StartGame;
}

void BoardLedController::PlayBoardTwinkle_FourColor(float interval) {
    if (!CanPlayBindingBoardTwinkle()) {
        engine::LogWarning("[LedMgr] Ignored binding board twinkle outside binding procedures.");
        return;
    }
    if (_globalTwinkle.IsCurrent()) return;
    if (_globalLedCoroutine || _globalTwinkle) StopGlobalAnimation();

    const int period = std::clamp(engine::RoundToInt(interval * 1000), 33, 0xFFFF);
    _globalTwinkle = LedBoardEffectAdapter::Instance().StartTwinkle(period, BoardTwinkleColors);
    if (!_globalTwinkle) return;
    _globalLedCoroutine = CoroutineCaller::Instance()->Call(WatchBoardTwinkle());
    engine::LogInfo("播放棋盘整体闪烁效果（4颜色切换）,间隔时间:{0}", interval);
}

engine::Routine BoardLedController::WatchBoardTwinkle() {
    while (CanPlayBindingBoardTwinkle() && _globalTwinkle.IsCurrent()) co_await engine::NextFrame();
    _globalLedCoroutine = {};
    if (_globalTwinkle.IsCurrent()) {
        StopGlobalAnimation();
    } else {
        _globalTwinkle = {};  // its slot is somebody else's by now
    }
}

void BoardLedController::StopGlobalAnimation() {
    if (!_globalLedCoroutine && !_globalTwinkle) {
        engine::LogInfo("全局动画未运行，无需停止");
        return;
    }
    engine::LogInfo("停止全局动画");
    std::exchange(_globalLedCoroutine, {}).Stop();
    const bool wasCurrent = _globalTwinkle.IsCurrent();
    StopBoardTwinkleActor();
    if (!wasCurrent) return;
    LedTransport::Words words;
    for (int square = 0; square < LedAddressing::BoardLightCount; ++square) {
        const BoardLedState& state = _ledStates[static_cast<std::size_t>(square)];
        if (!state.IsAnimating()) words.push_back(LedTool::PackLedData(square, state.PreviousColor));
    }
    LedTool::SendRequestLedCtrl(words);
}

void BoardLedController::StopBoardTwinkleActor() {
    std::exchange(_globalTwinkle, {}).Stop();
}

void BoardLedController::ResetRuntimeState() {
    StopBoardTwinkleActor();
    std::exchange(_globalLedCoroutine, {}).Stop();
    _usedActorIds.clear();
    for (BoardLedState& state : _ledStates) std::exchange(state, {}).CurrentCoroutine.Stop();
}

// --- Bookkeeping

int BoardLedController::GetFreeActorId() {
    for (int id = 0; id < LedBoardEffectAdapter::MaxActorCount; ++id) {
        if (_usedActorIds.insert(id).second) return id;
    }
    engine::LogWarning("[LedMgr] 演员ID已全部使用，无法启动新特效");
    return -1;
}

void BoardLedController::MarkGridHardwareAnimating(int startSquare, int count, int actorId, bool clockwise) {
    for (int i = 0; i < count; ++i) {
        const int square = LedAddressing::StepSquare(startSquare, i, clockwise);
        _ledStates[static_cast<std::size_t>(square)].HardwareActorId = actorId;
    }
}

void BoardLedController::ClearGridHardwareAnimating(int actorId) {
    LedTransport::Words words;
    for (int square = 0; square < LedAddressing::BoardLightCount; ++square) {
        BoardLedState& state = _ledStates[static_cast<std::size_t>(square)];
        if (actorId < 0 || state.HardwareActorId != actorId) continue;
        words.push_back(LedTool::PackLedData(square, state.PreviousColor));
        state.HardwareActorId = -1;
    }
    LedTool::SendRequestLedCtrl(words);
}

}  // namespace Zantor
