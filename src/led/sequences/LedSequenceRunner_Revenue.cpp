// Tolls: the properties that bring money charge with gold, and on the special street the squares that collect
// show whose they are.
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

namespace {

RGBColor Gold(float share) {
    return LedColorPalette::Scale(Path::Wealth, share);
}

}  // namespace

// --- Rent

Routine LedSequenceRunner::PropertySingleRevenue(int square, int ownerRoleId, int level) {
    LogInfo("开始播 {0}单个收费灯效", square);
    const LedColors baseState = CreateRevenueBaseState(square, level, PlayerColor(ownerRoleId));
    const Leds activeLeds = GetActivePropertyLeds(square, level);
    Finally restore([square] { RestorePlotAndPropertyStateBySquare(square); });

    LedAppEffectRunner::Instance().SetMany(baseState);
    co_await Seconds(0.12);
    SetPropertyLeds(activeLeds, Gold(0.62f));
    co_await Seconds(0.3);
    LedAppEffectRunner::Instance().SetMany(baseState);
    co_await Seconds(0.1);
    SetWholePropertyChargeColor(square, level, Gold(0.82f));
    co_await Seconds(0.32);
    co_await PlayRevenueConfirm(activeLeds);
    restore.Run();
    LogInfo("单个收费灯效完成");
}

Routine LedSequenceRunner::PlayRevenueConfirm(Leds activeLeds) {
    SetPropertyLeds(activeLeds, Gold(0.75f));
    co_await Seconds(0.15);
    SetPropertyLeds(activeLeds, LedColorPalette::Scale(Path::WealthConfirm, 0.9f));
    co_await Seconds(0.12);
    SetPropertyLeds(activeLeds, Gold(0.75f));
    co_await Seconds(0.15);
}

Routine LedSequenceRunner::PropertyStreetRevenue(int ownerRoleId, std::vector<PropertyLightTarget> targets) {
    LogInfo("开始播 多个地块收费灯效");
    if (targets.empty()) co_return;
    const LedColors baseState = CreateRevenueBaseState(targets, PlayerColor(ownerRoleId));
    Leds allActiveLeds;
    Squares squares;
    for (const auto& target : targets) {
        squares.push_back(target.Square);
        const Leds leds = GetActivePropertyLeds(target.Square, target.Level);
        allActiveLeds.insert(allActiveLeds.end(), leds.begin(), leds.end());
    }
    Finally restore([squares] { RestorePlotAndPropertyStatesBySquares(squares); });

    LedAppEffectRunner::Instance().SetMany(baseState);
    co_await Seconds(0.12);
    SetPropertyLeds(allActiveLeds, Gold(0.62f));
    co_await Seconds(0.3);
    LedAppEffectRunner::Instance().SetMany(baseState);
    co_await Seconds(0.1);

    // From the first to the third the charge grows brighter and pulses more; the others are like the third.
    constexpr struct {
        float highlight;
        double hold;
        int pulses;
        double pulseSeconds;
    } charges[] = {{0.7f, 0.35, 0, 0.15}, {0.8f, 0.3, 1, 0.18}, {0.9f, 0.3, 2, 0.15}};
    for (std::size_t i = 0; i < targets.size(); ++i) {
        const auto& charge = charges[std::min(i, std::size(charges) - 1)];
        const auto& [square, level] = targets[i];
        const RGBColor highlight = Gold(charge.highlight);
        SetWholePropertyChargeColor(square, level, highlight);
        co_await Seconds(charge.hold);
        for (int pulse = 0; pulse < charge.pulses; ++pulse) {
            SetWholePropertyChargeColor(square, level, LedColorPalette::Scale(highlight, 0.45f));
            co_await Seconds(charge.pulseSeconds / 2);
            SetWholePropertyChargeColor(square, level, highlight);
            co_await Seconds(charge.pulseSeconds / 2);
        }
        LedAppEffectRunner::Instance().SetMany(baseState);
        co_await Seconds(0.07);
    }
    co_await PlayRevenueConfirm(allActiveLeds);
    restore.Run();
    LogInfo("多个地块收费灯效完成");
}

// --- The special street

LedSequenceRunner::Plots LedSequenceRunner::GetValidSpecialStreetExpensePlots(const Plots& plots) {
    Plots valid;
    std::set<int> squares;
    for (const auto& plot : plots) {
        if (plot && squares.insert(LedAddressing::NormalizeSquare(plot->id)).second) valid.push_back(plot);
    }
    return valid;
}

RGBColor LedSequenceRunner::GetSpecialStreetExpensePlotColor(const Plot& plot) {
    return plot && plot->owner >= 1 ? PlayerColor(plot->owner) : Path::White;
}

void LedSequenceRunner::SetSpecialStreetExpenseLights(const Plots& plots) {
    StopActiveSpecialStreetExpenseBlink(false);
    LedColors colors;
    for (const auto& plot : GetValidSpecialStreetExpensePlots(plots)) {
        StopPathSquareActors(plot->id, false);
        colors.emplace_back(LedAddressing::PathLed(plot->id), GetSpecialStreetExpensePlotColor(plot));
    }
    if (!colors.empty()) LedAppEffectRunner::Instance().SetMany(colors);
    _state._showToll = [plots] { SetSpecialStreetExpenseLights(plots); };
}

void LedSequenceRunner::StopSpecialStreetExpenseLights(const Plots& plots) {
    _state._showToll = nullptr;
    StopActiveSpecialStreetExpenseBlink(false);
    RefreshPlotRoundEffects(GetValidSpecialStreetExpensePlots(plots));
}

void LedSequenceRunner::StopPathSquareActors(int square, bool restoreKnownColors) {
    LedBoardEffectAdapter::Instance().StopActorsAffectingLed(LedAddressing::PathLed(square),
                                                             restoreKnownColors);
}

void LedSequenceRunner::StopActiveSpecialStreetExpenseBlink(bool restoreKnownColors) {
    std::exchange(_state._activeSpecialStreetExpenseBlinkActorId, {}).Stop(restoreKnownColors);
}

}  // namespace Zantor
