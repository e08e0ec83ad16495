// Lists of squares, and the squares or players among which somebody chooses: the candidates shine, the
// selected one blinks.
#include <algorithm>

#include "game/model/PetBarrierService.h"
#include "game/model/PlayerData.h"
#include "game/model/PlotData.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using Path = LedColorPalette::Path;

namespace {

constexpr int SelectPlotSelectedBlinkMs = 1500, SelectPlotSelectedBlinkDutyPct = 50;

bool Contains(const std::vector<int>& squares, int square) {
    return std::find(squares.begin(), squares.end(), square) != squares.end();
}

}  // namespace

// --- Lists

int LedSequenceRunner::GetPathCount(int fromSquare, int targetSquare, bool clockwise) {
    return clockwise ? LedAddressing::ClockwiseCountInclusive(fromSquare, targetSquare)
                     : LedAddressing::CounterClockwiseCountInclusive(fromSquare, targetSquare);
}

LedSequenceRunner::Squares LedSequenceRunner::GetPathSquares(int startSquare, int targetSquare,
                                                             bool clockwise) {
    Squares path;
    for (int i = 0; i < GetPathCount(startSquare, targetSquare, clockwise); ++i) {
        path.push_back(LedAddressing::StepSquare(startSquare, i, clockwise));
    }
    return path;
}

LedSequenceRunner::Squares LedSequenceRunner::CreateShortestPath(int fromSquare, int toSquare) {
    const bool clockwise =
        GetPathCount(fromSquare, toSquare, true) <= GetPathCount(fromSquare, toSquare, false);
    return GetPathSquares(fromSquare, toSquare, clockwise);
}

bool LedSequenceRunner::IsPathClockwise(const Squares& path) {
    return path.size() < 2 ||
           LedAddressing::NormalizeSquare(path[1]) == LedAddressing::StepSquare(path[0], 1, true);
}

LedSequenceRunner::Squares LedSequenceRunner::GetPlotSquares(const Plots& plots) {
    Squares squares;
    for (const auto& plot : plots) {
        if (plot) squares.push_back(LedAddressing::NormalizeSquare(plot->id));
    }
    return squares;
}

LedSequenceRunner::Squares LedSequenceRunner::GetCandidatePlayerSquares(const Players& players) {
    Squares squares;
    for (const auto& player : players) {
        if (player) squares.push_back(LedAddressing::NormalizeSquare(player->curPos));
    }
    return squares;
}

LedSequenceRunner::Squares LedSequenceRunner::GetUniqueSquares(const Squares& squares) {
    Squares unique;
    for (const int square : squares) {
        const int normalized = LedAddressing::NormalizeSquare(square);
        if (!Contains(unique, normalized)) unique.push_back(normalized);
    }
    return unique;
}

// --- Writing paths

void LedSequenceRunner::AddRestoredPathColor(LedColors& colors, int square) {
    colors.emplace_back(
        LedAddressing::PathLed(square),
        GetRestoredMovementPathColor(square, GetPlotRoundEffectColor(GetPlotDataBySquare(square))));
}

void LedSequenceRunner::SetPathSquares(const Squares& squares, RGBColor color) {
    LedColors colors;
    for (const int square : squares) {
        if (color == LedColorPalette::Off)
            AddRestoredPathColor(colors, square);
        else
            colors.emplace_back(LedAddressing::PathLed(square), color);
    }
    LedAppEffectRunner::Instance().SetMany(colors);
}

void LedSequenceRunner::ClearPathExcept(const Squares& squares, int squareToKeep) {
    Squares others = GetUniqueSquares(squares);
    std::erase(others, LedAddressing::NormalizeSquare(squareToKeep));
    SetPathSquares(others, LedColorPalette::Off);
}

void LedSequenceRunner::ClearPathSquares(const Squares& squares) {
    RestorePlotAndPropertyStatesBySquares(squares);
}

void LedSequenceRunner::ClearPathSquaresExcept(const Squares& squares, int squareToLeave) {
    Squares others = GetUniqueSquares(squares);
    std::erase(others, LedAddressing::NormalizeSquare(squareToLeave));
    RestorePlotAndPropertyStatesBySquares(others);
}

// --- A square is chosen

void LedSequenceRunner::SetSelectPlotCandidateColors(const Squares& candidates, int selectedSquare) {
    const int blinked = _state._activeSelectPlotBlink.Square;
    StopSelectPlotCandidateBlink(false);
    const Squares squares = GetUniqueSquares(candidates);
    LedColors colors;
    for (const int square : squares) {
        if (square == selectedSquare) continue;
        colors.emplace_back(
            LedAddressing::PathLed(square),
            GetSelectPlotCandidateBaseColor(GetPlotDataBySquare(square), SelectPlotCandidateLow));
    }
    if (!colors.empty()) LedAppEffectRunner::Instance().SetMany(colors);
    if (blinked >= 0 && !Contains(squares, blinked)) RestorePlotAndPropertyStateBySquare(blinked);
    if (Contains(squares, selectedSquare)) {
        StartSelectPlotBlink(selectedSquare,
                             GetSelectPlotSelectedBlinkBaseColor(GetPlotDataBySquare(selectedSquare)));
        _state._showChoice = [=] { SetSelectPlotCandidateColors(candidates, selectedSquare); };
        _state.ChoiceColors = {colors.begin(), colors.end()};
    }
}

void LedSequenceRunner::SetSelectPlotCandidateState(const Squares& candidateTargets, int selectedTarget) {
    if (candidateTargets.empty()) return;
    SetSelectPlotCandidateColors(candidateTargets,
                                 selectedTarget < 0 ? -1 : LedAddressing::NormalizeSquare(selectedTarget));
}

void LedSequenceRunner::StartSelectPlotBlink(int square, RGBColor dimColor) {
    const LedEffect blink(LedBoardEffectAdapter::Instance().StartBlink(square, SelectPlotSelectedGreen,
                                                                       dimColor, SelectPlotSelectedBlinkMs,
                                                                       SelectPlotSelectedBlinkDutyPct));
    _state._activeSelectPlotBlink = {blink, blink ? square : -1};
}

void LedSequenceRunner::ShowChoice(const Squares& squares, RGBColor color) {
    _state._showChoice = [=] { SetPathSquares(squares, color); };
    _state._showChoice();
    for (const int square : squares) _state.ChoiceColors[LedAddressing::PathLed(square)] = color;
}

void LedSequenceRunner::StopSelectPlotCandidateBlink(bool restoreKnownColors) {
    _state._showChoice = nullptr;
    _state.ChoiceColors.clear();
    std::exchange(_state._activeSelectPlotBlink, {}).Effect.Stop(restoreKnownColors);
}

bool LedSequenceRunner::IsSelectPlotStopTrap(const Plot& plot) {
    if (!plot) return false;
    const PlotData& p = *plot;
    return PetBarrierService::GetBlockingOwner(TryGetCurrentPlayer(), p.id) || p.isHasLuZhang ||
           p.isHasBanDao || p.isHasZhaYaoBao || p.teamMineRound > 0 || p.teamFogRound > 0 ||
           p.teamGuidedBombTargetRoleId > 0 || p.teamGuidedFogTargetRoleId > 0 || p.isHasTeamDrunkFogBomb;
}

RGBColor LedSequenceRunner::GetSelectPlotCandidateBaseColor(const Plot& plot, RGBColor fallback) {
    return IsSelectPlotStopTrap(plot) ? TrapHintRed : fallback;
}

RGBColor LedSequenceRunner::GetSelectPlotSelectedBlinkBaseColor(const Plot& plot) {
    if (plot && plot->IsHasBombDuckSpecialTrap() && !AmbientPositionLightsSuppressed()) {
        return BombDuckSpecialDileiColor;
    }
    return GetSelectPlotCandidateBaseColor(plot, SelectPlotCandidateLow);
}

// --- A player is chosen

void LedSequenceRunner::SetSelectRoleCandidateState(const Players& candidates, const Player& selected) {
    if (candidates.empty() || !selected) return;
    StopSelectPlotCandidateBlink(false);
    const int selectedSquare = LedAddressing::NormalizeSquare(selected->curPos);
    const Squares squares = GetUniqueSquares(GetCandidatePlayerSquares(candidates));
    LedColors colors;
    for (const int square : squares) {
        if (square != selectedSquare) {
            colors.emplace_back(LedAddressing::PathLed(square), SelectPlotCandidateLow);
        }
    }
    if (!colors.empty()) LedAppEffectRunner::Instance().SetMany(colors);
    if (Contains(squares, selectedSquare)) StartSelectPlotBlink(selectedSquare, SelectPlotCandidateLow);
    _state._showChoice = [=] { SetSelectRoleCandidateState(candidates, selected); };
    _state.ChoiceColors = {colors.begin(), colors.end()};
}

void LedSequenceRunner::RestoreSelectRoleCandidateState(const Players& candidates) {
    StopSelectPlotCandidateBlink(false);
    RestorePlotAndPropertyStatesBySquares(GetCandidatePlayerSquares(candidates));
}

}  // namespace Zantor
