// The road ahead is swept: a light runs from the caster to what lies there, and takes it away.
#include <algorithm>

#include "engine/core/Lists.h"
#include "game/model/PlotData.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Finally;
using engine::LogInfo;
using engine::Routine;
using engine::Seconds;
using Squares = LedSequenceRunner::Squares;

namespace {

constexpr RGBColor Off = LedColorPalette::Off;

// As many squares as there are plots, also when one is missing or comes twice.
Squares BuildSaoZhangScanPath(int casterSquare, const LedSequenceRunner::Plots& forwardPlots,
                              bool clockwise) {
    constexpr std::size_t ScanCount = 10, AllSquares = LedAddressing::SquareCount;
    const std::size_t limit = forwardPlots.empty() ? ScanCount : std::min(forwardPlots.size(), AllSquares);
    Squares path = LedSequenceRunner::GetUniqueSquares(LedSequenceRunner::GetPlotSquares(forwardPlots));
    for (int step = 1; path.size() < limit; ++step)
        engine::AddOnce(path, LedAddressing::StepSquare(casterSquare, step, clockwise));
    return path;
}

Squares BuildSaoZhangTrapSquares(const Squares& scanPath, const LedSequenceRunner::Plots& forwardPlots,
                                 const std::optional<Squares>& snapshot) {
    Squares traps;
    if (snapshot) {
        traps = LedSequenceRunner::GetUniqueSquares(*snapshot);
    } else {
        for (const auto& plot : forwardPlots)
            if (plot && plot->IsHasTrap()) traps.push_back(LedAddressing::NormalizeSquare(plot->id));
    }
    Squares found = scanPath;
    std::erase_if(found, [&](int square) { return !engine::Contains(traps, square); });
    return found;
}

}  // namespace

Routine LedSequenceRunner::SaoZhangUseCard(int casterSquare, Plots forwardPlots, bool clockwise,
                                           std::optional<Squares> trapSquaresSnapshot) {
    casterSquare = LedAddressing::NormalizeSquare(casterSquare);
    const Squares scanPath = BuildSaoZhangScanPath(casterSquare, forwardPlots, clockwise);
    const Squares traps = BuildSaoZhangTrapSquares(scanPath, forwardPlots, trapSquaresSnapshot);
    Squares used = {casterSquare};
    used.insert(used.end(), scanPath.begin(), scanPath.end());
    const Finally alone = HideAmbientLights(used);
    Finally restore([used] { SetPathSquares(used, Off); });
    LogInfo("[灯效][清除障碍] 开始 施法者={0}, 扫描=[{1}], 障碍=[{2}]", casterSquare, JoinSquares(scanPath),
            JoinSquares(traps));
    if (!traps.empty()) {
        SetPathSquares(traps, TrapHintRed);
        co_await SaoZhangClearTrapFromCaster(casterSquare, traps.back(), clockwise);
    }
    restore.Run();
    LogInfo("[灯效][清除障碍] 结束");
}

// The light itself stops before the obstacle, whose red would be dark under it.
Routine LedSequenceRunner::SaoZhangClearTrapFromCaster(int casterSquare, int obstacleSquare, bool clockwise) {
    constexpr int FlowSpeedMs = 85, FlowWidth = 2;
    LogInfo("[灯效][清除障碍] demo37 普通清除 施法者={0}, 陷阱={1}", casterSquare, obstacleSquare);
    const Squares path = GetPathSquares(casterSquare, obstacleSquare, clockwise);
    const int count = static_cast<int>(path.size());
    const Finally restore([path] { SetPathSquares(path, Off); });
    const LedEffects flow(LedEffect(LedBoardEffectAdapter::Instance().StartMarqueePath(
        casterSquare, count - 1, SaoZhangClearCyan, FlowSpeedMs, 0, FlowWidth, clockwise)));
    const float reached = static_cast<float>((count - 1) * FlowSpeedMs) / 1000;
    co_await Seconds(reached);
    SetPathSquares({obstacleSquare}, SaoZhangClearCyan);
    co_await Seconds(EstimateMarqueeSeconds(count, FlowWidth, FlowSpeedMs, 0) - reached);
}

}  // namespace Zantor
