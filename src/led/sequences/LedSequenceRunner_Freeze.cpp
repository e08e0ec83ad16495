// Ice runs from the caster to everybody whom the cold has reached. It shares the board with the others.
#include <algorithm>

#include "game/model/PlayerData.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::LogInfo;
using engine::Routine;
using engine::Seconds;
using Path = LedColorPalette::Path;

namespace {

constexpr int FreezeFlowSpeedMs = 220, FreezeFlowAccelMs = 0, FreezeFlowLightWidth = 3;
constexpr float FreezeFlowHoldSeconds = 0.08f, FreezeFlowOnTheSpotSeconds = 0.22f;
constexpr float FreezeTargetFlashOnSeconds = 0.12f, FreezeTargetFlashOffSeconds = 0.1f;
constexpr int FreezeTargetFlashRepeat = 3;
constexpr RGBColor FreezeFlowHeadColor = Path::IceBlue;

}  // namespace

Routine LedSequenceRunner::FreezeUseCard(Player caster, Players frozenPlayers) {
    if (!caster || frozenPlayers.empty()) co_return;
    LogInfo("[灯效][冻结卡] 开始 施法者={0}, 冻结目标数={1}", caster->roleId, frozenPlayers.size());
    const int from = LedAddressing::NormalizeSquare(caster->curPos);
    std::vector<FreezeFlowTarget> targets;
    Squares lit;
    for (const int to : GetCandidatePlayerSquares(frozenPlayers)) {
        const Squares path = CreateShortestPath(from, to);
        targets.push_back({to, path});
        lit.insert(lit.end(), path.begin(), path.end());
        LogInfo("[Lighting][FreezeUseCard] target {0} move from={1}, target={2}, pathCount={3}",
                targets.size(), from, to, path.size());
    }
    const engine::Finally restore([lit] { SetPathSquares(GetUniqueSquares(lit), LedColorPalette::Off); });
    co_await PlayFreezeFlowsTogether(from, targets);
    co_await FlashFreezeTargetsTogether(targets);
    LogInfo("[灯效][冻结卡] 结束");
}

Routine LedSequenceRunner::PlayFreezeFlowsTogether(int fromSquare, std::vector<FreezeFlowTarget> targets) {
    if (targets.empty()) co_return;
    float longest = 0;
    LedEffects flows;
    for (const auto& [target, path] : targets) {
        const int count = static_cast<int>(path.size());
        if (count < 2) {
            LedAppEffectRunner::Instance().SetColor(LedAddressing::PathLed(target), FreezeFlowHeadColor);
            longest = std::max(longest, FreezeFlowOnTheSpotSeconds);
            continue;
        }
        flows.Add(LedEffect(LedBoardEffectAdapter::Instance().StartMarqueePath(
            fromSquare, count, FreezeFlowHeadColor, FreezeFlowSpeedMs, FreezeFlowAccelMs,
            FreezeFlowLightWidth, IsPathClockwise(path))));
        longest = std::max(longest, EstimateMarqueeSeconds(count, FreezeFlowLightWidth, FreezeFlowSpeedMs,
                                                           FreezeFlowAccelMs));
    }
    co_await Seconds(longest);
    flows.Stop();
    for (const auto& [target, path] : targets) ClearPathExcept(path, target);
    co_await Seconds(FreezeFlowHoldSeconds);
}

Routine LedSequenceRunner::FlashFreezeTargetsTogether(std::vector<FreezeFlowTarget> targets) {
    if (targets.empty()) co_return;
    Squares squares;
    for (const auto& target : targets) squares.push_back(target.TargetSquare);
    for (int flash = 0; flash < FreezeTargetFlashRepeat; ++flash) {
        SetPathSquares(squares, Path::IceWhite);
        co_await Seconds(FreezeTargetFlashOnSeconds);
        SetPathSquares(squares, LedColorPalette::Off);
        co_await Seconds(FreezeTargetFlashOffSeconds);
    }
}

}  // namespace Zantor
