// Random events and the hail, each on a board of its own.
#include <algorithm>
#include <cmath>

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/config/GameConst.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "led/engine/LedAddressing.h"
#include "led/sequences/AdventureBoardLights.h"
#include "led/sequences/BoardTakeover.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::LogInfo;
using engine::Routine;
using engine::Seconds;
using Owner = BoardTakeover::Owner;
using Path = LedColorPalette::Path;

namespace {

constexpr RGBColor Off = LedColorPalette::Off;
constexpr int SquareCount = LedAddressing::SquareCount;
constexpr int MarqueeWidth = 4, MarqueeMs = 30;
// Tied to MarqueeMs: at 30 ms a square, 2.16 s covers 72 squares. A change of speed needs a new
// value here, or the marquee stops partway through a lap.
constexpr double MarqueeSeconds = 2.16;  // two laps

// Squares of the board, each once.
LedSequenceRunner::Squares ValidSquares(LedSequenceRunner::Squares squares) {
    // Squares off the board are dropped, not wrapped round, so a bad number can't light some other
    // square.
    std::erase_if(squares, [](int square) { return square < 0 || square >= SquareCount; });
    return LedSequenceRunner::GetUniqueSquares(squares);
}

// Takes the list by value and returns it without its null entries, in the same order. Code that
// dereferences plots straight away relies on this.
LedSequenceRunner::Plots Present(LedSequenceRunner::Plots plots) {
    std::erase(plots, nullptr);
    return plots;
}

// Gives an empty list while there is no game control, so callers need a fallback or have to cope
// with no plots.
LedSequenceRunner::Plots AllPlots() {
    engine::Ref<GameControlMgr> control;
    if (!GameControlMgr::TryGetExisting(control)) return {};
    return Present(control->PlotMgr().PlotDatas());
}

// Names just the given squares, in the given order and at their path LED address. Shown on its
// own, such a frame is a partial update, and an empty list gives an empty frame.
LedColors Lit(const LedSequenceRunner::Squares& squares, RGBColor color) {
    LedColors frame;
    for (const int square : squares) frame.emplace_back(LedAddressing::PathLed(square), color);
    return frame;
}

// A frame of the whole board, dark but for the given squares. The square number is used directly
// as an index into the frame and isn't checked, so it must lie between 0 and SquareCount - 1.
LedColors BoardWith(const LedSequenceRunner::Squares& squares, RGBColor color) {
    LedColors frame = BoardTakeover::Board(Off);
    for (const int square : squares) frame[static_cast<std::size_t>(square)].second = color;
    return frame;
}

// The lights stand. Their result is shown, and they wait for it.
Routine ShowResult(LedSequenceRunner::Action show, LedSequenceRunner::Test isComplete) {
    // Both parts are optional: without an action nothing is called, and without a test the routine
    // ends at once. The sequences await this while their BoardTakeover is still in scope, which
    // keeps the lights standing until the result is done.
    if (show) show();
    if (isComplete) co_await engine::Until(isComplete);
}

// None of these draws disturbs the game's.
engine::RandomGenerator OwnRandom() {
    return engine::RandomGenerator(static_cast<std::uint64_t>(engine::Clock::Ticks()));
}

}  // namespace

// --- One colour

Routine LedSequenceRunner::FullBoardEventColor(Player player, RGBColor color, float duration,
                                               std::string eventName, Action onHighlighted,
                                               Test resultComplete, bool includePropertyLights) {
    // The sequences that take the board as ChargeConvergence leave early while that flag is set,
    // so they don't overlap. On this way out onHighlighted isn't called.
    if (!player || ChargeConvergenceActive) co_return;
    // The property lights are restored only if they were taken. Nothing below gives the board back
    // by hand; that is left to the end of this object's scope, after the result has been waited
    // for.
    BoardTakeover board(player, {.owner = Owner::ChargeConvergence,
                                 .stage = eventName,
                                 .takesProperties = includePropertyLights,
                                 .restoresProperties = includePropertyLights,
                                 .endLog = "[灯效][" + eventName + "] 结束，恢复棋盘灯效"});
    LedColors frame = BoardTakeover::Board(color);
    if (includePropertyLights) BoardTakeover::AddProperties(frame, color);
    board.Show(frame);
    LogInfo("[灯效][{0}] 全棋盘灯效，覆盖地产灯={1}，展示={2:F2}秒，等待结算={3}", eventName,
            includePropertyLights, duration, static_cast<bool>(resultComplete));
    co_await Seconds(duration);
    co_await ShowResult(onHighlighted, resultComplete);
}

// Without an action or a test, the sequence ends as soon as the duration is over.
Routine LedSequenceRunner::SkillSurgeBlue(Player player, float duration) {
    return FullBoardEventColor(player, Path::Blue, duration, "技能涌现", nullptr, nullptr, false);
}

// The action runs only after the colour has stood for the whole duration, and the colour then
// stays until resultComplete holds. The property lights keep what they show.
Routine LedSequenceRunner::EndgameDevelopmentPink(Player player, float duration, Action onHighlighted,
                                                  Test resultComplete) {
    return FullBoardEventColor(player, Path::Pink, duration, "终局开发", onHighlighted, resultComplete,
                               false);
}

// --- Where the player goes

Routine LedSequenceRunner::EventMovePath(Player player, float duration, RGBColor color) {
    constexpr int SpeedMs = 40, Width = 3;
    constexpr double MinHoldSeconds = 0.35;
    // Needs a move of at least one step. Otherwise it leaves before touching the board.
    if (!player || player->curMoveStep < 1 || ChargeConvergenceActive) co_return;
    const int start = LedAddressing::NormalizeSquare(player->curPos);
    const int target = LedAddressing::NormalizeSquare(player->nextPos);
    const bool clockwise = !player->MovementService().ledFanZhuan;
    const Squares path = GetPathSquares(start, target, clockwise);
    const int count = static_cast<int>(path.size());

    BoardTakeover board(player,
                        {.owner = Owner::ChargeConvergence, .stage = "EventMovePath", .squares = path});
    // The path goes dark before the marquee starts, so that the running light stands out against
    // it.
    board.Show(Lit(path, Off));
    board.Play([&] {
        // The head is three squares wide, but never wider than the path itself.
        return LedBoardEffectAdapter::Instance().StartMarqueePath(start, count, color, SpeedMs, 0,
                                                                  std::min(count, Width), clockwise);
    });
    LogInfo("[灯效][事件移动] 角色={0}，{1}→{2}，顺时针={3}，路径格数={4}，{5}ms/格", player->roleId, start,
            target, clockwise, count, SpeedMs);
    // The marquee isn't asked when it is done; the time is worked out from its speed. A path of 5
    // squares takes 5 * 40 / 1000 = 0.2 s.
    const double travel = count * SpeedMs / 1000.0;
    co_await Seconds(travel);
    // The marquee has to stop before the still frame is shown, or it could go on drawing over it.
    board.StopEffects();
    // Lit keeps the order of the path, so the last entry is the square of arrival. It alone gets
    // the colour.
    LedColors arrived = Lit(path, Off);
    arrived.back().second = color;
    board.Show(arrived);
    // The hold fills up the rest of the duration but is never shorter than 0.35 s. After 0.2 s of
    // travel, a duration of 1 s leaves 0.8 s, while one of 0.5 s would leave 0.3 s and is
    // stretched to 0.35 s.
    co_await Seconds(std::max(duration - travel, MinHoldSeconds));
}

Routine LedSequenceRunner::ForcedConsumptionSelection(Player player, Squares squares, int targetSquare,
                                                      float duration) {
    constexpr float StepSeconds = 0.1f, LockSeconds = 0.5f;
    const Squares candidates = ValidSquares(squares);
    const auto isTarget = [targetSquare](int square) { return square == targetSquare; };
    // The target must be one of the valid candidates exactly as given, without normalizing. If it
    // isn't, nothing is shown, since the draw would otherwise end on a square it had never
    // offered.
    if (!player || ChargeConvergenceActive || std::ranges::none_of(candidates, isTarget)) co_return;

    BoardTakeover board(player, {.owner = Owner::ChargeConvergence,
                                 .stage = "ForcedConsumption",
                                 .squares = candidates,
                                 .stopsSeals = false});
    const auto showOne = [&](int shown, RGBColor color) {
        // Every candidate is set dark first and the shown one is appended after. Its LED is then
        // in the frame twice, and the later entry has to win, so the order matters.
        LedColors frame = Lit(candidates, Off);
        frame.emplace_back(LedAddressing::PathLed(shown), color);
        board.Show(frame);
    };
    const std::size_t count = candidates.size();
    // The steps that fit in before the lock: a duration of 3 s gives (3 - 0.5) / 0.1 = 25. A
    // duration shorter than the lock gives a negative number, which is raised to 0 before the
    // cast, as a negative float can't be converted to an unsigned type.
    const float wanted = std::ceil((duration - LockSeconds) / StepSeconds);
    // At least one full pass is made, so each candidate lights up once even if that overruns the
    // duration: 30 candidates take 30 steps where 25 were wanted. A duration that isn't finite
    // gives exactly one pass.
    const std::size_t steps =
        std::isfinite(wanted) ? std::max(count, static_cast<std::size_t>(std::max(wanted, 0.0f))) : count;
    LogInfo("[灯效][强制消费] 地块={0}，100ms切换，最终目标={1}", JoinSquares(candidates, ","), targetSquare);

    auto random = OwnRandom();
    Squares order = candidates;
    int last = -1;
    for (std::size_t step = 0; step < steps; ++step) {
        // A new order is drawn for each pass, so no square comes up again before the others have
        // had their turn.
        if (step % count == 0) {
            random.Shuffle(order);
            // Two passes may meet on the same square, which would look like a light standing
            // still. If the last pass ended on 7 and the new one begins with 7, its first two
            // entries change places. A single candidate has nothing to swap with.
            if (count > 1 && order.front() == last) std::swap(order[0], order[1]);
        }
        last = order[step % count];
        showOne(last, Path::SpacePurple);
        co_await Seconds(StepSeconds);
    }
    // The drawing is for show: whatever square came last, the light ends on the target that was
    // passed in.
    showOne(targetSquare, Path::White);
    LogInfo("[灯效][强制消费] 白色锁定目标={0}，随后提示前往", targetSquare);
    co_await Seconds(LockSeconds);
}

// The light runs into the player from both sides.
Routine LedSequenceRunner::SkillChargeConvergence(Player player) {
    constexpr int Reach = 12;
    constexpr double FirstHoldSeconds = 0.12, StepSeconds = 0.045;
    if (!player || ChargeConvergenceActive) co_return;
    const int centre = LedAddressing::NormalizeSquare(player->curPos);
    const Squares squares = GetPathSquares(centre - Reach, centre + Reach, true);
    BoardTakeover board(player, {.owner = Owner::ChargeConvergence,
                                 .stage = "SkillChargeConvergence",
                                 .squares = squares,
                                 .stopsSeals = false});
    // The whole stretch is lit at once, up to 12 squares to each side of the player and his own.
    board.Show(Lit(squares, Path::Blue));
    co_await Seconds(FirstHoldSeconds);
    // Goes from the outer ends inwards, 13 steps of 0.045 s or 0.585 s in all. Each frame names
    // only the squares that go dark, and the effect relies on the others keeping their blue.
    for (int distance = Reach; distance >= 0; --distance) {
        // At distance 0 both sides are the player's own square, and it is named just once.
        board.Show(Lit(GetUniqueSquares({centre + distance, centre - distance}), Off));
        co_await Seconds(StepSeconds);
    }
    LogInfo("[灯效][等不及了] 前后各{0}格同时点亮后向角色位置{1}收束熄灭，{2}ms/步", Reach, centre, 45);
}

// --- Streets and roadblocks

Routine LedSequenceRunner::StreetRevivalSelection(Player player, Plots upgraded, Action onSelected,
                                                  Test resultComplete) {
    // Null plots must go before the test for empty, because the first plot is dereferenced right
    // after it.
    upgraded = Present(std::move(upgraded));
    if (!player || upgraded.empty() || SkyDeedActive) co_return;
    // The first plot decides the street. The others are taken to belong to it and aren't checked.
    const int street = upgraded.front()->Config()->contry;
    // The whole street is lit, not only the upgraded plots. If no city plot of that street is
    // found, for instance because there is no game control, the upgraded plots stand in for it.
    Plots streetPlots = AllPlots();
    std::erase_if(streetPlots, [street](const Plot& plot) {
        return plot->Config()->type != PlotType::City || plot->Config()->contry != street;
    });
    const Squares squares = GetPlotSquares(streetPlots.empty() ? upgraded : streetPlots);

    BoardTakeover board(
        player, {.stage = "StreetRevival",
                 .endLog = engine::Format("[灯效][街区复兴] 结束，恢复街区={0}升级后的棋盘状态", street)});
    board.Show(BoardWith(squares, Path::BluePurple));
    LogInfo("[灯效][街区复兴] 直接锁定街区={0}，格子={1}，开始升级", street, JoinSquares(squares, ","));
    co_await ShowResult(onSelected, resultComplete);
}

Routine LedSequenceRunner::HardToMoveSelection(Player player, Squares squares) {
    constexpr int Flashes = 3;
    constexpr double FlashSeconds = 0.12, HoldSeconds = 0.5;
    // Squares off the board and duplicates are gone here, as BoardWith needs. If none is left, the
    // board isn't touched.
    const Squares targets = ValidSquares(squares);
    if (!player || targets.empty() || SkyDeedActive) co_return;
    BoardTakeover board(player, {.stage = "HardToMove"});
    // Both frames cover the whole board, so switching between them leaves nothing behind from the
    // marquee or from the flash before.
    const LedColors dark = BoardTakeover::Board(Off), selected = BoardWith(targets, Path::Red);
    board.Show(dark);
    board.Play([&] {
        return LedBoardEffectAdapter::Instance().StartMarqueePath(player->curPos, SquareCount, Path::White,
                                                                  MarqueeMs, 0, MarqueeWidth, true, 0);
    });
    LogInfo("[灯效][寸步难行] 全棋盘跑马灯，宽4格，{0}ms/格，实际目标={1}", MarqueeMs,
            JoinSquares(targets, ","));
    co_await Seconds(MarqueeSeconds);
    board.StopEffects();
    // Three flashes of 0.12 s on and 0.12 s off take 0.72 s. With the marquee before and the hold
    // after, the sequence lasts 2.16 + 0.72 + 0.5 = 3.38 s.
    for (int flash = 0; flash < Flashes; ++flash) {
        board.Show(selected);
        co_await Seconds(FlashSeconds);
        board.Show(dark);
        co_await Seconds(FlashSeconds);
    }
    // The last flash ended dark, so the selection is lit once more for the hold.
    board.Show(selected);
    LogInfo("[灯效][寸步难行] 红色确认地块={0}", JoinSquares(targets, ","));
    co_await Seconds(HoldSeconds);
}

// --- Who gets which plot

namespace {

using Runner = LedSequenceRunner;

// A lap in the colour of the new owner, and on to his plot.
Routine RunToCity(BoardTakeover& board, int start, Runner::Plot city) {
    constexpr int SpeedMs = 20;
    const int target = LedAddressing::NormalizeSquare(city->id);
    // The way on from the start in the running direction, wrapped round the end of the board. From
    // 5 to 12 it is 7 squares, or 0.14 s at 20 ms each.
    const int steps = LedAddressing::NormalizeSquare(target - start);
    const RGBColor color = LedColorPalette::Player::ByRoleId(city->owner);
    LogInfo("[灯效][城市名片] 角色色转圈，角色={0}，起点={1}，目标={2}，一圈后再行进{3}格，{4}ms/格",
            city->owner, start, target, steps, SpeedMs);
    // Both runs begin at the same start, because a full lap ends where it began. If the player
    // already stands on the city's square, steps is 0 and the second run is left out.
    for (const int count : {SquareCount, steps}) {
        if (count < 1) continue;
        board.Play([&] {
            return LedBoardEffectAdapter::Instance().StartMarqueePath(start, count, color, SpeedMs, 0,
                                                                      std::min(count, MarqueeWidth), true);
        });
        co_await Seconds(count * SpeedMs / 1000.0);
        board.StopEffects();
        // Wipes what the stopped marquee left lit, so the next run or the final frame begins on a
        // dark board.
        board.Show(BoardTakeover::Board(Off));
    }
    LogInfo("[灯效][城市名片] 头部到达目标={0}，停止并保持角色色常亮", target);
}

// The board is held by reference: it lives in the frame of ShowPlotRewardSelection, which awaits
// this routine and so outlasts it. The number of plots is only logged.
Routine RunRoundBoard(BoardTakeover& board, int start, std::size_t plotCount) {
    co_await Seconds(0.15);
    board.Play([&] {
        return LedBoardEffectAdapter::Instance().StartMarqueePath(start, SquareCount, Path::Gold, MarqueeMs,
                                                                  0, MarqueeWidth, true, 0);
    });
    LogInfo("[灯效][随机地产奖励] 快速跑马灯，宽4格，{0}ms/格，选中地块={1}", MarqueeMs, plotCount);
    co_await Seconds(MarqueeSeconds);
    board.StopEffects();
}

Routine BlinkPlots(BoardTakeover& board, Runner::Plots plots) {
    constexpr int PeriodMs = 160, Blinks = 3;
    // No wait inside the loop, so all plots blink together. The one wait after it covers the three
    // periods, 3 * 160 ms = 0.48 s. The plots must be non-null and owned, which the caller has
    // seen to.
    for (const auto& plot : plots) {
        board.Play([&] {
            return LedBoardEffectAdapter::Instance().StartBlink(
                plot->id, LedColorPalette::Player::ByRoleId(plot->owner), Off, PeriodMs, 50, Blinks);
        });
        LogInfo("[灯效][地产奖励确认] 直接闪烁选中地块={0}，角色={1}，{2}次，周期={3}ms", plot->id,
                plot->owner, Blinks, PeriodMs);
    }
    co_await Seconds(PeriodMs * Blinks / 1000.0);
    board.StopEffects();
}

// Chooses how the lead-in looks and how long the plots are held; what follows is the same for all
// three.
enum class Reward { SkyDeed, CityCard, Highlight };

Routine ShowPlotRewardSelection(Runner::Player player, Runner::Plots plots, Runner::Action onSelected,
                                Runner::Test resultComplete, Reward reward) {
    if (!player || plots.empty() || Runner::SkyDeedActive) co_return;
    const Runner::Plot first = plots.front();
    // The run for a city card needs the first plot and the colour of its owner. This is tested
    // before the list is filtered, as another plot might then come first. On this way out
    // onSelected isn't called.
    if (reward == Reward::CityCard && (!first || first->owner < 1)) co_return;
    const std::size_t plotCount = plots.size();
    // A plot without an owner has no colour to show. If none is left, the lead-in still runs and
    // onSelected is still called, only with no plot lit.
    std::erase_if(plots, [](const Runner::Plot& plot) { return !plot || plot->owner < 1; });

    BoardTakeover board(player, {.stage = "SkyDeed",
                                 .endLog = "[灯效][随机地产奖励] 结束，恢复最新地产等级、归属和棋盘灯效"});
    const int start = LedAddressing::NormalizeSquare(player->curPos);
    LedColors frame = BoardTakeover::Board(Off);
    board.Show(frame);
    if (reward == Reward::Highlight) co_await BlinkPlots(board, plots);
    if (reward == Reward::CityCard) co_await RunToCity(board, start, first);
    if (reward == Reward::SkyDeed) co_await RunRoundBoard(board, start, plotCount);

    // Owners are read after the lead-in, so a change made meanwhile shows. The entries are
    // appended to the dark frame and have to win over it; each plot gets both its path light and
    // its owner light.
    for (const auto& plot : plots) {
        const RGBColor color = LedColorPalette::Player::ByRoleId(plot->owner);
        frame.emplace_back(LedAddressing::PathLed(plot->id), color);
        frame.emplace_back(LedAddressing::PropertyOwnerLed(plot->id), color);
        LogInfo("[灯效][随机地产奖励] 选中地块={0}，所属角色={1}", plot->id, plot->owner);
    }
    board.Show(frame);
    // The highlight has already blinked on the plots themselves and needs less time than the two
    // that have been running round the board.
    co_await Seconds(reward == Reward::Highlight ? 0.2 : 0.7);
    co_await ShowResult(onSelected, resultComplete);
}

}  // namespace

Routine LedSequenceRunner::SkyDeedSelection(Player player, Plots plots, Action onSelected,
                                            Test resultComplete) {
    return ShowPlotRewardSelection(player, plots, onSelected, resultComplete, Reward::SkyDeed);
}

Routine LedSequenceRunner::CityCardSelection(Player player, Plots plots, Action onSelected,
                                             Test resultComplete) {
    return ShowPlotRewardSelection(player, plots, onSelected, resultComplete, Reward::CityCard);
}

Routine LedSequenceRunner::SkyDeedHighlight(Player player, Plots plots, Action onSelected,
                                            Test resultComplete) {
    return ShowPlotRewardSelection(player, plots, onSelected, resultComplete, Reward::Highlight);
}

// --- The hail, in step with its animation

Routine LedSequenceRunner::FreezeHail(Player caster, Squares squares,
                                      std::function<bool(int square)> onImpact, float duration) {
    constexpr double OnSeconds = 0.12, OffSeconds = 0.08, FinalHoldSeconds = 0.6;
    constexpr double FirstSeconds = 0.15, ImpactSeconds = 0.4;
    constexpr std::size_t MostTargets = 20;
    if (!caster || FreezeHailActive) co_return;
    Squares targets = ValidSquares(squares);
    // The caster isn't hit by his own hail. He is removed before the list is cut, so that 20 other
    // squares can still be struck.
    std::erase(targets, caster->curPos);
    if (targets.size() > MostTargets) targets.resize(MostTargets);

    // Every wait is reckoned from the start, so that late frames don't add up.
    const double start = engine::Clock::Time();
    // Stretches the plan to the length of the animation. Five targets plan 0.15 + 5 * 0.4 + 0.6 +
    // 0.08 = 2.83 s, so a duration of 5.66 s doubles every wait. The floor of 0.01 keeps the scale
    // above zero.
    const double scale =
        std::max(duration, 0.01f) /
        (FirstSeconds + static_cast<double>(targets.size()) * ImpactSeconds + FinalHoldSeconds + OffSeconds);
    double next = start;
    // Moves the deadline on and waits for the clock to reach it. The test reads next by reference,
    // so each wait must be awaited before the next one is made.
    const auto after = [&](double seconds) {
        next += seconds * scale;
        return engine::Until([&next] { return engine::Clock::Time() >= next; });
    };

    BoardTakeover board(caster, {.owner = Owner::FreezeHail, .stage = "FreezeHail"});
    board.Show(BoardTakeover::Board(Off));
    LogInfo("[灯效][暴风雪] 角色={0}，落点数={1}，动画同步时长={2:F2}秒", caster->roleId, targets.size(),
            duration);
    co_await after(FirstSeconds);
    int hits = 0;
    for (const int square : targets) {
        // Asked once for each square, just as the hail strikes there, so the callback may carry
        // the effect on the game. Without a callback nothing counts as a hit.
        const bool hit = onImpact && onImpact(square);
        const RGBColor color = hit ? GameConst::Color_Red : Path::IceBlue;
        LogInfo("[灯效][冰雹] {0}/{1} 地块={2} 命中玩家={3}，动画时间={4:F3}s", ++hits, targets.size(),
                square, hit, engine::Clock::Time() - start);
        board.Show(Lit({square}, color));
        co_await after(OnSeconds);
        board.Show(Lit({square}, Off));
        co_await after(OffSeconds);
        board.Show(Lit({square}, color));
        // The second lighting isn't switched off, so struck squares stay lit until the end. The
        // waits of one strike add up to 0.12 + 0.08 + 0.2 = 0.4 s, which must equal ImpactSeconds
        // or the hail falls out of step.
        co_await after(OnSeconds + OffSeconds);
    }
    co_await after(FinalHoldSeconds);
    board.Show(Lit(targets, Off));
    co_await after(OffSeconds);
}

// --- Abducted, counted, built

Routine LedSequenceRunner::AlienAbduction(Player player, int targetSquare) {
    if (!player || AlienAbductionActive) co_return;
    const int target = LedAddressing::NormalizeSquare(targetSquare);
    Squares candidates = GetPlotSquares(AllPlots());
    // The player's own square is no place to be taken to, so it leaves the draw before the
    // candidates are prepared.
    std::erase(candidates, player->curPos);
    candidates = AdventureBoardLights::PrepareCandidates(candidates, target);
    auto random = OwnRandom();
    const auto steps = AdventureBoardLights::CreateSequence(candidates, target, random);

    BoardTakeover board(player, {.owner = Owner::AlienAbduction, .stage = "AlienAbduction"});
    board.Show(BoardTakeover::Board(Off));
    std::map<int, RGBColor> shown;  // empty while that isn't known
    for (const auto& step : steps) {
        const LedColors frame = AdventureBoardLights::BuildFrame(candidates, step, {});
        bool sent = false;
        LedTransport::WriteAlienAbduction([&] {
            const LedColors changes = AdventureBoardLights::BuildChanges(frame, shown);
            // Only the differences from the last known frame are sent. If there are none, the
            // board already shows this frame and it counts as sent.
            sent = changes.empty() || LedTransport::TrySendBoardPathColorsTogether(changes);
        });
        // After a failed write nobody knows what the board shows, so the record stays empty and
        // the next step isn't compared with colours that may never have arrived.
        shown.clear();
        if (sent) shown.insert(frame.begin(), frame.end());
        co_await Seconds(step.Delay);
    }
    // Given back by hand, so the board is free before the end is logged, not only when the routine
    // is cleaned up.
    board.GiveBack();
    LogInfo("[灯效][外星人劫持] 演出结束，交接前往目标={0}的移动提示", target);
}

namespace {

// Each plot as it is, in its owner's colour, until the result has changed it.
Routine HighlightOwnedPlots(Runner::Player player, Runner::Plots plots, double seconds, std::string log,
                            Runner::Action onHighlighted, Runner::Test resultComplete) {
    if (!player || plots.empty() || Runner::MysteryConsortiumActive) co_return;
    // StartMysteryConsortium returns an action that does nothing if the lights are already in use,
    // which is why the flag is tested first. The action runs when this routine ends, by whatever
    // way.
    const engine::Finally restore(Runner::StartMysteryConsortium(player, true));
    LedColors frame;
    for (const auto& plot : plots) {
        if (!plot) continue;
        const RGBColor color = LedColorPalette::Player::ByRoleId(plot->owner);
        // The set is shared with MysteryConsortiumSelection. The squares are entered before the
        // frame is written.
        Runner::MysteryConsortiumUpgradeSquares.insert(plot->id);
        frame.emplace_back(LedAddressing::PathLed(plot->id), color);
        // The level is the one from before the upgrade, since onHighlighted runs only later.
        std::ranges::copy(Runner::CreatePropertyState(plot->id, plot->level, color),
                          std::back_inserter(frame));
    }
    LedTransport::WriteMysteryConsortiumFrame(frame);
    LogInfo("{0}", log);
    co_await Seconds(seconds);
    co_await ShowResult(onHighlighted, resultComplete);
}

}  // namespace

Routine LedSequenceRunner::EstateCensusHighlight(Player player, Plots plots, Action onHighlighted,
                                                 Test resultComplete) {
    const std::string log =
        "[灯效][地产普查] 高亮1级地产=" + JoinSquares(GetPlotSquares(plots), ",") + "，随后统一升至2级";
    return HighlightOwnedPlots(player, plots, 3, log, onHighlighted, resultComplete);
}

Routine LedSequenceRunner::ConstructionBoomHighlight(Player player, Plots plots, Action onHighlighted,
                                                     Test resultComplete) {
    std::string highlighted;
    // Null plots are left out because each one is read for the log, which comes out like
    // "3:role1:lv2,8:role2:lv1". The routine gets the full list and skips nulls itself.
    for (const auto& plot : Present(plots)) {
        highlighted += engine::Format("{0}{1}:role{2}:lv{3}", highlighted.empty() ? "" : ",", plot->id,
                                      plot->owner, plot->level);
    }
    return HighlightOwnedPlots(player, plots, 0.6,
                               "[灯效][建设狂潮] 角色色高亮地块=" + highlighted + "，保持至升级结算结束",
                               onHighlighted, resultComplete);
}

// --- Some of the player's plots are drawn

LedSequenceRunner::Action LedSequenceRunner::StartMysteryConsortium(Player player, bool keepPropertyLights) {
    // The caller always gets an action it can call, even if the lights were refused.
    if (!player || MysteryConsortiumActive) return [] {};
    // Shared because the returned action has to own the board after this function is over, and a
    // std::function must be copyable. The board stays taken until that action is called.
    const auto board = std::make_shared<BoardTakeover>(
        player, BoardTakeover::Terms{.owner = Owner::MysteryConsortium,
                                     .stage = "MysteryConsortium",
                                     .takesProperties = !keepPropertyLights,
                                     .restoresProperties = !keepPropertyLights,
                                     .endLog = "[灯效][地产高亮] 结束，按升级后的状态恢复棋盘"});
    LedColors dark = BoardTakeover::Board(Off);
    if (!keepPropertyLights) BoardTakeover::AddProperties(dark, Off);
    board->Show(dark);
    return [board] { board->GiveBack(); };
}

Routine LedSequenceRunner::MysteryConsortiumSelection(Plots candidates, Plots targets,
                                                      RGBColor selectionColor) {
    constexpr int Flashes = 14;
    candidates = Present(std::move(candidates));
    // StartMysteryConsortium must have run first. This routine neither takes the board nor gives
    // it back.
    if (!MysteryConsortiumActive || candidates.empty() || targets.empty()) co_return;
    co_await Seconds(0.15);
    auto random = OwnRandom();
    const int count = static_cast<int>(candidates.size());
    int last = -1;
    for (int flash = 0; flash < Flashes; ++flash) {
        // Never twice the same in a row.
        const bool avoidsLast = last >= 0 && count > 1;
        // Draws from one value fewer and shifts those from last upwards. With 4 candidates and
        // last = 1, a draw of 0, 1 or 2 becomes 0, 2 or 3, so the others stay equally likely
        // without drawing again.
        int next = random.Range(0, avoidsLast ? count - 1 : count);
        if (avoidsLast && next >= last) ++next;
        last = next;
        const Squares square = {candidates[static_cast<std::size_t>(next)]->id};
        LedTransport::WriteMysteryConsortiumFrame(Lit(square, selectionColor));
        // The flashes slow down evenly, from 0.07 s for the first to 0.15 s for the fourteenth.
        co_await Seconds(0.07 + 0.08 * flash / (Flashes - 1));
        LedTransport::WriteMysteryConsortiumFrame(Lit(square, Off));
        co_await Seconds(0.045);
    }
    const Squares drawn = GetPlotSquares(targets);
    MysteryConsortiumUpgradeSquares.insert(drawn.begin(), drawn.end());
    // The drawn plots are still lit when the routine returns, until the action from
    // StartMysteryConsortium is run.
    LedTransport::WriteMysteryConsortiumFrame(Lit(drawn, selectionColor));
    LogInfo("[灯效][自有地产随机奖励] 闪烁范围={0}，升级落点={1}",
            JoinSquares(GetPlotSquares(candidates), ","), JoinSquares(drawn, ","));
    co_await Seconds(0.45);
}

}  // namespace Zantor
