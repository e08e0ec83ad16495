// The caster's light is shot both ways round the board and meets itself on the target. The events of the
// panel's animation drive it.
#include <algorithm>
#include <set>

#include "engine/core/Clock.h"
#include "foundation/CoroutineCaller.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using Path = LedColorPalette::Path;
using Runner = LedSequenceRunner;

namespace {

constexpr int SquareCount = LedAddressing::SquareCount;

// Both lights need about the same time for ways of different length, in whole ticks of the board.
struct SlingshotExpandTiming {
    SlingshotExpandTiming(int start, int target, int desiredMs)
        : ClockwiseCount(LedAddressing::ClockwiseCountInclusive(start, target)),
          CounterClockwiseCount(LedAddressing::CounterClockwiseCountInclusive(start, target)),
          ClockwiseStepMs(StepMs(desiredMs, ClockwiseCount)),
          CounterClockwiseStepMs(StepMs(desiredMs, CounterClockwiseCount)),
          DurationMs(
              std::max(ClockwiseCount * ClockwiseStepMs, CounterClockwiseCount * CounterClockwiseStepMs) +
              40) {}
    static int StepMs(int desiredMs, int count) { return std::max(20, desiredMs / count / 20 * 20); }

    int ClockwiseCount, CounterClockwiseCount, ClockwiseStepMs, CounterClockwiseStepMs, DurationMs;
};

RGBColor RoleColor(const PlayerData& player) {
    return LedColorPalette::Player::ByRoleId(
        std::clamp<int>(player.roleId, RoleId::JumpFrog, RoleId::HackerRabbit));
}

void StopSquareEffects() {
    for (int square = 0; square < SquareCount; ++square)
        LedBoardEffectAdapter::Instance().StopActorsAffectingLed(LedAddressing::PathLed(square), false);
}

LedEffects ShootBothWays(int start, const SlingshotExpandTiming& timing, RGBColor color) {
    constexpr int MinBrightness = 30;
    auto& effects = LedBoardEffectAdapter::Instance();
    LedEffects paths(LedEffect(effects.StartExpandPath(
        start, timing.ClockwiseCount, color, timing.ClockwiseStepMs, true, 1, true, MinBrightness)));
    paths.Add(effects.StartExpandPath(start, timing.CounterClockwiseCount, color,
                                      timing.CounterClockwiseStepMs, false, 1, true, MinBrightness));
    return paths;
}

LedEffects FlashTarget(int square, int periodMs) {
    return LedEffects(
        LedEffect(LedBoardEffectAdapter::Instance().StartBlink(square, Path::White, Path::Gold, periodMs)));
}

void GiveBoardBack(const Runner::Player& caster, const Runner::CurrentPositionBreathPauseState& paused,
                   const char* stage) {
    Runner::RestorePlotAndPropertyStatesByPath(0, SquareCount, true);
    engine::Ref<GameControlMgr> control;
    if (GameControlMgr::TryGetExisting(control)) {
        const Runner::Players players = control->PlayerMgr().PlayerDatas();
        Runner::RefreshAllWuGuiActors(players);
        Runner::RefreshAllChaFengActors(players);
    }
    Runner::CompleteCurrentPositionEffect(caster, paused, {}, stage);
}

class Slingshot : public Runner::LightPresentation {
public:
    Slingshot(Runner::Player caster, int targetSquare)
        : caster_(std::move(caster)),
          start_(caster_ ? LedAddressing::NormalizeSquare(caster_->curPos) : -1),
          target_(LedAddressing::NormalizeSquare(targetSquare)),
          stopped_(!caster_ || start_ == target_) {
        if (stopped_) return;
        color_ = RoleColor(*caster_);
        pause_ = Runner::PauseCurrentPositionBreathForEffect(start_);
        StopSquareEffects();
        ClearRoads(false);
    }
    ~Slingshot() override { Dispose(); }

    // Each event counts once.
    void OnAnimationEvent(const std::string& name) override {
        if (stopped_ || !handled_.insert(name).second) return;
        if (name == "slingshot_start") source_ = Breathe(start_, color_, 600);
        if (name == "target_lock") destination_ = FlashTarget(target_, 320);
        if (name == "pull_start") {
            source_.Stop();
            source_ = Breathe(start_, color_, 180);
        }
        if (name == "release") Release();
        if (name == "hit") Hit();
        if (name == "piece_land") Land();
        if (name == "fx_fade" || name == "fx_end") Dispose();
    }

    void Dispose() override {
        if (std::exchange(stopped_, true)) return;
        pendingHit_.Stop();
        for (LedEffects* each : {&paths_, &source_, &destination_}) each->Stop();
        GiveBoardBack(caster_, pause_, "Slingshot");
    }

private:
    static LedEffects Breathe(int square, RGBColor color, int periodMs) {
        return LedEffects(LedEffect(LedBoardEffectAdapter::Instance().StartBreath(square, color, periodMs)));
    }
    void ClearRoads(bool includeTarget) const {
        LedColors dark;
        for (int square = 0; square < SquareCount; ++square)
            if (includeTarget || square != target_)
                dark.emplace_back(LedAddressing::PathLed(square), LedColorPalette::Off);
        LedAppEffectRunner::Instance().SetMany(dark);
    }

    void Release() {
        constexpr int DesiredMs = 500;
        source_.Stop();
        destination_.Stop();
        ClearRoads(true);
        const SlingshotExpandTiming timing(start_, target_, DesiredMs);
        paths_ = ShootBothWays(start_, timing, color_);
        pathsRunning_ = true;
        pathsReadyAt_ = engine::Clock::Time() + timing.DurationMs / 1000.0;
        engine::LogInfo(
            "[灯效][弹弓] {0}→{1}，单轮双向扩展含终点，顺向{2}格×{3}ms，逆向{4}格×{5}ms，最短等待{6}ms",
            start_, target_, timing.ClockwiseCount, timing.ClockwiseStepMs, timing.CounterClockwiseCount,
            timing.CounterClockwiseStepMs, timing.DurationMs);
    }

    void Hit() {
        if (!pendingHit_.IsRunning()) pendingHit_ = CoroutineCaller::Instance()->Call(CompleteHit());
    }
    void Land() {
        pieceLanded_ = true;
        if (pendingHit_.IsRunning()) return;
        if (pathsRunning_) return Hit();
        destination_.Stop();
        destination_ = Breathe(target_, Path::Gold, 600);
    }

    // Not before both lights have arrived. It ends with this object.
    engine::Routine CompleteHit() {
        co_await engine::NextFrame();
        if (const double left = pathsReadyAt_ - engine::Clock::Time(); left > 0)
            co_await engine::Seconds(left);
        paths_.Stop();
        pathsRunning_ = false;
        ClearRoads(false);
        destination_.Stop();
        destination_ = pieceLanded_ ? Breathe(target_, Path::Gold, 600) : FlashTarget(target_, 120);
    }

    Runner::Player caster_;
    int start_, target_;
    bool stopped_;
    RGBColor color_;
    Runner::CurrentPositionBreathPauseState pause_;
    std::set<std::string> handled_;
    LedEffects source_, destination_, paths_;
    bool pathsRunning_ = false, pieceLanded_ = false;
    double pathsReadyAt_ = 0;  // game seconds
    engine::RoutineHandle pendingHit_;
};

}  // namespace

std::unique_ptr<Runner::SlingshotLightPresentation> LedSequenceRunner::StartSlingshotPresentation(
    Player caster, int targetSquare) {
    return std::make_unique<Slingshot>(std::move(caster), targetSquare);
}

engine::Routine LedSequenceRunner::SlingshotTransfer(Player caster, int targetSquare) {
    constexpr int DesiredMs = 2000, BlinkMs = 160;
    if (!caster) co_return;
    const int start = LedAddressing::NormalizeSquare(caster->curPos);
    const int target = LedAddressing::NormalizeSquare(targetSquare);
    if (start == target) co_return;
    const SlingshotExpandTiming timing(start, target, DesiredMs);
    const double seconds = timing.DurationMs / 1000.0;
    const auto paused = PauseCurrentPositionBreathForEffect(start);
    const engine::Finally restore([=] { GiveBoardBack(caster, paused, "SlingshotTransfer"); });
    StopSquareEffects();
    LedEffects paths = ShootBothWays(start, timing, RoleColor(*caster));
    engine::LogInfo("[灯效][弹弓] {0}→{1}，双向扩展+终点白金闪烁，时长{2:F1}秒，角色{3}", start, target,
                    seconds, caster->roleId);
    co_await engine::Seconds(seconds);
    paths.Stop();
    const LedEffects blink = FlashTarget(target, BlinkMs);
    co_await engine::Seconds(0.48);
}

}  // namespace Zantor
