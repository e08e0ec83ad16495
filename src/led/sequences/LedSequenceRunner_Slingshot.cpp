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

class Slingshot : public Runner::LightPresentation {
public:
    Slingshot(Runner::Player caster, int targetSquare)
        : caster_(std::move(caster)),
          start_(caster_ ? LedAddressing::NormalizeSquare(caster_->curPos) : -1),
          target_(LedAddressing::NormalizeSquare(targetSquare)),
          stopped_(!caster_ || start_ == target_) {
        if (stopped_) return;
        color_ = LedColorPalette::Player::ByRoleId(
            std::clamp<int>(caster_->roleId, RoleId::JumpFrog, RoleId::HackerRabbit));
        pause_ = Runner::PauseCurrentPositionBreathForEffect(start_);
        for (int square = 0; square < SquareCount; ++square)
            LedBoardEffectAdapter::Instance().StopActorsAffectingLed(LedAddressing::PathLed(square), false);
        ClearRoads(false);
    }
    ~Slingshot() override { Dispose(); }

    // Each event counts once.
    void OnAnimationEvent(const std::string& name) override {
        if (stopped_ || !handled_.insert(name).second) return;
        if (name == "slingshot_start") source_ = Breathe(start_, color_, 600);
        if (name == "target_lock") destination_ = Flash(320);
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
        Runner::RestorePlotAndPropertyStatesByPath(0, SquareCount, true);
        engine::Ref<GameControlMgr> control;
        if (GameControlMgr::TryGetExisting(control)) {
            const Runner::Players players = control->PlayerMgr().PlayerDatas();
            Runner::RefreshAllWuGuiActors(players);
            Runner::RefreshAllChaFengActors(players);
        }
        Runner::CompleteCurrentPositionEffect(caster_, pause_, {}, "Slingshot");
    }

private:
    static LedEffects Breathe(int square, RGBColor color, int periodMs) {
        return LedEffects(LedEffect(LedBoardEffectAdapter::Instance().StartBreath(square, color, periodMs)));
    }
    LedEffects Flash(int periodMs) const {
        return LedEffects(LedEffect(
            LedBoardEffectAdapter::Instance().StartBlink(target_, Path::White, Path::Gold, periodMs)));
    }
    void ClearRoads(bool includeTarget) const {
        LedColors dark;
        for (int square = 0; square < SquareCount; ++square)
            if (includeTarget || square != target_)
                dark.emplace_back(LedAddressing::PathLed(square), LedColorPalette::Off);
        LedAppEffectRunner::Instance().SetMany(dark);
    }

    void Release() {
        constexpr int DesiredMs = 500, MinBrightness = 30;
        source_.Stop();
        destination_.Stop();
        ClearRoads(true);
        const SlingshotExpandTiming timing(start_, target_, DesiredMs);
        auto& effects = LedBoardEffectAdapter::Instance();
        paths_.Add(effects.StartExpandPath(start_, timing.ClockwiseCount, color_, timing.ClockwiseStepMs,
                                           true, 1, true, MinBrightness));
        paths_.Add(effects.StartExpandPath(start_, timing.CounterClockwiseCount, color_,
                                           timing.CounterClockwiseStepMs, false, 1, true, MinBrightness));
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
        destination_ = pieceLanded_ ? Breathe(target_, Path::Gold, 600) : Flash(120);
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

}  // namespace Zantor
