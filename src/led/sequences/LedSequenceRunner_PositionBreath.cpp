// The breath under the current player's piece, in the colour of his state; and what pets and the duck's mines
// keep showing on their squares while nobody else has them.
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/engine/LedStateStore.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using Path = LedColorPalette::Path;

namespace {

constexpr int SquareBreathPeriodMs = 2600, SquareBreathMinBrightness = 35;

[[maybe_unused]] const bool hooked = [] {
    LedBoardEffectAdapter::TryApplyStopTrapPriority = &LedSequenceRunner::TryApplyStopTrapPriority;
    return true;
}();

int SquareOf(const PlayerData& player) {
    return LedAddressing::NormalizeSquare(player.curPos);
}

}  // namespace

// --- Whom and where

LedSequenceRunner::Player LedSequenceRunner::TryGetCurrentPlayer() {
    engine::Ref<GameControlMgr> control;
    return GameControlMgr::TryGetExisting(control) ? control->CurPlayerData() : nullptr;
}

LedSequenceRunner::Plot LedSequenceRunner::GetPlotDataBySquare(int square) {
    engine::Ref<GameControlMgr> control;
    if (!GameControlMgr::TryGetExisting(control)) return nullptr;
    return control->PlotMgr().GetPlotData(LedAddressing::NormalizeSquare(square));
}

// --- The colour

std::optional<RGBColor> LedSequenceRunner::TryGetPlayerBuffBreathColor(const Player& player) {
    if (!player) return std::nullopt;
    const PlayerData& p = *player;
    if (p.restRoundByFreeze >= 1) return FreezeBreathColor;
    if (p.TotalRestRound(true) >= 1) return RestRoundBreathColor;
    if (p.DingShiZhaDanRemainStep >= 1) return Path::ExplosionOrangeRed;
    if (p.WuGuiRound >= 1) return Path::CleanCyanGreen;
    if (p.BananaRound >= 1 || p.ReturnWallRound >= 1 || p.StayRound >= 1) return Path::WarningRed;
    if (p.chaFengRound >= 1) return Path::DisabledGrayBlue;
    if (p.BaoHuZhaoRound > 0) return BaoHuZhaoIdleColor;
    if (p.FreePassRound >= 1) return Path::SilverWhite;
    if (p.FanZhuanRound >= 1) return Path::MagicMagenta;
    if (p.ChooseDistinationRound >= 1) return Path::SpacePurple;
    if (p.GuanXingRound >= 1 || p.DoubleStepRound >= 1 || p.nextDiceAddStep >= 1) return Path::WealthConfirm;
    if (p.nextMoveCollisionRestRound >= 1 || p.nextRentIncreasePercent >= 1 || p.nextPassiveMustTrigger) {
        return Path::Wealth;
    }
    return std::nullopt;
}

RGBColor LedSequenceRunner::GetCurrentPositionBreathColorForPlayer(const Player& player) {
    if (const auto buff = TryGetPlayerBuffBreathColor(player)) return *buff;
    return LedColorPalette::Player::ByRoleId(player ? player->roleId : 0);
}

// --- The breath

bool LedSequenceRunner::ShouldCurrentPositionBreathYieldToTrap(const Plot& plot) {
    return plot && (plot->HasPetBarrier() || plot->isHasZhaYaoBao || plot->isHasLuZhang || plot->isHasBanDao);
}

LedEffect LedSequenceRunner::StartCurrentPositionBreath(const std::string& stage, int square,
                                                        const Plot& plotOverride) {
    if (ShouldCurrentPositionBreathYieldToTrap(plotOverride ? plotOverride : GetPlotDataBySquare(square))) {
        StopCurrentPositionBreathAtSquare(square);
        RestorePathSquare(square);
        return {};
    }
    return SquareBreath(stage, square, GetCurrentPositionBreathColorForPlayer(TryGetCurrentPlayer()),
                        SquareBreathPeriodMs, SquareBreathMinBrightness, false);
}

LedEffect LedSequenceRunner::SquareBreath(const std::string& name, int square, RGBColor color, int periodMs,
                                          int minBrightness, bool retain) {
    const LedEffect breath(LedBoardEffectAdapter::Instance().StartBreathWithRepeat(square, color, periodMs, 0,
                                                                                   minBrightness, retain));
    engine::LogInfo("[灯效][{0}] 单格呼吸 位置={1}, 周期={2}ms, 最低亮度={3}, retain保留={4}, actor={5}",
                    name, square, periodMs, minBrightness, retain, breath.ActorId());
    return breath;
}

void LedSequenceRunner::StopCurrentPositionBreathAtSquare(int square) {
    square = LedAddressing::NormalizeSquare(square);
    const bool wasRunning = PauseCurrentPositionBreathForEffect(square).WasActive();
    if (_state._lastTurnStartBreath.IsOn(square)) _state._lastTurnStartBreath = {};
    if (wasRunning) RestorePlotAndPropertyStateBySquare(square);
}

void LedSequenceRunner::RefreshActiveCurrentPositionBreath(const Plot& plot) {
    if (plot) RefreshActiveCurrentPositionBreath(LedAddressing::NormalizeSquare(plot->id), plot);
}

void LedSequenceRunner::RefreshActiveCurrentPositionBreath(int square, const Plot& plot) {
    square = LedAddressing::NormalizeSquare(square);
    if (ShouldCurrentPositionBreathYieldToTrap(plot)) {
        StopCurrentPositionBreathAtSquare(square);
        LedBoardEffectAdapter::Instance().StopBreathsAtSquare(square);
        LedAppEffectRunner::Instance().SetColor(LedAddressing::PathLed(square),
                                                GetPlotRoundEffectColor(plot));
        return;
    }
    const auto restart = [&](SquareEffect& breath, const std::string& stage) {
        if (!breath.IsOn(square)) return;
        breath.Effect.Stop();
        breath.Effect = StartCurrentPositionBreath(stage, square, plot);
    };
    restart(_state._activeEnterRoundBreath, "EnterRound.PositionBreath.Refresh");
    restart(_state._activeArriveDestinationBreath, "Arrive.PositionBreath.Refresh");
}

void LedSequenceRunner::RefreshCurrentPlayerPositionBreath(const Player& player) {
    if (IsBoardPresentationActive()) return;
    const Player current = TryGetCurrentPlayer();
    if (!current || (player && player->roleId != current->roleId)) return;
    RefreshActiveCurrentPositionBreath(SquareOf(*current), GetPlotDataBySquare(current->curPos));
}

bool LedSequenceRunner::TryApplyStopTrapPriority(int square) {
    const Plot plot = GetPlotDataBySquare(square);
    if (!ShouldCurrentPositionBreathYieldToTrap(plot)) return false;
    RefreshActiveCurrentPositionBreath(square, plot);
    return true;
}

void LedSequenceRunner::YieldPositionBreathToBot(int square) {
    square = LedAddressing::NormalizeSquare(square);
    if (_state._activeEnterRoundBlink.IsOn(square) || _state._activeEnterRoundBreath.IsOn(square)) {
        StopActiveEnterRoundBreath(true);
    }
    if (_state._activeArriveDestinationBreath.IsOn(square)) StopActiveArriveDestinationBreath(true);
}

void LedSequenceRunner::StopPersistentBuffActor(PlayerData& player, bool restoreKnownColors) {
    StopActorEffect(std::exchange(player.BuffActorId, -1), restoreKnownColors);
}

// --- Pauses: for a panel in which somebody chooses ...

void LedSequenceRunner::PauseCurrentPlayerPositionBreathForSelection() {
    RefreshAmbientPositionLights();
    if (!_state._activeEnterRoundBlink && !_state._activeEnterRoundBreath &&
        !_state._activeArriveDestinationBreath)
        return;
    _state._selectUiPausedEnterRoundBreath = _state._activeEnterRoundBlink || _state._activeEnterRoundBreath;
    _state._selectUiPausedArriveDestinationBreath = static_cast<bool>(_state._activeArriveDestinationBreath);
    if (_state._activeEnterRoundBlink) {
        ++_activeEnterRoundBreathToken;
        StopActiveEnterRoundBlink(true);
    }
    for (SquareEffect* breath : {&_state._activeEnterRoundBreath, &_state._activeArriveDestinationBreath}) {
        const SquareEffect paused = std::exchange(*breath, {});
        if (!paused) continue;
        paused.Effect.Stop();
        RestorePlotAndPropertyStateBySquare(paused.Square);
    }
}

void LedSequenceRunner::ResumeCurrentPlayerPositionBreathAfterSelection() {
    RefreshAmbientPositionLights();
    const bool enterRound = std::exchange(_state._selectUiPausedEnterRoundBreath, false);
    const bool arrive = std::exchange(_state._selectUiPausedArriveDestinationBreath, false);
    const Player current = TryGetCurrentPlayer();
    if ((!enterRound && !arrive) || !current) return;
    const int square = SquareOf(*current);
    if (enterRound)
        RecordActiveEnterRoundBreath(
            StartCurrentPositionBreath("SelectUI.EnterRoundPositionBreath.Resume", square), square);
    else
        StartArriveDestinationBreath("SelectUI.ArrivePositionBreath.Resume", square);
}

// --- ... and for a presentation that needs the square

LedSequenceRunner::CurrentPositionBreathPauseState LedSequenceRunner::PauseCurrentPositionBreathForEffect(
    int square) {
    CurrentPositionBreathPauseState paused{.Square = LedAddressing::NormalizeSquare(square)};
    const auto pause = [&](SquareEffect& running, int& token) {
        if (!running.IsOn(paused.Square)) return false;
        ++token;
        std::exchange(running, {}).Effect.Stop();
        return true;
    };
    paused.EnterRoundBreathWasActive = pause(_state._activeEnterRoundBlink, _activeEnterRoundBreathToken);
    paused.EnterRoundBreathWasActive |= pause(_state._activeEnterRoundBreath, _activeEnterRoundBreathToken);
    paused.ArriveBreathWasActive =
        pause(_state._activeArriveDestinationBreath, _activeArriveDestinationBreathToken);
    return paused;
}

void LedSequenceRunner::CompleteCurrentPositionEffect(const Player& player,
                                                      const CurrentPositionBreathPauseState& pauseState,
                                                      LedEffect effectEndActor, const std::string& stage) {
    effectEndActor.Stop();
    // No breath begins during a presentation, and that comes here at its own end.
    if (pauseState.WasActive() && IsBoardPresentationActive()) {
        _state._resumePositionBreath = [=] { CompleteCurrentPositionEffect(player, pauseState, {}, stage); };
        return;
    }
    if (const Action resume = std::exchange(_state._resumePositionBreath, nullptr)) resume();
    RestorePlotAndPropertyStateBySquare(pauseState.Square);
    const Player current = TryGetCurrentPlayer();
    const bool leaves =
        _state._activeGotoDestinationWhiteSquare >= 0;  // and the move's lights have the square
    if (!pauseState.WasActive() || !player || !current || player->roleId != current->roleId ||
        SquareOf(*current) != pauseState.Square || leaves) {
        return;
    }
    if (_state._activeSelectPlotBlink) {  // the breath comes when he has chosen
        _state._selectUiPausedEnterRoundBreath |= pauseState.EnterRoundBreathWasActive;
        _state._selectUiPausedArriveDestinationBreath |= pauseState.ArriveBreathWasActive;
        return;
    }
    if (pauseState.EnterRoundBreathWasActive)
        RecordActiveEnterRoundBreath(
            StartCurrentPositionBreath(stage + ".EnterBreath.Restore", pauseState.Square), pauseState.Square);
    else
        StartArriveDestinationBreath(stage + ".ArriveBreath.Restore", pauseState.Square);
}

// --- Pets and the duck's mines

bool LedSequenceRunner::OthersHaveSquares() {
    if (IsLightShowActive() || IsBoardPresentationActive() || PetBarrierFollowActive) return true;
    engine::Ref<GameUIMgr> panels;
    return GameUIMgr::TryGetExisting(panels) &&
           (panels->IsActive("UISelectPlot") || panels->IsActive("UISelectRole") ||
            panels->IsActive("UISpecialExpense"));
}

bool LedSequenceRunner::AmbientPositionLightsSuppressed() {
    if (OthersHaveSquares()) return true;
    engine::Ref<GameControlMgr> control;
    if (!GameControlMgr::TryGetExisting(control)) return false;
    const PlayGameProcedure state = control->GetCurrentState();
    return state == PlayGameProcedure::WaitMovePiece || state == PlayGameProcedure::PickUpPiece ||
           _state._activeGotoDestinationWhiteSquare >= 0;
}

void LedSequenceRunner::RefreshAmbientPositionLights() {
    if (IsLightShowActive() || IsBoardPresentationActive() || !GameControlMgr::haveInstance()) return;
    auto& lights = LedAppEffectRunner::Instance();
    const auto& store = LedStateStore::Instance();
    const auto isFree = [](int led) {
        return !LedBoardEffectAdapter::Instance().IsLedAnimated(led) && !AreAmbientLightsHidden(led);
    };
    const auto restingColor = [](int square, const Plot& plot) {
        return GetRestoredMovementPathColor(square, GetPlotRoundEffectColor(plot));
    };
    const bool suppressed = AmbientPositionLightsSuppressed();

    for (int square = 0; square < ConfigMgr::PlotCount; ++square) {
        const int led = LedAddressing::PathLed(square);
        const Plot plot = GetPlotDataBySquare(square);
        if (suppressed) {
            if (!plot || !plot->IsHasBombDuckDiLei()) continue;
            _state.SuspendedDuckMineSquares.insert(square);
            if (store.GetColor(led) == BombDuckSpecialDileiColor && isFree(led)) {
                lights.SetColor(led, restingColor(square, plot));
            }
            continue;
        }
        if (PendingPetLightRestores.contains(square) && isFree(led)) {
            RestorePathSquare(square);
            PendingPetLightRestores.erase(square);
        }
        if (plot && plot->HasPetBarrier() && store.GetColor(led) != Path::WarningRed && isFree(led)) {
            lights.SetColor(led, Path::WarningRed);
        }
        // A mine may also have been laid while they were hidden.
        const bool isHiddenMine =
            plot && plot->IsHasBombDuckDiLei() && store.GetColor(led) != restingColor(square, plot);
        if ((isHiddenMine || _state.SuspendedDuckMineSquares.contains(square)) && isFree(led)) {
            _state.SuspendedDuckMineSquares.erase(square);
            lights.SetColor(led, restingColor(square, plot));
        }
    }
}

}  // namespace Zantor
