// The tour on the board: the street has its owners' colours, the house in question blinks, and the way
// between two houses fills with the payer's colour and goes out behind him.
#include "game/flow/GameControlMgr.h"
#include "game/model/PlotMgr.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/engine/LedColorPalette.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/property/UISpecialExpense.h"

namespace Zantor {
namespace {

RGBColor StationColor(const PlotData& plot) {
    return plot.owner > 0 ? LedColorPalette::Player::ByRoleId(plot.owner) : LedColorPalette::Path::White;
}

}  // namespace

void UISpecialExpense::SetStreetLights() {
    if (!expenseLightsStarted) {
        LedSequenceRunner::ForceStopTurnStartBreath();
        LedSequenceRunner::StopActiveArriveDestinationBreath(false);
    }
    expenseLightActor.Stop(true);
    LedSequenceRunner::SetSpecialStreetExpenseLights(street);
    expenseLightsStarted = true;
}

void UISpecialExpense::StartExpenseBlink(const PlotData& plot) {
    constexpr int PeriodMs = 260;
    expenseLightActor.Stop(true);
    const RGBColor color = StationColor(plot);
    expenseLightActor = LedBoardEffectAdapter::Instance().StartBlink(
        plot.id, color, LedColorPalette::Scale(color, 0.35f), PeriodMs);
}

// A house of the street keeps its own.
RGBColor UISpecialExpense::GetExpenseSquareColor(int square, RGBColor otherwise) const {
    for (auto& plot : street)
        if (plot->id == square) return StationColor(*plot);
    return otherwise;
}

void UISpecialExpense::FillPath(const std::vector<int>& squares, int speedMs) {
    if (squares.empty()) return;
    expenseTouchedSquares.insert(squares.begin(), squares.end());
    expenseFillActor = LedBoardEffectAdapter::Instance().StartExpandPath(
        squares.front(), static_cast<int>(squares.size()),
        LedColorPalette::Player::ByRoleId(param->GiveRole->roleId), speedMs, true, 1, true);
}

void UISpecialExpense::KeepExpensePathFilled(const std::vector<int>& squares) {
    expenseFillActor.Stop();
    const RGBColor payer = LedColorPalette::Player::ByRoleId(param->GiveRole->roleId);
    LedColors colors;
    for (int square : squares)
        colors.emplace_back(LedAddressing::PathLed(square), GetExpenseSquareColor(square, payer));
    LedAppEffectRunner::Instance().SetMany(colors);
}

engine::Routine UISpecialExpense::ExtinguishExpensePath(std::vector<int> squares, double stepSeconds) {
    for (int square : squares) {
        co_await engine::Seconds(stepSeconds);
        LedAppEffectRunner::Instance().SetColor(LedAddressing::PathLed(square),
                                                GetExpenseSquareColor(square, LedColorPalette::Off));
    }
}

// The squares show again what they show in every turn.
void UISpecialExpense::StopExpenseLights() {
    expenseFillActor.Stop();
    expenseLightActor.Stop(true);
    std::vector<std::shared_ptr<PlotData>> touched;
    for (int square : std::exchange(expenseTouchedSquares, {}))
        if (auto plot = GameControlMgr::Instance()->PlotMgr().GetPlotData(square)) touched.push_back(plot);
    if (!touched.empty()) LedSequenceRunner::RefreshPlotRoundEffects(touched);
    if (std::exchange(expenseLightsStarted, false)) LedSequenceRunner::StopSpecialStreetExpenseLights(street);
}

}  // namespace Zantor
