// What single cards do, from one player or square to another.
#include <algorithm>
#include <cmath>
#include <map>

#include "engine/core/Clock.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/engine/LedMgr.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Clock;
using engine::Finally;
using engine::LogInfo;
using engine::Routine;
using engine::Seconds;
using Path = LedColorPalette::Path;
using Squares = LedSequenceRunner::Squares;

namespace {

Squares AllSquares() {
    return LedSequenceRunner::GetPathSquares(0, LedAddressing::SquareCount - 1, true);
}

}  // namespace

// --- One square rises or falls. Its property shows how, in the middle.

namespace {

struct PlotCard {
    const char *name, *pulse, *charge, *done;  // for the log
    RGBColor main, flash, confirm;
};

Routine PlayPlotCard(PlotCard card, int square, Routine propertyChange) {
    const Squares sides = LedSequenceRunner::GetNeighbours(square);
    const Finally alone = LedSequenceRunner::HideAmbientLights(sides);
    const Finally restore([sides] { LedSequenceRunner::SetPathSquares(sides, LedColorPalette::Off); });
    const Finally giveBack = LedSequenceRunner::BorrowSquare(square, "PlotCard");
    LogInfo("[灯效][{0}] 施法者白色呼吸 位置={1}", card.name, square);
    co_await LedSequenceRunner::TurnBreath(square);
    LogInfo("[灯效][{0}] {1} 位置={2}", card.name, card.pulse, square);
    co_await LedSequenceRunner::FlashPathLed(square, card.main, 2, 0.15f, 0.12f);
    LogInfo("[灯效][{0}] {1} 位置={2}", card.name, card.charge, square);
    co_await LedSequenceRunner::LockSquare(square, card.main, LedColorPalette::Scale(card.main, 0.2f),
                                           card.flash, 0.1f, 0.08f);
    co_await std::move(propertyChange);
    LogInfo("[灯效][{0}] {1} 位置={2}", card.name, card.done, square);
    co_await LedSequenceRunner::FlashPathLed(square, card.confirm, 1, 0.18f, 0.15f);
    LogInfo("[灯效][{0}] 结束", card.name);
}

}  // namespace

Routine LedSequenceRunner::PlotUpgradeUseCard(int square, int ownerRoleId, int currentLevel) {
    square = LedAddressing::NormalizeSquare(square);
    LogInfo("[灯效][当前升级卡] 开始 位置={0}, 当前等级=L{1}, 目标等级=L{2}", square, currentLevel,
            currentLevel + 1);
    co_await PlayPlotCard({"当前升级卡", "金色施法脉冲", "升级蓄力", "升级确认脉冲", Path::Wealth,
                           Path::BuildGoldWhite, Path::Wealth},
                          square, PropertyBuyOrUpgrade(square, ownerRoleId, currentLevel + 1, false));
}

Routine LedSequenceRunner::PlotDowngradeUseCard(int square, int ownerRoleId, int currentLevel) {
    square = LedAddressing::NormalizeSquare(square);
    LogInfo("[灯效][当前降级卡] 开始 位置={0}, 当前等级=L{1}", square, currentLevel);
    co_await PlayPlotCard({"当前降级卡", "暗红施法脉冲", "降级蓄力", "降级确认脉冲", Path::DamageDarkRed,
                           Path::White, Path::ExplosionOrangeRed},
                          square, PropertyDowngrade(square, ownerRoleId, currentLevel));
}

// --- Somebody has to walk the other way: a light runs to him and goes round his square, which keeps its
// colour until something else shows there, or he is turned back.

Routine LedSequenceRunner::UseFanZhuanCard(Player caster, Player target) {
    if (!target) co_return;
    constexpr RGBColor FanZhuanTailColor = {60, 21, 71}, FanZhuanOrbitColor = {65, 55, 76};
    const int to = LedAddressing::NormalizeSquare(target->curPos);
    const int from = caster ? LedAddressing::NormalizeSquare(caster->curPos) : to;
    const Squares way = CreateShortestPath(from, to), sides = GetNeighbours(to);
    Squares lit = way;
    lit.insert(lit.end(), sides.begin(), sides.end());
    const Finally alone = HideAmbientLights(lit);
    Finally giveBack = BorrowSquare(from, "FanZhuan");
    Finally restore([lit] { SetPathSquares(lit, LedColorPalette::Off); });
    LogInfo("[Lighting][FanZhuan demo27] start caster={0}, target={1}", from, to);
    co_await FlashPathLed(from, Path::MagicMagenta, 2, 0.11f, 0.09f);
    if (way.size() >= 2) {
        co_await RunningLight(way, Path::MagicMagenta, FanZhuanTailColor, 0.08f);
        ClearPathExcept(way, to);
        co_await Seconds(0.08f);
    }
    for (std::size_t turn = 0; turn < 4; ++turn) {
        LedColors colors = {{LedAddressing::PathLed(to), Path::MagicMagenta},
                            {LedAddressing::PathLed(sides[turn % 2]), FanZhuanOrbitColor}};
        AddRestoredPathColor(colors, sides[1 - turn % 2]);
        LedAppEffectRunner::Instance().SetMany(colors);
        co_await Seconds(0.16f);
    }
    SetPathSquares({to}, Path::PurpleWhite);
    co_await Seconds(0.12f);
    restore.Dismiss();
    SetPathSquares(sides, LedColorPalette::Off);
    giveBack.Run();  // first: it may be the victim's square as well
    SetPathSquares({to}, target->FanZhuanRound >= 1 ? Path::MagicMagenta : LedColorPalette::Off);
}

// --- All cash streams to the bank, and from there to everybody.

namespace {

using Ways = std::vector<Squares>;

constexpr RGBColor PingFenSilverTail = {66, 69, 76};

// What the streams light in one step. The heads are above all tails, and the bank's glow above both.
std::map<int, RGBColor> GetStreamFrame(const Ways& ways, std::size_t step, bool holdDestinations) {
    std::map<int, RGBColor> frame;
    for (const Squares& way : ways) {
        const std::size_t end = way.size() - 1, head = std::min(step, end);
        if (head >= 1 && !(holdDestinations && step >= end)) frame[way[head - 1]] = PingFenSilverTail;
    }
    for (const Squares& way : ways) frame[way[std::min(step, way.size() - 1)]] = Path::Wealth;
    return frame;
}

void ShowDifference(const std::map<int, RGBColor>& before, const std::map<int, RGBColor>& frame) {
    LedColors colors;
    for (const auto& [square, color] : before) {
        if (!frame.contains(square)) LedSequenceRunner::AddRestoredPathColor(colors, square);
    }
    for (const auto& [square, color] : frame) {
        const auto old = before.find(square);
        if (old == before.end() || old->second != color) {
            colors.emplace_back(LedAddressing::PathLed(square), color);
        }
    }
    if (!colors.empty()) LedAppEffectRunner::Instance().SetMany(colors);
}

// To the bank, which glows more and more, or from there to everybody.
Routine AnimatePingFenStreams(Squares playerSquares, int bankSquare, bool collectToBank) {
    Ways ways;
    std::size_t steps = 0;
    for (const int square : playerSquares) {
        ways.push_back(collectToBank ? LedSequenceRunner::CreateShortestPath(square, bankSquare)
                                     : LedSequenceRunner::CreateShortestPath(bankSquare, square));
        steps = std::max(steps, ways.back().size());
    }
    std::map<int, RGBColor> before;
    for (std::size_t step = 0; step < steps; ++step) {
        auto frame = GetStreamFrame(ways, step, !collectToBank);
        if (collectToBank) {
            const float share = steps < 2 ? 1 : static_cast<float>(step) / static_cast<float>(steps - 1);
            frame[bankSquare] = LedColorPalette::Scale(Path::Wealth, 0.25f + 0.75f * share);
        }
        ShowDifference(before, frame);
        before = std::move(frame);
        co_await Seconds(0.02f);
    }
}

Routine SetBoardInHalves(RGBColor color) {
    const Squares board = AllSquares();
    const auto middle = board.begin() + LedAddressing::SquareCount / 2;
    for (const Squares& half : {Squares(board.begin(), middle), Squares(middle, board.end())}) {
        LedSequenceRunner::SetPathSquares(half, color);
        co_await Seconds(0.02f);
    }
}

Routine BreatheGold(int square, int periodMs, int repeat, int minBrightness, float seconds) {
    const LedEffects breath(LedEffect(LedBoardEffectAdapter::Instance().StartBreathWithRepeat(
        square, Path::Wealth, periodMs, repeat, minBrightness, false)));
    co_await Seconds(seconds);
}

}  // namespace

Routine LedSequenceRunner::PingFenCard(int currentSquare, Players players, int bankSquare) {
    const Squares playerSquares = GetCandidatePlayerSquares(players);
    if (playerSquares.empty()) co_return;
    const int current = LedAddressing::NormalizeSquare(currentSquare);
    const int bank = LedAddressing::NormalizeSquare(bankSquare);
    const Finally alone = HideAmbientLights(AllSquares());
    const Finally giveBack = BorrowSquare(current, "PingFen");
    const Finally restore([] { SetPathSquares(AllSquares(), LedColorPalette::Off); });

    co_await BreatheGold(current, 900, 1, 30, 0.95f);
    co_await FlashPathLed(current, Path::WarmWhite, 2, 0.13f, 0.12f);
    co_await SetBoardInHalves(Path::WarmWhite);
    co_await Seconds(0.26f);
    co_await SetBoardInHalves(LedColorPalette::Off);
    co_await Seconds(0.08f);

    SetPathSquares(playerSquares, Path::WarmWhite);
    co_await Seconds(0.26f);
    co_await AnimatePingFenStreams(playerSquares, bank, true);
    co_await BreatheGold(bank, 650, 3, 20, 2.15f);
    co_await AnimatePingFenStreams(playerSquares, bank, false);
    SetPathSquares(playerSquares, Path::WarmWhite);
    co_await Seconds(0.12f);
    SetPathSquares(playerSquares, LedColorPalette::Off);
    co_await Seconds(0.06f);
    SetPathSquares(playerSquares, Path::WarmWhite);
    co_await Seconds(0.8f);
}

// --- The devil goes over to somebody else.

Routine LedSequenceRunner::DevilTransfer(Player caster, Player target, Test shouldContinue) {
    const auto isWanted = [shouldContinue] { return !shouldContinue || shouldContinue(); };
    if (!caster || !target || !isWanted()) co_return;
    constexpr int StepMs = 100, MinBrightness = 30;
    const Squares way = CreateShortestPath(caster->curPos, target->curPos);
    const auto paused = PauseCurrentPositionBreathForEffect(caster->curPos);
    // The next state of the turn ends this, and may have begun to light the same squares.
    const Finally restore([=] {
        const auto isFree = [](int square) {
            return !LedBoardEffectAdapter::Instance().IsLedAnimated(LedAddressing::PathLed(square));
        };
        Leds free;
        for (const int square : way) {
            if (isFree(square)) free.push_back(LedAddressing::PathLed(square));
        }
        LedAppEffectRunner::Instance().RestoreKnownColors(free);
        if (isWanted() && isFree(paused.Square)) {
            CompleteCurrentPositionEffect(caster, paused, {}, "DevilTransfer");
        }
    });
    for (const int square : way) {
        LedBoardEffectAdapter::Instance().StopActorsAffectingLed(LedAddressing::PathLed(square), false);
    }
    const LedEffect expand(LedBoardEffectAdapter::Instance().StartExpandPath(
        way.front(), static_cast<int>(way.size()), {255, 0, 0}, StepMs, IsPathClockwise(way), 1, true,
        MinBrightness));
    const LedEffects running(expand);
    LogInfo("[灯效][恶魔转移] 角色{0}→{1}，格子{2}→{3}，红色扩展", caster->roleId, target->roleId,
            way.front(), way.back());
    if (!expand) co_return;
    const double endTime = Clock::Time() + EstimateExpandSeconds(static_cast<int>(way.size()), StepMs, 1);
    co_await engine::Until([=] { return Clock::Time() >= endTime || !isWanted(); });
}

// --- A treasure: on a dark board two lights leave its finder both ways round, and meet where it lies.

namespace {

// The colours that the squares had stay known.
void DarkenSquares() {
    engine::Ref<LedMgr> lights;
    const bool hasLights = LedMgr::TryGetExisting(lights);
    LedColors dark;
    for (const int square : AllSquares()) {
        if (hasLights) lights->BoardLedController().StopPlotAnim(square);
        LedBoardEffectAdapter::Instance().StopActorsAffectingLed(LedAddressing::PathLed(square), false);
        dark.emplace_back(LedAddressing::PathLed(square), LedColorPalette::Off);
    }
    LedTransport::SendColors(dark);
}

}  // namespace

Routine LedSequenceRunner::TreasureReveal(Player caster, int targetSquare, float duration) {
    if (!caster || TreasureRevealActive || FreezeHailActive || TornadoActive) co_return;
    const int start = LedAddressing::NormalizeSquare(caster->curPos);
    const int target = LedAddressing::NormalizeSquare(targetSquare);
    if (start == target) co_return;
    constexpr int TickMs = 20, LightWidth = 4;
    const int longest = std::max(GetPathCount(start, target, true), GetPathCount(start, target, false));
    const int travelMs = std::max(static_cast<int>(std::lrint(duration * 1000)), TickMs * longest);

    Players players;
    engine::Ref<GameControlMgr> control;
    if (GameControlMgr::TryGetExisting(control)) players = control->PlayerMgr().PlayerDatas();
    const auto paused = PauseCurrentPositionBreathForEffect(start);
    Finally restore([=] {
        TreasureRevealActive = false;
        RestoreEventBoardStateTogether();
        RefreshAllWuGuiActors(players);
        RefreshAllChaFengActors(players);
        CompleteCurrentPositionEffect(caster, paused, {}, "TreasureReveal");
    });
    TreasureRevealActive = true;
    DarkenSquares();
    LedEffects running;
    for (const bool clockwise : {true, false}) {
        const int count = GetPathCount(start, target, clockwise);
        running.Add(LedEffect(LedBoardEffectAdapter::Instance().StartMarqueePath(
            start, count, Path::Gold, travelMs / count, 0, LightWidth, clockwise, 1, false)));
    }
    LogInfo("[宝藏灯效] {0}→{1}，双向金色跑马灯，同步{2}ms", start, target, travelMs);
    const int ticks = (travelMs + TickMs - 1) / TickMs;
    co_await Seconds(ticks * TickMs / 1000.0);
    running.Stop();
    restore.Run();
    LogInfo("[宝藏灯效] 到达{0}，开始单格八色循环", target);
}

}  // namespace Zantor
