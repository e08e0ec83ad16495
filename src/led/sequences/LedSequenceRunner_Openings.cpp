// How a card that moves its player is cast: he shines, and the squares appear among which he may choose.
#include <algorithm>

#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Finally;
using engine::LogInfo;
using engine::Routine;
using engine::Seconds;
using Path = LedColorPalette::Path;
using Runner = LedSequenceRunner;
using Squares = LedSequenceRunner::Squares;

namespace {

constexpr int NobodySelected = -1;

struct Extension {
    Squares path;  // behind the first destination
    RGBColor head, tail;
};

struct StepLog {
    const char *stage, *light;
    std::string move;
    const char *target, *extend;
};
StepLog DashLog(int start, int dice, bool clockwise) {
    return {"GuanXing demo38", "GuanXing standard move",
            engine::Format("start={0}, diceTarget={1}, pathCount={2}", start, dice,
                           Runner::GetPathCount(start, dice, clockwise)),
            "diceTarget", "extend"};
}

// A light goes to the first destination, and on over those behind it.
Routine OpenMove(int start, int target, bool clockwise, Extension beyond, Squares candidates, StepLog log) {
    Squares lit = Runner::GetPathSquares(start, target, clockwise);
    lit.insert(lit.end(), beyond.path.begin(), beyond.path.end());
    Finally restore([lit] { Runner::ClearPathSquares(lit); });
    const Finally giveBack = Runner::BorrowSquare(start, "Opening");
    co_await Runner::TurnBreath(start);
    LogInfo("[Lighting][{0}] standard move {1}", log.stage, log.move);
    co_await Runner::MoveLight(log.light, start, target, clockwise);
    Runner::SetPathSquares({target}, Path::White);
    co_await Seconds(0.3f);
    LogInfo("[Lighting][{0}] activate {1}={2}", log.stage, log.target, target);
    co_await Runner::FlashPathLed(target, Path::WarmWhite, 2, 0.14f, 0.1f);
    if (!beyond.path.empty())
        LogInfo("[Lighting][{0}] {1} [{2}]", log.stage, log.extend, Runner::JoinSquares(beyond.path, " -> "));
    co_await Runner::RunningLight(beyond.path, beyond.head, beyond.tail, 0.1f);
    restore.Dismiss();
    Runner::SetPathSquares(beyond.path, LedColorPalette::Off);
    Runner::SetSelectPlotCandidateColors(candidates, NobodySelected);
}

}  // namespace

void LedSequenceRunner::ClearTaxiTargetSquares(const Squares& targetSquares) {
    RestorePlotAndPropertyStatesBySquares(targetSquares);
}

void LedSequenceRunner::ClearTaxiSquares(int startSquare, int selectedSquare, const Squares& targetSquares,
                                         bool clockwise) {
    ClearTaxiTargetSquares(targetSquares);
    if (selectedSquare >= 0)
        SetPathColor(startSquare, GetPathCount(startSquare, selectedSquare, clockwise), clockwise,
                     LedColorPalette::Off);
}

Routine LedSequenceRunner::TaxiUseCard(int startSquare, Plots targetPlots, int selectedIndex,
                                       bool clockwise) {
    constexpr int StepMs = 120, MinBrightness = 26;
    const int token = ++_taxiSelectionSequenceToken;
    std::exchange(_state._activeTaxiSelectionActorId, {}).Stop();
    const Squares targets = GetPlotSquares(targetPlots);
    if (targets.empty()) co_return;
    Finally restore([targets] { ClearTaxiTargetSquares(targets); });
    const auto index = static_cast<std::size_t>(selectedIndex);
    ClearTaxiSquares(startSquare, index < targets.size() ? targets[index] : NobodySelected, targets,
                     clockwise);
    co_await FlashPathLed(startSquare, Path::Move, 2, 0.12f, 0.12f);
    if (token != _taxiSelectionSequenceToken) co_return;

    const int count = static_cast<int>(targets.size());
    const LedEffect expand = PathExpand("出租车-可选目标扩展", targets.front(), count, clockwise,
                                        Path::MoveConfirm, StepMs, 1, true, MinBrightness);
    LedEffects running(expand);
    _state._activeTaxiSelectionActorId = expand;
    co_await Seconds(EstimateExpandSeconds(count, StepMs, 1));
    if (token != _taxiSelectionSequenceToken) co_return;
    running.Stop();
    restore.Dismiss();
    SetSelectPlotCandidateColorsByIndex(targets, selectedIndex);
    co_await Seconds(0.18f);
}

Routine LedSequenceRunner::ChuanSongUseCard(int startSquare, Squares candidates) {
    constexpr std::size_t ChuanSongTargetCount = 6;
    const int start = LedAddressing::NormalizeSquare(startSquare);
    candidates = GetUniqueSquares(candidates);
    if (candidates.size() != ChuanSongTargetCount) {
        engine::LogWarning("[Lighting][ChuanSong demo40 use] skipped: need {0} distinct candidates, got {1}.",
                           ChuanSongTargetCount, candidates.size());
        co_return;
    }
    LogInfo("[Lighting][ChuanSong demo40 use] start={0}, candidates=[{1}]", start, JoinSquares(candidates));
    Finally restore([candidates] { ClearPathSquares(candidates); });
    const Finally giveBack = BorrowSquare(start, "ChuanSong.Use");
    co_await TurnBreath(start);
    LogInfo("[Lighting][ChuanSong demo40] cast pulse start={0}", start);
    co_await FlashPathLed(start, Path::SpacePurple, 2, 0.15f, 0.12f);

    Squares order = candidates;  // looks like chance, and is always the same
    std::ranges::sort(order, {}, [](int square) { return (37 * square + 11) % 97; });
    LogInfo("[Lighting][ChuanSong demo40] random generate [{0}]", JoinSquares(order, " -> "));
    for (const int square : order) {
        SetPathSquares({square}, Path::SilverWhite);
        co_await Seconds(0.08f);
        RestorePathSquare(square);
    }
    SetSelectPlotCandidateColors(candidates, NobodySelected);
    co_await Seconds(0.7f);
    restore.Dismiss();
}

Routine LedSequenceRunner::SuiXinUseCard(int startSquare, Squares candidateTargets, bool clockwise) {
    const int start = LedAddressing::NormalizeSquare(startSquare);
    const Squares candidates = GetUniqueSquares(candidateTargets);
    if (candidates.empty()) {
        engine::LogWarning("[Lighting][SuiXin demo39 use] skipped: no candidates.");
        co_return;
    }
    const int nearest = *std::ranges::min_element(
        candidates, {}, [=](int square) { return GetPathCount(start, square, clockwise); });
    const int farthest = GetFarthestCandidate(start, candidates, clockwise);
    LogInfo(
        "[Lighting][SuiXin demo39 use] start={0}, nearest={1}, farthest={2}, candidates=[{3}], clockwise={4}",
        start, nearest, farthest, JoinSquares(candidates), clockwise);
    Squares beyond = GetPathSquares(nearest, farthest, clockwise);
    beyond.erase(beyond.begin());
    const std::string way = "[" + JoinSquares(GetPathSquares(start, nearest, clockwise), " -> ") + "]";
    co_await OpenMove(start, nearest, clockwise, {beyond, Path::White, {38, 38, 38}}, candidates,
                      {"SuiXin demo39", "SuiXin standard move", way, "target", "dice expand"});
}

Routine LedSequenceRunner::GuanXingUseCard(int startSquare, int diceTarget, Squares candidateTargets,
                                           bool clockwise) {
    const int start = LedAddressing::NormalizeSquare(startSquare);
    const int dice = LedAddressing::NormalizeSquare(diceTarget);
    const Squares candidates = GetGuanXingCandidates(candidateTargets, dice, clockwise);
    Squares beyond = GetGuanXingCandidates({}, dice, clockwise);
    std::erase_if(beyond, [&](int square) {
        return square == dice || std::ranges::find(candidates, square) == candidates.end();
    });
    LogInfo("[Lighting][GuanXing demo38 use] start={0}, diceTarget={1}, clockwise={2}", start, dice,
            clockwise);
    co_await OpenMove(start, dice, clockwise, {beyond, Path::RippleCyanBlue, {18, 71, 89}}, candidates,
                      DashLog(start, dice, clockwise));
}

Routine LedSequenceRunner::JumpFrogPassiveUseCard(int startSquare, int diceTarget, bool clockwise) {
    const int start = LedAddressing::NormalizeSquare(startSquare);
    const int dice = LedAddressing::NormalizeSquare(diceTarget);
    LogInfo("[Lighting][JumpFrog passive use] start={0}, diceTarget={1}, clockwise={2}", start, dice,
            clockwise);
    co_await OpenMove(start, dice, clockwise, {}, GetJumpFrogCandidates(dice, clockwise),
                      DashLog(start, dice, clockwise));
}

}  // namespace Zantor
