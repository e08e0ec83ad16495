// Where to go. The candidates shine while somebody chooses; once he has, the chosen square is confirmed
// beside the move that begins at the same time.
#include <algorithm>

#include "engine/core/Lists.h"
#include "game/model/PlayerData.h"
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

bool IsCandidate(const char* stage, const Squares& candidates, int target) {
    if (engine::Contains(candidates, target)) return true;
    engine::LogWarning("[Lighting][{0}] target {1} is not in candidates [{2}]", stage, target,
                       LedSequenceRunner::JoinSquares(candidates));
    return false;
}

void Select(const char* stage, const Squares& candidates, int selectedSquare) {
    const int selected = LedAddressing::NormalizeSquare(selectedSquare);
    if (IsCandidate(stage, candidates, selected)) {
        LedSequenceRunner::SetSelectPlotCandidateColors(candidates, selected);
    }
}

// The blinking ends; the others shine until the sequence takes them away.
void EndSelection(Squares candidates, int chosen) {
    std::erase(candidates, chosen);
    LedSequenceRunner::SetSelectPlotCandidateColors(candidates, -1);
    LedSequenceRunner::SetPathSquares({chosen}, LedSequenceRunner::SelectPlotSelectedGreen);
}

Squares Together(Squares squares, const Squares& more) {
    squares.insert(squares.end(), more.begin(), more.end());
    return LedSequenceRunner::GetUniqueSquares(squares);
}

Finally GiveBackAtEnd(const Squares& squares) {
    return Finally([squares] { LedSequenceRunner::ClearPathSquares(squares); });
}

}  // namespace

// --- The taxi

void LedSequenceRunner::TaxiSelectDestination(const Plots& targetPlots, int selectedIndex) {
    const Squares targets = GetPlotSquares(targetPlots);
    const auto index = static_cast<std::size_t>(selectedIndex);
    if (index < targets.size()) SetSelectPlotCandidateColors(targets, targets[index]);
}

void LedSequenceRunner::CancelTaxiSelection(int startSquare, const Plots& targetPlots) {
    ++_taxiSelectionSequenceToken;
    std::exchange(_state._activeTaxiSelectionActorId, {}).Stop();
    StopSelectPlotCandidateBlink(false);
    ClearPathSquares(Together(GetPlotSquares(targetPlots), {startSquare}));
}

// --- The teleport: the player fades away where he stands, and flashes up elsewhere.

namespace {

constexpr RGBColor ChuanSongWhitePurple = {240, 208, 255}, ChuanSongLow = {48, 48, 56};

Routine ChuanSongFadeOutCandidates(Squares others, int finalSquare) {
    constexpr int Steps = 5;
    for (int step = Steps; step >= 0; --step) {
        const RGBColor fading =
            LedColorPalette::Scale(Path::SilverWhite, static_cast<float>(step) / Steps * 0.15f);
        LedColors colors = {{LedAddressing::PathLed(finalSquare), Path::WormholeCyan}};
        for (const int square : others) colors.emplace_back(LedAddressing::PathLed(square), fading);
        LedAppEffectRunner::Instance().SetMany(colors);
        co_await Seconds(0.05f);
    }
}

Routine ChuanSongTeleportOut(int startSquare) {
    constexpr int Steps = 6;
    LogInfo("[Lighting][ChuanSong demo40] teleport out start={0}", startSquare);
    LedSequenceRunner::SetPathSquares({startSquare}, Path::White);
    co_await Seconds(0.05f);
    for (int step = Steps - 1; step >= 0; --step) {
        const float share = static_cast<float>(step) / Steps;
        LedAppEffectRunner::Instance().SetColor(LedAddressing::PathLed(startSquare),
                                                LedColorPalette::Scale(Path::SpacePurple, share));
        co_await Seconds(0.05f);
    }
    LedSequenceRunner::RestorePathSquare(startSquare);
}

Routine ChuanSongTeleportIn(int finalSquare) {
    const Squares sides = LedSequenceRunner::GetNeighbours(finalSquare);
    LogInfo("[Lighting][ChuanSong demo40] teleport in finalTarget={0}", finalSquare);
    LedSequenceRunner::SetPathSquares({finalSquare}, Path::WormholeCyan);
    co_await Seconds(0.12f);
    co_await LedSequenceRunner::FlashPathLed(finalSquare, Path::White, 1, 0.1f, 0.08f);
    LedAppEffectRunner::Instance().SetMany({{LedAddressing::PathLed(sides[0]), ChuanSongLow},
                                            {LedAddressing::PathLed(finalSquare), Path::WormholeCyan},
                                            {LedAddressing::PathLed(sides[1]), ChuanSongLow}});
    co_await Seconds(0.15f);
    LedSequenceRunner::SetPathSquares(sides, LedColorPalette::Off);
}

}  // namespace

void LedSequenceRunner::ChuanSongSelectTarget(Squares candidates, int selectedSquare) {
    Select("ChuanSong demo40 select", GetUniqueSquares(candidates), selectedSquare);
}

Routine LedSequenceRunner::ChuanSongConfirmTarget(int startSquare, Squares candidates, int finalSquare) {
    const int start = LedAddressing::NormalizeSquare(startSquare);
    const int target = LedAddressing::NormalizeSquare(finalSquare);
    candidates = GetUniqueSquares(candidates);
    if (!IsCandidate("ChuanSong demo40 confirm", candidates, target)) co_return;
    const Finally release = TakeSquares({target});
    const Finally restore = GiveBackAtEnd(Together(Together({start}, candidates), GetNeighbours(target)));
    LogInfo("[Lighting][ChuanSong demo40 confirm] start={0}, finalTarget={1}, candidates=[{2}]", start,
            target, JoinSquares(candidates));

    EndSelection(candidates, target);
    LogInfo("[Lighting][ChuanSong demo40] teleport lock finalTarget={0}", target);
    std::erase(candidates, target);
    co_await ChuanSongFadeOutCandidates(candidates, target);
    SetPathSquares({target}, Path::WormholeCyan);
    co_await Seconds(0.2f);
    co_await FlashPathLed(target, ChuanSongWhitePurple, 2, 0.08f, 0.08f);
    co_await ChuanSongTeleportOut(start);
    co_await ChuanSongTeleportIn(target);
    LogInfo("[Lighting][ChuanSong demo40] final confirm finalTarget={0}", target);
    co_await FlashPathLed(target, Path::White, 2, 0.18f, 0.15f);
}

// --- The free move, and the frog's choice among squares that a card has doubled or moved on: the way is
// shown before it is gone.

void LedSequenceRunner::SuiXinSelectTarget(Squares candidates, int selectedSquare) {
    Select("SuiXin demo39 select", GetUniqueSquares(candidates), selectedSquare);
}

Routine LedSequenceRunner::SuiXinConfirmTarget(int startSquare, Squares candidateTargets, int finalTarget,
                                               bool clockwise) {
    const int start = LedAddressing::NormalizeSquare(startSquare);
    const int target = LedAddressing::NormalizeSquare(finalTarget);
    const Squares candidates = GetUniqueSquares(candidateTargets);
    if (!IsCandidate("SuiXin demo39 confirm", candidates, target)) co_return;
    const int farthest = GetFarthestCandidate(start, candidates, clockwise);
    const Squares lit = Together(GetPathSquares(start, farthest, clockwise), candidates);
    const Squares way = GetPathSquares(start, target, clockwise);
    const Finally release = TakeSquares({target});
    const Finally restore = GiveBackAtEnd(lit);
    LogInfo("[Lighting][SuiXin demo39 confirm] start={0}, finalTarget={1}, farthest={2}, clockwise={3}",
            start, target, farthest, clockwise);

    EndSelection(candidates, target);
    LogInfo("[Lighting][SuiXin demo39] path preview [{0}]", JoinSquares(way, " -> "));
    co_await RunningLight(way, Path::White, {51, 51, 51}, 0.07f);
    co_await Seconds(0.2f);
    LogInfo("[Lighting][SuiXin demo39] move confirm finalTarget={0}", target);
    co_await FlashPathLed(target, Path::WarmWhite, 2, 0.15f, 0.12f);
    ClearPathSquares(lit);

    LogInfo("[Lighting][SuiXin demo39] standard move [{0}]", JoinSquares(way, " -> "));
    co_await MoveLight("SuiXin standard move", start, target, clockwise);
    LogInfo("[Lighting][SuiXin demo39] final confirm finalTarget={0}", target);
    co_await FlashPathLed(target, Path::WarmWhite, 2, 0.18f, 0.15f);
}

int LedSequenceRunner::GetFarthestCandidate(int startSquare, const Squares& candidates, bool clockwise) {
    return *std::ranges::max_element(
        candidates, {}, [=](int candidate) { return GetPathCount(startSquare, candidate, clockwise); });
}

// --- The dash: from where the dice lead to the square that was chosen instead. The frog's passive does the
// same from the first square of its choice.

namespace {

constexpr int GuanXingExtraRange = 2;
constexpr RGBColor GuanXingExtraGhost = {9, 37, 46}, GuanXingFirstTail = {26, 26, 26};

// The shorter way, which may lead back.
Squares GetGuanXingDashPath(int diceTarget, int finalTarget, bool clockwise) {
    const bool forward = LedSequenceRunner::GetPathCount(diceTarget, finalTarget, clockwise) <=
                         LedSequenceRunner::GetPathCount(diceTarget, finalTarget, !clockwise);
    return LedSequenceRunner::GetPathSquares(diceTarget, finalTarget, clockwise == forward);
}

Routine GuanXingDash(Squares path) {
    LogInfo("[Lighting][GuanXing demo38] dash [{0}]", LedSequenceRunner::JoinSquares(path, " -> "));
    for (std::size_t step = 0; step < path.size(); ++step) {
        LedSequenceRunner::ShowRunningStep(path, step, step == 0 ? Path::White : Path::RippleCyanBlue,
                                           step == 1 ? GuanXingFirstTail : GuanXingExtraGhost);
        co_await Seconds(0.06f);
    }
}

// A square that the dice don't lead to shines in cyan.
Routine ConfirmDash(int startSquare, int diceTarget, Squares candidates, Squares dash, bool clockwise) {
    const int target = dash.back();
    const auto mover = LedSequenceRunner::TryGetCurrentPlayer();
    const bool isExtraTarget = target != diceTarget;
    const RGBColor confirm = isExtraTarget ? Path::ShieldCyanWhite : Path::WarmWhite;
    const RGBColor rest = isExtraTarget ? Path::RippleCyanBlue : Path::WarmWhite;
    const Squares lit =
        Together(LedSequenceRunner::GetPathSquares(startSquare, diceTarget, clockwise), candidates);
    const Finally release = LedSequenceRunner::TakeSquares({target});
    Finally restore = GiveBackAtEnd(lit);

    EndSelection(candidates, target);
    LogInfo("[Lighting][GuanXing demo38] charge lock finalTarget={0}", target);
    LedSequenceRunner::SetPathSquares({target}, confirm);
    co_await Seconds(0.16f);
    LedSequenceRunner::SetPathSquares({target}, LedSequenceRunner::SelectPlotCandidateHigh);
    co_await Seconds(0.06f);
    LedSequenceRunner::ClearPathSquares(lit);

    co_await GuanXingDash(dash);
    LogInfo("[Lighting][GuanXing demo38] final confirm finalTarget={0}", target);
    for (int flash = 0; flash < 2; ++flash) {
        LedSequenceRunner::SetPathSquares({target}, confirm);
        co_await Seconds(0.18f);
        LedSequenceRunner::SetPathSquares({target}, rest);
        co_await Seconds(0.15f);
    }
    // The target keeps its colour until the piece arrives. A quick hand has put it there before, and a trap
    // on the way stops it for good.
    if (!mover || mover->curPos == target || mover->nextPos != target) co_return;
    restore.Dismiss();
    LedSequenceRunner::ClearPathSquaresExcept(lit, target);
}

}  // namespace

Squares LedSequenceRunner::GetGuanXingCandidates(const Squares& given, int diceTarget, bool clockwise) {
    if (!given.empty()) return GetUniqueSquares(given);
    Squares candidates;
    for (int more = 0; more <= GuanXingExtraRange; ++more) {
        candidates.push_back(LedAddressing::StepSquare(diceTarget, more, clockwise));
    }
    return candidates;
}

Squares LedSequenceRunner::GetJumpFrogCandidates(int diceTarget, bool clockwise) {
    Squares candidates;
    for (const int step : {-1, 0, 1}) {
        candidates.push_back(LedAddressing::StepSquare(diceTarget, step, clockwise));
    }
    return candidates;
}

void LedSequenceRunner::GuanXingSelectTarget(int diceTarget, Squares candidateTargets, int selectedTarget,
                                             bool clockwise) {
    Select("GuanXing demo38 select", GetGuanXingCandidates(candidateTargets, diceTarget, clockwise),
           selectedTarget);
}

Routine LedSequenceRunner::GuanXingConfirmTarget(int startSquare, int diceTarget, Squares candidateTargets,
                                                 int finalTarget, bool clockwise) {
    const int start = LedAddressing::NormalizeSquare(startSquare);
    const int dice = LedAddressing::NormalizeSquare(diceTarget);
    const int target = LedAddressing::NormalizeSquare(finalTarget);
    const Squares candidates = GetGuanXingCandidates(candidateTargets, dice, clockwise);
    if (!IsCandidate("GuanXing demo38 confirm", candidates, target)) co_return;
    LogInfo("[Lighting][GuanXing demo38 confirm] start={0}, diceTarget={1}, finalTarget={2}, clockwise={3}",
            start, dice, target, clockwise);
    co_await ConfirmDash(start, dice, candidates, GetGuanXingDashPath(dice, target, clockwise), clockwise);
}

void LedSequenceRunner::JumpFrogSelectTarget(int diceTarget, int selectedTarget, bool clockwise) {
    Select("JumpFrog passive select", GetJumpFrogCandidates(diceTarget, clockwise), selectedTarget);
}

Routine LedSequenceRunner::JumpFrogConfirmTarget(int startSquare, int diceTarget, int finalTarget,
                                                 bool clockwise) {
    const int start = LedAddressing::NormalizeSquare(startSquare);
    const int dice = LedAddressing::NormalizeSquare(diceTarget);
    const int target = LedAddressing::NormalizeSquare(finalTarget);
    const Squares candidates = GetJumpFrogCandidates(dice, clockwise);
    if (!IsCandidate("JumpFrog passive confirm", candidates, target)) co_return;
    LogInfo("[Lighting][JumpFrog passive confirm] start={0}, diceTarget={1}, finalTarget={2}, clockwise={3}",
            start, dice, target, clockwise);
    co_await ConfirmDash(start, dice, candidates, GetPathSquares(candidates.front(), target, clockwise),
                         clockwise);
}

}  // namespace Zantor
