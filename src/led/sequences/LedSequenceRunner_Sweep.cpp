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
using Path = LedColorPalette::Path;
using Squares = LedSequenceRunner::Squares;

namespace {

constexpr RGBColor Off = LedColorPalette::Off;
constexpr RGBColor SaoZhangClearCyan = {128, 255, 255};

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

// --- The whole show: the road ahead glows, its obstacles warn and are taken away, and a last light finds it
// free.

namespace {

constexpr RGBColor SaoZhangClearLow = {23, 46, 46}, SaoZhangWarningOrange = {255, 96, 32};

using Runner = LedSequenceRunner;

Finally BorrowRoad(int casterSquare, Squares road, const Squares& obstacles) {
    road.insert(road.end(), obstacles.begin(), obstacles.end());
    road.push_back(casterSquare);
    return Finally([road] { Runner::SetPathSquares(Runner::GetUniqueSquares(road), Off); });
}

Routine CastSweep(int casterSquare) {
    LogInfo("[灯效][清除障碍] 施法者白色呼吸 位置={0}", casterSquare);
    co_await Runner::TurnBreath(casterSquare);
    LogInfo("[灯效][清除障碍] 青色施法脉冲 位置={0}", casterSquare);
    co_await Runner::FlashPathLed(casterSquare, SaoZhangClearCyan, 2, 0.15f, 0.12f);
}

Routine WarnOfObstacles(Squares obstacles, int pulses) {
    LogInfo("[灯效][清除障碍] 陷阱警示 [{0}]", Runner::JoinSquares(obstacles, " -> "));
    for (int i = 0; i < pulses; ++i) {
        Runner::SetPathSquares(obstacles, SaoZhangWarningOrange);
        co_await Seconds(0.1f);
        Runner::SetPathSquares(obstacles, SaoZhangClearLow);
        co_await Seconds(0.08f);
    }
}

Routine SweepRoad(Squares road, bool clockwise) {
    constexpr int StepMs = 75, MinBrightness = 28;
    if (road.empty()) co_return;
    const int count = static_cast<int>(road.size());
    const LedEffects sweep(LedEffect(LedBoardEffectAdapter::Instance().StartExpandPath(
        road.front(), count, SaoZhangClearCyan, StepMs, clockwise, 1, true, MinBrightness)));
    co_await Seconds(Runner::EstimateExpandSeconds(count, StepMs, 1));
}

constexpr int FadeSteps = 6;
constexpr float FadeStepSeconds = 0.25f / FadeSteps;

Routine Cover(Squares obstacles) {
    Runner::SetPathSquares(obstacles, SaoZhangWarningOrange);
    co_await Seconds(0.12f);
    Runner::SetPathSquares(obstacles, SaoZhangClearCyan);
    co_await Seconds(0.18f);
    Runner::SetPathSquares(obstacles, Path::White);
    co_await Seconds(0.1f);
}

// All steps but the last.
Routine Fade(Squares squares) {
    for (int left = FadeSteps - 1; left > 0; --left) {
        Runner::SetPathSquares(squares,
                               LedColorPalette::Scale(Path::White, static_cast<float>(left) / FadeSteps));
        co_await Seconds(FadeStepSeconds);
    }
}

Routine ConfirmRoad(Squares road) {
    LogInfo("[灯效][清除障碍] 清除确认扫描");
    for (const int square : road) co_await Runner::FlashPathLed(square, SaoZhangClearCyan, 1, 0.07f, 0);
}

}  // namespace

Routine LedSequenceRunner::SaoZhangClearScan(Squares scanPath, Squares obstacleSquares) {
    const Finally restore([scanPath] { SetPathSquares(scanPath, Off); });
    LogInfo("[灯效][清除障碍] 扫描路径 [{0}]", JoinSquares(scanPath, " -> "));
    for (std::size_t step = 0; step < scanPath.size(); ++step) {
        ShowRunningStep(scanPath, step, SaoZhangClearCyan, {19, 38, 38});
        co_await Seconds(0.11f);
        if (!engine::Contains(obstacleSquares, scanPath[step])) continue;
        co_await SaoZhangObstacleDetect(scanPath[step]);
    }
}

Routine LedSequenceRunner::SaoZhangObstacleDetect(int obstacleSquare) {
    LogInfo("[灯效][清除障碍] 检测到障碍 位置={0}", obstacleSquare);
    return FlashPathLed(obstacleSquare, SaoZhangWarningOrange, 2, 0.1f, 0.08f);
}

Routine LedSequenceRunner::SaoZhangClearRemove(Squares obstacleSquares) {
    const Finally restore([obstacleSquares] { SetPathSquares(obstacleSquares, Off); });
    LogInfo("[灯效][清除障碍] 清除障碍 [{0}]", JoinSquares(obstacleSquares, " -> "));
    for (const int obstacle : obstacleSquares) {
        co_await SaoZhangTrapVanish(obstacle);
        if (obstacle != obstacleSquares.back()) co_await Seconds(0.08f);
    }
}

Routine LedSequenceRunner::SaoZhangTrapVanish(int obstacleSquare) {
    co_await Cover({obstacleSquare});
    co_await SaoZhangFadeLedOut(obstacleSquare);
}

Routine LedSequenceRunner::SaoZhangFadeLedOut(int square) {
    co_await Fade({square});
    LedAppEffectRunner::Instance().SetColor(LedAddressing::PathLed(square), Off);
    co_await Seconds(FadeStepSeconds);
}

Routine LedSequenceRunner::SaoZhangNoTarget(Squares scanPath) {
    const Finally restore([scanPath] { SetPathSquares(scanPath, Off); });
    LogInfo("[灯效][清除障碍] 未检测到障碍");
    SetPathSquares(scanPath, {208, 208, 208});
    co_await Seconds(0.15f);
    SetPathSquares(scanPath, Off);
    co_await Seconds(0.12f);
}

Routine LedSequenceRunner::SaoZhangDemo37NormalTrap(int casterSquare, Squares scanPath,
                                                    Squares obstacleSquares, bool clockwise) {
    const Finally giveBack = BorrowSquare(casterSquare, "Sweep");
    const Finally restore = BorrowRoad(casterSquare, scanPath, obstacleSquares);
    co_await CastSweep(casterSquare);
    SetPathSquares(scanPath, SaoZhangClearLow);
    co_await Seconds(0.18f);
    co_await WarnOfObstacles(obstacleSquares, 2);
    for (const int obstacle : obstacleSquares) {
        co_await SaoZhangClearTrapFromCaster(casterSquare, obstacle, clockwise);
        if (obstacle != obstacleSquares.back()) co_await Seconds(0.08f);
    }
    co_await ConfirmRoad(scanPath);
}

Routine LedSequenceRunner::SaoZhangDemo37DenseTrap(int casterSquare, Squares scanPath,
                                                   Squares obstacleSquares, bool clockwise) {
    const Finally giveBack = BorrowSquare(casterSquare, "Sweep");
    const Finally restore = BorrowRoad(casterSquare, scanPath, obstacleSquares);
    co_await CastSweep(casterSquare);
    SetPathSquares(scanPath, SaoZhangClearLow);
    SetPathSquares(obstacleSquares, SaoZhangWarningOrange);
    co_await Seconds(0.18f);
    co_await WarnOfObstacles(obstacleSquares, 3);
    co_await SweepRoad(scanPath, clockwise);
    LogInfo("[灯效][清除障碍] demo37 五陷阱清除 [{0}]", JoinSquares(obstacleSquares, " -> "));
    co_await Cover(obstacleSquares);
    co_await Fade(obstacleSquares);
    SetPathSquares(obstacleSquares, Off);
    co_await Seconds(FadeStepSeconds);
    co_await ConfirmRoad(scanPath);
}

}  // namespace Zantor
