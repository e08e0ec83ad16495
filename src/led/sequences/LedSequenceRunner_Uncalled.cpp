// What nothing in the game calls, in the order of the header. Those that share their steps with a living one
// stand beside it.
#include <algorithm>

#include "engine/core/Lists.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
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

constexpr RGBColor Off = LedColorPalette::Off;

}  // namespace

// --- Squares

Routine LedSequenceRunner::SetPath(std::string name, int startSquare, int pathCount, bool clockwise,
                                   RGBColor color, float waitSeconds) {
    LogInfo("[灯效][{0}] 路径写色 起点={1}, 路径格数={2}, 顺时针={3}, 等待={4:F3}s", name, startSquare,
            pathCount, clockwise, waitSeconds);
    SetPathColor(startSquare, pathCount, clockwise, color);
    if (waitSeconds > 0) co_await engine::Seconds(waitSeconds);
    LogInfo("[灯效][{0}] 路径写色结束。", name);
}

void LedSequenceRunner::SetPathColor(int startSquare, int count, bool clockwise, RGBColor color) {
    Squares path;
    for (int i = 0; i < count; ++i) path.push_back(LedAddressing::StepSquare(startSquare, i, clockwise));
    SetPathSquares(path, color);
}

void LedSequenceRunner::SetSelectPlotCandidateColorsByIndex(const Squares& candidates, int selectedIndex) {
    const auto index = static_cast<std::size_t>(selectedIndex);
    SetSelectPlotCandidateColors(
        candidates, index < candidates.size() ? LedAddressing::NormalizeSquare(candidates[index]) : -1);
}

void LedSequenceRunner::StopActiveSelectPlotBlinkIfAffects(int square, bool restoreKnownColors) {
    if (_state._activeSelectPlotBlink.IsOn(LedAddressing::NormalizeSquare(square)))
        std::exchange(_state._activeSelectPlotBlink, {}).Effect.Stop(restoreKnownColors);
}

void LedSequenceRunner::RefreshAllPlotRoundEffects() {
    engine::Ref<GameControlMgr> control;
    if (GameControlMgr::TryGetExisting(control)) RefreshPlotAndPropertyStates(control->PlotMgr().PlotDatas());
}

RGBColor LedSequenceRunner::GetPlotRoundEffectColorBySquare(int square) {
    return GetPlotRoundEffectColor(GetPlotDataBySquare(square));
}

RGBColor LedSequenceRunner::GetCurrentPositionBreathColor(const Plot&) {
    return GetCurrentPositionBreathColorForPlayer(TryGetCurrentPlayer());
}

// --- The toll of one square on the special street

namespace {

constexpr int SpecialStreetExpenseBlinkMs = 260, SpecialStreetExpenseBlinkDutyPct = 50;
constexpr int SpecialStreetExpenseBlinkRepeat = 2;

}  // namespace

bool LedSequenceRunner::CanBlinkSpecialStreetExpensePlot(const Plot& plot) {
    if (!plot || plot->owner < 1) return false;
    engine::Ref<GameControlMgr> control;
    if (!GameControlMgr::TryGetExisting(control)) return true;
    const Player owner = control->PlayerMgr().GetPlayerDataByRoleId(plot->owner);
    return !owner || owner->TotalRestRound(true) < 1;  // one who sits in prison collects nothing either
}

Routine LedSequenceRunner::SpecialStreetExpenseBlinkCurrent(Plot plot) {
    if (!CanBlinkSpecialStreetExpensePlot(plot)) co_return;
    StopActiveSpecialStreetExpenseBlink(false);
    const int led = LedAddressing::PathLed(plot->id);
    const RGBColor base = GetSpecialStreetExpensePlotColor(plot);
    const LedEffect blink(LedBoardEffectAdapter::Instance().StartBlink(
        plot->id, base, LedColorPalette::Off, SpecialStreetExpenseBlinkMs, SpecialStreetExpenseBlinkDutyPct,
        SpecialStreetExpenseBlinkRepeat));
    _state._activeSpecialStreetExpenseBlinkActorId = blink;
    const Finally settle([=] {
        if (_state._activeSpecialStreetExpenseBlinkActorId != blink)
            return;  // a newer one has taken its place
        StopActiveSpecialStreetExpenseBlink(true);
        LedAppEffectRunner::Instance().SetColor(led, base);
    });
    if (blink) {
        co_await Seconds(EstimateBlinkSeconds(SpecialStreetExpenseBlinkMs, SpecialStreetExpenseBlinkRepeat));
    }
}

// --- A street is destroyed, in six stages.

namespace {

constexpr RGBColor StreetDestroyUltPurple = {122, 31, 255};
constexpr RGBColor StreetDestroyDarkRed = Path::DamageDarkRed;
constexpr RGBColor StreetDestroyBoundaryPurpleRed = {192, 32, 128};
constexpr RGBColor StreetDestroyDustGrayWhite = Path::RuinGrayWhite;
constexpr RGBColor StreetDestroyRestIceBlue = Path::IceBlue;
constexpr int StreetDestroyCasterBreathMs = 500, StreetDestroyCasterMinBrightness = 30;
constexpr double StreetDestroyCasterChargeSeconds = 1;
constexpr float StreetDestroyCasterRedOnSeconds = 0.15f, StreetDestroyCasterRedOffSeconds = 0.08f;
constexpr double StreetDestroyLockHoldSeconds = 0.3, StreetDestroyScanStepSeconds = 0.09;
constexpr double StreetDestroyScanGhostSeconds = 0.15;
constexpr double StreetDestroyTargetFlashOnSeconds = 0.1, StreetDestroyTargetFlashOffSeconds = 0.08;
constexpr double StreetDestroyBoundaryOnSeconds = 0.2, StreetDestroyBoundaryOffSeconds = 0.1;
constexpr double StreetDestroyDustOnSeconds = 0.16, StreetDestroyDustOffSeconds = 0.12;
constexpr double StreetDestroyPlayerHitOnSeconds = 0.12, StreetDestroyPlayerHitOffSeconds = 0.08;
constexpr double StreetDestroyPlayerIceHoldSeconds = 0.3;
constexpr double StreetDestroyRestPulseOnSeconds = 0.16, StreetDestroyRestPulseDarkSeconds = 0.12;
constexpr double StreetDestroyConfirmOnSeconds = 0.18, StreetDestroyConfirmOffSeconds = 0.12;

RGBColor Scale(RGBColor color, float brightness) {
    return LedColorPalette::Scale(color, brightness);
}

}  // namespace

LedSequenceRunner::Squares LedSequenceRunner::GetStreetDestroyAffectedPlayerSquares(
    const Players& players, const Squares& streetSquares) {
    Squares squares;
    for (const auto& player : players) {
        const int square = player ? LedAddressing::NormalizeSquare(player->curPos) : -1;
        if (engine::Contains(streetSquares, square)) engine::AddOnce(squares, square);
    }
    return squares;
}

Routine LedSequenceRunner::PropertyStreetDestroy(int casterRoleId, int casterSquare, Plots street,
                                                 Players affectedPlayers, bool clockwise) {
    const Squares streetSquares = GetPlotSquares(NormalizeStreetDestroyPlots(street));
    if (streetSquares.empty()) {
        engine::LogWarning("[Lighting][StreetDestroy demo49] skipped: no street plots.");
        co_return;
    }
    casterSquare = LedAddressing::NormalizeSquare(casterSquare);
    const Squares affected = GetStreetDestroyAffectedPlayerSquares(affectedPlayers, streetSquares);
    const Squares scanPath = GetPathSquares(casterSquare, streetSquares.back(), clockwise);
    const Squares boundary = GetUniqueSquares({streetSquares.front() - 1, streetSquares.back() + 1});
    Squares used{casterSquare};
    for (const Squares* list : {&scanPath, &streetSquares, &boundary})
        used.insert(used.end(), list->begin(), list->end());
    used = GetUniqueSquares(used);
    const Finally restore([used] { ClearPathSquares(used); });
    LogInfo("[Lighting][StreetDestroy demo49] start casterRole={0}, caster={1}, street=[{2}], affected=[{3}]",
            casterRoleId, casterSquare, JoinSquares(streetSquares), JoinSquares(affected));

    co_await StreetDestroyCasterCharge(casterSquare);
    co_await StreetDestroyStreetLock(casterSquare, streetSquares, scanPath);
    co_await StreetDestroyBoundarySeal(streetSquares, boundary);
    co_await StreetDestroyDust(streetSquares);
    if (!affected.empty()) co_await StreetDestroyPlayerRestPulse(affected);
    co_await StreetDestroyZeroConfirm(streetSquares);
    LogInfo("[Lighting][StreetDestroy demo49] complete");
}

Routine LedSequenceRunner::StreetDestroyCasterCharge(int casterSquare) {
    LedEffects breath(LedEffect(LedBoardEffectAdapter::Instance().StartBreath(
        casterSquare, StreetDestroyUltPurple, StreetDestroyCasterBreathMs,
        StreetDestroyCasterMinBrightness)));
    co_await Seconds(StreetDestroyCasterChargeSeconds);
    breath.Stop();
    RestorePathSquare(casterSquare);
    co_await Seconds(0.05);
    co_await FlashPathLed(casterSquare, StreetDestroyDarkRed, 2, StreetDestroyCasterRedOnSeconds,
                          StreetDestroyCasterRedOffSeconds);
}

// A bright head with a dim ghost runs to the end of the street.
Routine LedSequenceRunner::StreetDestroyStreetLock(int casterSquare, Squares streetSquares,
                                                   Squares scanPath) {
    SetPathSquares(streetSquares, Scale(StreetDestroyDarkRed, 0.4f));
    co_await Seconds(StreetDestroyLockHoldSeconds);
    for (std::size_t i = 0; i < scanPath.size(); ++i) {
        LedColors colors{{LedAddressing::PathLed(scanPath[i]), StreetDestroyUltPurple}};
        if (i >= 1)
            colors.push_back({LedAddressing::PathLed(scanPath[i - 1]), Scale(StreetDestroyUltPurple, 0.24f)});
        if (i >= 2 && !engine::Contains(streetSquares, scanPath[i - 2]))
            AddRestoredPathColor(colors, scanPath[i - 2]);
        LedAppEffectRunner::Instance().SetMany(colors);
        co_await Seconds(StreetDestroyScanStepSeconds);
    }
    co_await Seconds(StreetDestroyScanGhostSeconds);
    scanPath.push_back(casterSquare);
    std::erase_if(scanPath, [&](int square) { return engine::Contains(streetSquares, square); });
    ClearPathSquares(scanPath);
    for (int i = 0; i < 3; ++i) {
        SetPathSquares(streetSquares, StreetDestroyDarkRed);
        co_await Seconds(StreetDestroyTargetFlashOnSeconds);
        SetPathSquares(streetSquares, Off);
        co_await Seconds(StreetDestroyTargetFlashOffSeconds);
    }
    SetPathSquares(streetSquares, Scale(StreetDestroyDarkRed, 0.4f));
}

Routine LedSequenceRunner::StreetDestroyBoundarySeal(Squares streetSquares, Squares boundarySquares) {
    for (const double pause : {StreetDestroyBoundaryOffSeconds, 0.02}) {
        LedColors colors;
        for (const int square : streetSquares)
            colors.push_back({LedAddressing::PathLed(square), Scale(StreetDestroyDarkRed, 0.35f)});
        for (const int square : boundarySquares)
            colors.push_back({LedAddressing::PathLed(square), StreetDestroyBoundaryPurpleRed});
        LedAppEffectRunner::Instance().SetMany(colors);
        co_await Seconds(StreetDestroyBoundaryOnSeconds);
        ClearPathSquares(boundarySquares);
        co_await Seconds(pause);
    }
}

Routine LedSequenceRunner::StreetDestroyDust(Squares streetSquares) {
    for (int i = 0; i < 3; ++i) {
        SetPathSquares(streetSquares, Scale(StreetDestroyDustGrayWhite, 0.45f));
        co_await Seconds(StreetDestroyDustOnSeconds);
        SetPathSquares(streetSquares, Off);
        co_await Seconds(StreetDestroyDustOffSeconds);
    }
    SetPathSquares(streetSquares, Scale(StreetDestroyDarkRed, 0.35f));
}

Routine LedSequenceRunner::StreetDestroyPlayerRestPulse(Squares affectedPlayerSquares) {
    SetPathSquares(affectedPlayerSquares, Path::White);
    co_await Seconds(StreetDestroyPlayerHitOnSeconds);
    SetPathSquares(affectedPlayerSquares, Off);
    co_await Seconds(StreetDestroyPlayerHitOffSeconds);
    SetPathSquares(affectedPlayerSquares, StreetDestroyRestIceBlue);
    co_await Seconds(StreetDestroyPlayerIceHoldSeconds);
    for (int i = 0; i < 3; ++i) {
        SetPathSquares(affectedPlayerSquares, StreetDestroyRestIceBlue);
        co_await Seconds(StreetDestroyRestPulseOnSeconds);
        SetPathSquares(affectedPlayerSquares, Scale(StreetDestroyRestIceBlue, 0.2f));
        co_await Seconds(StreetDestroyRestPulseDarkSeconds);
    }
}

Routine LedSequenceRunner::StreetDestroyZeroConfirm(Squares streetSquares) {
    for (int i = 0; i < 2; ++i) {
        SetPathSquares(streetSquares, StreetDestroyDarkRed);
        co_await Seconds(StreetDestroyConfirmOnSeconds);
        SetPathSquares(streetSquares, Scale(StreetDestroyDarkRed, 0.18f));
        co_await Seconds(StreetDestroyConfirmOffSeconds);
    }
    for (const float dust : {0.45f, 0.28f, 0.12f, 0.0f}) {
        SetPathSquares(streetSquares, Scale(StreetDestroyDustGrayWhite, dust));
        co_await Seconds(0.08);
    }
}

// --- Ice runs from the caster to everybody whom the cold has reached. It shares the board with the others.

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

// --- The slow walk: a lazy light runs to its victim, under whom it goes on breathing.

Routine LedSequenceRunner::UseWuGuiCard(Player caster, Player target, EffectAction onAuraStarted) {
    if (!caster || !target) co_return;
    constexpr RGBColor WuGuiTailColor = {10, 46, 37};
    const Squares way = CreateShortestPath(caster->curPos, target->curPos);
    const auto breathe = [](int square, RGBColor color, int periodMs, int minBrightness) {
        return LedEffect(
            LedBoardEffectAdapter::Instance().StartBreath(square, color, periodMs, minBrightness, false));
    };
    Finally giveBack = BorrowSquare(way.front(), "WuGui");
    Finally restore([way] { SetPathSquares(way, LedColorPalette::Off); });
    LedEffects breath(breathe(way.front(), Path::White, 800, 35));
    co_await Seconds(0.45f);
    breath.Stop();
    RestorePathSquare(way.front());
    co_await Seconds(0.04f);
    co_await FlashPathLed(way.front(), Path::CleanCyanGreen, 2, 0.1f, 0.06f);
    if (way.size() >= 2) {
        co_await RunningLight(way, Path::CleanCyanGreen, WuGuiTailColor, 0.1f);
        ClearPathExcept(way, way.back());
        co_await Seconds(0.04f);
    }
    restore.Dismiss();
    if (way.size() == 1) giveBack.Dismiss();  // the aura takes the place of the breath
    const LedEffect aura = breathe(way.back(), Path::CleanCyanGreen, 2000, 45);
    if (onAuraStarted) onAuraStarted(aura);
}

LedEffect LedSequenceRunner::StartRestRoundBreath(int square) {
    LogInfo("[灯效][休息回合] 呼吸 位置={0}", square);
    return LedBoardEffectAdapter::Instance().StartBreath(square, RestRoundBreathColor, 1800, 51);
}

LedEffect LedSequenceRunner::StartFreezeBreath(int square) {
    LogInfo("[灯效][冻结] 呼吸 位置={0}", square);
    return LedBoardEffectAdapter::Instance().StartBreath(square, FreezeBreathColor, 2200, 25);
}

// --- Effects that players hold by their bare slot.

void LedSequenceRunner::SetPersistentBuffActorId(PlayerData& player, int actorId) {
    StopActorEffect(actorId, true);
    RefreshPersistentBuffActor(player);
}

void LedSequenceRunner::ClearPlayerPersistentBuffActor(PlayerData& player, int keptActorId,
                                                       std::set<int>* stoppedActorIds) {
    if (player.BuffActorId < 0 || player.BuffActorId == keptActorId) return;
    const int actorId = std::exchange(player.BuffActorId, -1);
    if (!stoppedActorIds || stoppedActorIds->insert(actorId).second) StopActorEffect(actorId, false);
}

void LedSequenceRunner::ClearSameSquarePersistentBuffActors(PlayerData& player, int keptActorId) {
    engine::Ref<GameControlMgr> control;
    if (!GameControlMgr::TryGetExisting(control)) return ClearPlayerPersistentBuffActor(player, keptActorId);
    std::set<int> stopped;
    for (const auto& other : control->PlayerMgr().PlayerDatas()) {
        if (other && LedAddressing::NormalizeSquare(other->curPos - player.curPos) == 0)
            ClearPlayerPersistentBuffActor(*other, keptActorId, &stopped);
    }
}

// --- How a card that moves its player is cast: he shines, and the squares appear among which he may choose.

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

// --- The whole sweep: the road ahead glows, its obstacles warn and are taken away, and a last light finds it
// free.

namespace {

constexpr RGBColor SaoZhangClearLow = {23, 46, 46}, SaoZhangWarningOrange = {255, 96, 32};

Finally BorrowRoad(int casterSquare, Squares road, const Squares& obstacles) {
    road.insert(road.end(), obstacles.begin(), obstacles.end());
    road.push_back(casterSquare);
    return Finally([road] { Runner::SetPathSquares(Runner::GetUniqueSquares(road), Off); });
}

Routine CastSweep(int casterSquare) {
    LogInfo("[灯效][清除障碍] 施法者白色呼吸 位置={0}", casterSquare);
    co_await Runner::TurnBreath(casterSquare);
    LogInfo("[灯效][清除障碍] 青色施法脉冲 位置={0}", casterSquare);
    co_await Runner::FlashPathLed(casterSquare, Runner::SaoZhangClearCyan, 2, 0.15f, 0.12f);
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
        road.front(), count, Runner::SaoZhangClearCyan, StepMs, clockwise, 1, true, MinBrightness)));
    co_await Seconds(Runner::EstimateExpandSeconds(count, StepMs, 1));
}

constexpr int FadeSteps = 6;
constexpr float FadeStepSeconds = 0.25f / FadeSteps;

Routine Cover(Squares obstacles) {
    Runner::SetPathSquares(obstacles, SaoZhangWarningOrange);
    co_await Seconds(0.12f);
    Runner::SetPathSquares(obstacles, Runner::SaoZhangClearCyan);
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
    for (const int square : road)
        co_await Runner::FlashPathLed(square, Runner::SaoZhangClearCyan, 1, 0.07f, 0);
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
    co_await FlashPathLed(obstacleSquare, SaoZhangWarningOrange, 2, 0.1f, 0.08f);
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

// --- The storm

Runner::Action LedSequenceRunner::StartTornado(Player caster) {
    const std::shared_ptr<TornadoLightPresentation> storm = StartTornadoPresentation(std::move(caster), 1);
    storm->OnAnimationEvent("funnel_touch");
    return [storm] { storm->Dispose(); };
}

}  // namespace Zantor
