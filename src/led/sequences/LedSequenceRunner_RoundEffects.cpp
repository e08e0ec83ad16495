// What lies on streets for some rounds: how it comes, and how it tells when somebody lands there. In between
// the squares show its idle colour by themselves. Two cards give it to them only when their picture has
// closed; until then that colour is left where nothing else is to be seen.
#include "game/model/PlotData.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;
using engine::Seconds;
using Path = LedColorPalette::Path;

namespace {

Routine Bring(LedSequenceRunner::Plots plots, RGBColor active, RGBColor idle, RGBColor flash) {
    plots = LedSequenceRunner::GetValidRoundEffectPlots(plots);
    if (plots.empty()) co_return;
    const engine::Finally giveBack =
        LedSequenceRunner::BorrowPlayersSquare(LedSequenceRunner::GetPlotSquares(plots), "RoundEffect");
    engine::Finally restore([plots] {
        LedSequenceRunner::RestoreEventBoardStateTogether(LedSequenceRunner::GetPlotSquares(plots));
    });
    co_await LedSequenceRunner::PlayRoundEffectUse(plots, active, idle, flash);
    restore.Dismiss();
    std::erase_if(plots, [](auto& plot) {
        return LedSequenceRunner::GetPlotRoundEffectColor(plot) == LedColorPalette::Off;
    });
    if (!plots.empty())
        LedSequenceRunner::RestoreEventBoardStateTogether(LedSequenceRunner::GetPlotSquares(plots));
}

}  // namespace

Routine LedSequenceRunner::XieYeUseCard(Plots plots) {
    return Bring(plots, Path::DisabledGrayBlue, XieYeIdleColor,
                 LedColorPalette::Scale(Path::SilverWhite, 0.8f));
}

Routine LedSequenceRunner::XieYeTrigger(int square) {
    square = LedAddressing::NormalizeSquare(square);
    const engine::Finally release = TakeSquares({square});
    const engine::Finally restore([square] { RestorePlotAndPropertyStateBySquare(square); });
    LedAppEffectRunner::Instance().SetColor(LedAddressing::PathLed(square), Path::DisabledGrayBlue);
    co_await Seconds(0.08);
    co_await FlashPathLed(square, Path::SilverWhite, 1, 0.1f, 0.06f);
    co_await FlashPathLed(square, Path::DisabledGrayBlue, 2, 0.12f, 0.08f);
}

Routine LedSequenceRunner::StreetDoubleUseCard(Plots plots) {
    return Bring(plots, Path::DeepGold, StreetDoubleIdleColor, Path::WealthConfirm);
}

// One after the other, then all.
Routine LedSequenceRunner::StreetDoubleTrigger(Plots plots) {
    plots = GetValidRoundEffectPlots(plots);
    if (plots.empty()) co_return;
    const engine::Finally release = TakeSquares(GetPlotSquares(plots));
    const engine::Finally restore([plots] { RefreshPlotAndPropertyStates(plots); });
    for (const auto& plot : plots) {
        SetPlotPathColors({plot}, Path::WealthConfirm);
        co_await Seconds(0.08);
        SetPlotPathColors({plot}, StreetDoubleIdleColor);
    }
    co_await Seconds(0.08);
    SetPlotPathColors(plots, Path::DeepGold);
    co_await Seconds(0.12);
}

Routine LedSequenceRunner::TourismSeasonUse(Plots plots) {
    return Bring(plots, Path::ExplosionOrangeRed, TourismSeasonIdleColor, Path::WarmWhite);
}

Routine LedSequenceRunner::TourismSeasonTrigger(Plots plots) {
    return PlayRoundEffectTrigger(plots, Path::ExplosionOrangeRed, TourismSeasonIdleColor, Path::WarmWhite);
}

Routine LedSequenceRunner::TourismOffSeasonUse(Plots plots) {
    return Bring(plots, Path::IceBlue, TourismOffSeasonIdleColor, Path::IceWhite);
}

Routine LedSequenceRunner::TourismOffSeasonTrigger(Plots plots) {
    return PlayRoundEffectTrigger(plots, Path::IceBlue, TourismOffSeasonIdleColor, Path::IceWhite);
}

}  // namespace Zantor
