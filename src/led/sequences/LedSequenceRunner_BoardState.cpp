// The board at rest. What a square shows is worked out from the game whenever it is asked for, and never
// kept; every sequence goes back to it at its end.
#include <algorithm>

#include "game/model/PlotData.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/engine/LedStateStore.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;
using engine::Seconds;
using Path = LedColorPalette::Path;

// --- A square

RGBColor LedSequenceRunner::GetPlotRoundEffectColor(const Plot& plot) {
    constexpr RGBColor TeamFogColor = {59, 49, 148};
    if (!plot) return LedColorPalette::Off;
    const PlotData& p = *plot;
    if (p.HasPetBarrier()) return Path::WarningRed;
    if (p.isHasZhaYaoBao || p.isHasLuZhang || p.isHasBanDao) return TrapHintRed;
    if (p.isHasDilei) return TrapHintOrangeRed;
    const bool hidesDuckMine = p.IsHasBombDuckDiLei() && AmbientPositionLightsSuppressed();
    if (p.IsHasBombDuckDiLei() && !hidesDuckMine) return BombDuckSpecialDileiColor;
    if (p.isHasZhaDanMaiRu) return TrapHintOrangeRed;
    if (p.teamFogRound >= 1 || p.teamGuidedFogTargetRoleId >= 1) return TeamFogColor;
    if (p.xieYeRound >= 1) return XieYeIdleColor;
    if (p.streetDoubleRound >= 1) return StreetDoubleIdleColor;
    if (p.tourismSeasonRound >= 1) return TourismSeasonIdleColor;
    if (p.tourismOffSeasonRound >= 1) return TourismOffSeasonIdleColor;
    if (hidesDuckMine && p.teamMineRound < 1 && p.teamGuidedBombTargetRoleId < 1 &&
        !p.isHasTeamDrunkFogBomb) {
        return LedColorPalette::Off;
    }
    return p.IsHasTrap() ? Path::MineIdleDarkRed : LedColorPalette::Off;
}

RGBColor LedSequenceRunner::GetTrapHintOrFallbackColor(int square, RGBColor fallback) {
    const RGBColor hint = GetPlotRoundEffectColor(GetPlotDataBySquare(square));
    return hint == LedColorPalette::Off ? fallback : hint;  // a move hides the duck's mines
}

RGBColor LedSequenceRunner::GetRestoredMovementPathColor(int square, RGBColor idleColor) {
    square = LedAddressing::NormalizeSquare(square);
    if (square == _state._activeGotoDestinationWhiteSquare && !IsSquareTaken(square)) {
        EnsureGotoDestinationBlink();
        return _state._gotoDestinationColor;
    }
    // The way of a lifted piece stays lit, whatever else has shone there meanwhile, and so does a choice.
    if (_state._activePickUpPiecePath.Contains(square)) return PickUpPiecePathColor;
    const auto choice = _state.ChoiceColors.find(LedAddressing::PathLed(square));
    return choice == _state.ChoiceColors.end() ? idleColor : choice->second;
}

void LedSequenceRunner::RestorePathSquare(int square) {
    LedColors colors;
    AddRestoredPathColor(colors, square);
    LedAppEffectRunner::Instance().SetMany(colors);
}

// --- Squares with their properties

void LedSequenceRunner::AddPropertyState(LedColors& colors, const Plot& plot) {
    const int level = plot->CanUpOrDownType() ? ClampPropertyLevel(plot->level) : 0;
    const RGBColor color =
        plot->CanUpOrDownType() ? GetPropertyStateColor(plot, level) : LedColorPalette::Off;
    const LedColors state = CreatePropertyState(plot->id, level, color);
    colors.insert(colors.end(), state.begin(), state.end());
}

void LedSequenceRunner::AddPlotAndPropertyState(LedColors& colors, const Plot& plot) {
    AddPropertyState(colors, plot);
    colors.emplace_back(LedAddressing::PathLed(plot->id),
                        GetRestoredMovementPathColor(plot->id, GetPlotRoundEffectColor(plot)));
}

void LedSequenceRunner::AddRestoredPlotAndPropertyColors(LedColors& colors, int square) {
    if (const Plot plot = GetPlotDataBySquare(square))
        AddPlotAndPropertyState(colors, plot);
    else
        AddRestoredPathColor(colors, square);
}

void LedSequenceRunner::RestorePlotAndPropertyStateBySquare(int square) {
    RestorePlotAndPropertyStatesBySquares({square});
}

void LedSequenceRunner::RestorePlotAndPropertyStatesBySquares(const Squares& squares) {
    LedColors colors;
    for (const int square : GetUniqueSquares(squares)) AddRestoredPlotAndPropertyColors(colors, square);
    if (!colors.empty()) LedAppEffectRunner::Instance().SetMany(colors);
}

void LedSequenceRunner::RestorePlotAndPropertyStatesByPath(int startSquare, int count, bool clockwise) {
    Squares path;
    for (int i = 0; i < count; ++i) path.push_back(LedAddressing::StepSquare(startSquare, i, clockwise));
    std::erase_if(path, IsSquareTaken);  // whoever has taken one gives it back himself
    RestorePlotAndPropertyStatesBySquares(path);
}

void LedSequenceRunner::RestoreTrapPlotStatesByPath(int startSquare, int count, bool clockwise) {
    Squares traps;
    for (int i = 0; i < count; ++i) {
        const Plot plot = GetPlotDataBySquare(LedAddressing::StepSquare(startSquare, i, clockwise));
        if (plot && plot->HasBoardEffect()) traps.push_back(plot->id);
    }
    RestorePlotAndPropertyStatesBySquares(traps);
}

void LedSequenceRunner::RestoreEventBoardStateTogether(const Squares& squares) {
    LedColors colors;
    for (const int square : squares.empty() ? GetPathSquares(0, LedAddressing::SquareCount - 1, true)
                                            : GetUniqueSquares(squares)) {
        AddRestoredPlotAndPropertyColors(colors, square);
    }
    LedStateStore::Instance().SetColors(colors);
    LedTransport::SendBoardColorsTogether(colors);
}

void LedSequenceRunner::RefreshEventPropertyStatesTogether(const Plots& plots) {
    LedColors colors;
    for (const auto& plot : plots) {
        if (plot) AddPropertyState(colors, plot);
    }
    LedStateStore::Instance().SetColors(colors);
    LedTransport::SendBoardColorsTogether(colors);
}

void LedSequenceRunner::RefreshPlotAndPropertyState(const Plot& plot) {
    RefreshPlotAndPropertyStates({plot});
}

void LedSequenceRunner::RefreshPlotAndPropertyStates(const Plots& plots) {
    LedColors colors;
    for (const auto& plot : plots) {
        if (plot) AddPlotAndPropertyState(colors, plot);
    }
    if (!colors.empty()) LedAppEffectRunner::Instance().SetMany(colors);
}

// --- Effects that last for some rounds

void LedSequenceRunner::RefreshPlotRoundEffect(const Plot& plot) {
    if (!plot) return;
    LedAppEffectRunner::Instance().SetColor(LedAddressing::PathLed(plot->id), GetPlotRoundEffectColor(plot));
}

void LedSequenceRunner::RefreshPlotRoundEffects(const Plots& plots) {
    for (const auto& plot : plots) RefreshPlotRoundEffect(plot);
}

LedSequenceRunner::Plots LedSequenceRunner::GetValidRoundEffectPlots(const Plots& plots) {
    Plots valid = plots;
    std::erase(valid, nullptr);
    return valid;
}

void LedSequenceRunner::SetPlotPathColors(const Plots& plots, RGBColor color) {
    LedColors colors;
    for (const int square : GetPlotSquares(plots)) {
        if (color == LedColorPalette::Off)
            AddRestoredPathColor(colors, square);
        else
            colors.emplace_back(LedAddressing::PathLed(square), color);
    }
    if (colors.empty()) return;
    LedStateStore::Instance().SetColors(colors);
    LedTransport::SendBoardPathColorsTogether(colors);
}

Routine LedSequenceRunner::FlashPathLed(int square, RGBColor color, int repeat, float onSeconds,
                                        float offSeconds) {
    for (int i = 0; i < repeat; ++i) {
        engine::Finally restore([square] { RestorePathSquare(square); });
        LedAppEffectRunner::Instance().SetColor(LedAddressing::PathLed(square), color);
        co_await Seconds(onSeconds);
        restore.Run();
        co_await Seconds(offSeconds);
    }
}

// The idle colour stays at the end: by then the plots have the effect, or get it from the caller. It breathes
// only after the flashes, which nobody would see beneath.
Routine LedSequenceRunner::PlayRoundEffectUse(Plots plots, RGBColor activeColor, RGBColor idleColor,
                                              RGBColor flashColor) {
    constexpr int BreathMs = 1200, BreathMinBrightness = 24;
    const engine::Finally alone = HideAmbientLights(GetPlotSquares(plots));
    engine::Finally restore([plots] { SetPlotPathColors(plots, LedColorPalette::Off); });
    SetPlotPathColors(plots, activeColor);
    co_await Seconds(0.12);
    SetPlotPathColors(plots, LedColorPalette::Off);
    co_await Seconds(0.08);

    for (int flash = 0; flash < 2; ++flash) {
        SetPlotPathColors(plots, flashColor);
        co_await Seconds(0.12);
        SetPlotPathColors(plots, idleColor);
        co_await Seconds(0.1);
    }
    LedEffects breaths = StartStreetPathBreath(plots, idleColor, BreathMs, BreathMinBrightness);
    co_await Seconds(0.38);
    breaths.Stop();
    SetPlotPathColors(plots, idleColor);
    restore.Dismiss();
    co_await Seconds(0.05);
}

Routine LedSequenceRunner::PlayRoundEffectTrigger(Plots plots, RGBColor activeColor, RGBColor idleColor,
                                                  RGBColor flashColor) {
    plots = GetValidRoundEffectPlots(plots);
    if (plots.empty()) co_return;
    const engine::Finally release = TakeSquares(GetPlotSquares(plots));
    const engine::Finally restore([plots] { RefreshPlotAndPropertyStates(plots); });
    SetPlotPathColors(plots, flashColor);
    co_await Seconds(0.08);
    SetPlotPathColors(plots, idleColor);
    co_await Seconds(0.06);
    SetPlotPathColors(plots, activeColor);
    co_await Seconds(0.12);
}

}  // namespace Zantor
