// Lasting effects on players.
#include <cmath>

#include "engine/core/Lists.h"
#include "foundation/CoroutineCaller.h"
#include "game/model/PlayerData.h"
#include "game/model/PlotData.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Finally;
using engine::LogInfo;
using engine::Routine;
using engine::Seconds;
using Path = LedColorPalette::Path;

// --- A lasting state shows in the colour of the breath under its player.

void LedSequenceRunner::RefreshPersistentBuffActor(PlayerData& player) {
    if (IsBoardPresentationActive()) return;
    StopPersistentBuffActor(player, true);
    RefreshCurrentPlayerPositionBreath(player.shared_from_this());
}

void LedSequenceRunner::RefreshRestRoundActor(PlayerData& player) {
    RefreshPersistentBuffActor(player);
}

void LedSequenceRunner::RefreshWuGuiActor(PlayerData& player) {
    RefreshPersistentBuffActor(player);
}

void LedSequenceRunner::RefreshAllWuGuiActors(const Players& players) {
    for (const auto& player : players) {
        if (player) RefreshPersistentBuffActor(*player);
    }
}

Routine LedSequenceRunner::RolePassiveTriggerBlink(int square, int roleId) {
    const Finally release = TakeSquares({square});
    co_await SquareBlink("RolePassiveTrigger", square, PlayerColor(roleId), LedColorPalette::Off, 180, 50, 3,
                         true);
}

// --- The seal: all properties of its player breathe, as dim as squares that bring nothing.

namespace {

constexpr RGBColor ChaFengIdleColor = {19, 37, 48}, ChaFengDarkGray = {12, 23, 30};
constexpr int ChaFengBreathSteps = 15;
constexpr float ChaFengBreathStepSeconds = 1.1f / ChaFengBreathSteps;
constexpr int ChaFengFadeSteps = 6;
constexpr float ChaFengFadeStepSeconds = 0.05f;
constexpr float ChaFengTriggerOnSeconds = 0.1f, ChaFengTriggerOffSeconds = 0.06f;

Routine FadeProperties(std::vector<int> leds, RGBColor from, RGBColor to, int steps, float stepSeconds) {
    for (int step = 1; step <= steps; ++step) {
        const float share = static_cast<float>(step) / static_cast<float>(steps);
        LedSequenceRunner::SetPropertyLeds(leds, LedColorPalette::Lerp(from, to, share));
        co_await Seconds(stepSeconds);
    }
}

// The seal itself is counted only when its card's animation is over, so the first breath doesn't ask for it.
// Squares that rise, fall or change hands meanwhile are seen at the next step.
Routine BreatheWhileSealed(std::shared_ptr<const PlayerData> player) {
    LedSequenceRunner::Plots lit;
    // Whoever stops it while the seal lasts writes what is still his, at once or when he gives the board
    // back.
    const Finally refresh([&] {
        std::erase_if(lit, [&](const auto& plot) {
            return player->chaFengRound >= 1 && plot->owner == player->roleId;
        });
        LedSequenceRunner::RefreshPropertyStates(lit);
    });
    do {
        for (int step = 1; step <= 2 * ChaFengBreathSteps; ++step) {
            for (auto& plot : player->PlotDatas()) engine::AddOnce(lit, plot);
            const float share = 1 - std::abs(static_cast<float>(step) / ChaFengBreathSteps - 1);
            LedSequenceRunner::SetPropertyLeds(
                LedSequenceRunner::GetAllPropertyLeds(*player),
                LedColorPalette::Lerp(ChaFengIdleColor, ChaFengDarkGray, share));
            co_await Seconds(ChaFengBreathStepSeconds);
        }
    } while (player->chaFengRound >= 1);
    LogInfo("[灯效][查封] 呼吸结束 恢复颜色 角色={0}", player->roleId);
}

}  // namespace

LedSequenceRunner::Leds LedSequenceRunner::GetAllPropertyLeds(const PlayerData& player) {
    Leds all;
    for (const auto& plot : player.PlotDatas()) {
        if (plot->owner != player.roleId) continue;
        const Leds leds = GetActivePropertyLeds(plot->id, plot->level);
        all.insert(all.end(), leds.begin(), leds.end());
    }
    return all;
}

void LedSequenceRunner::StartChaFengBreath(const PlayerData& target) {
    if (target.plots.empty()) return;
    StopChaFengBreath(target);
    LogInfo("[灯效][查封] 启动呼吸 角色={0}", target.roleId);
    _state._chaFengBreathCoroutines[target.roleId] =
        CoroutineCaller::Instance()->Call(BreatheWhileSealed(target.shared_from_this()));
}

void LedSequenceRunner::StopChaFengBreath(const PlayerData& player) {
    const auto breath = _state._chaFengBreathCoroutines.extract(player.roleId);
    if (!breath || !breath.mapped().IsRunning()) return;
    breath.mapped().Stop();
    LogInfo("[灯效][查封] 停止呼吸 角色={0}", player.roleId);
}

void LedSequenceRunner::RefreshChaFengActors(PlayerData& target) {
    if (IsBoardPresentationActive()) return;
    StopChaFengBreath(target);
    if (target.chaFengRound >= 1) {
        SetPropertyLeds(GetAllPropertyLeds(target), ChaFengIdleColor);
        StartChaFengBreath(target);
    } else {
        SetPropertyLeds(GetAllPropertyLeds(target), PlayerColor(target.roleId));
    }
}

void LedSequenceRunner::RefreshAllChaFengActors(const Players& players) {
    for (const auto& player : players) {
        if (player) RefreshChaFengActors(*player);
    }
}

Routine LedSequenceRunner::ChaFengUseCard(Player /*caster*/, Player target) {
    if (!target || target->plots.empty()) {
        engine::LogWarning("[灯效][查封卡] 跳过：目标无地产。");
        co_return;
    }
    const RGBColor playerColor = PlayerColor(target->roleId);
    const Leds leds = GetAllPropertyLeds(*target);
    LogInfo("[灯效][查封卡] 开始 目标={0}, 地产数={1}, LED数={2}", target->roleId, target->plots.size(),
            leds.size());
    Finally refresh([plots = target->PlotDatas()] { RefreshPropertyStates(plots); });
    SetPropertyLeds(leds, playerColor);
    co_await Seconds(0.12f);
    co_await FadeProperties(leds, playerColor, ChaFengIdleColor, ChaFengFadeSteps, ChaFengFadeStepSeconds);
    refresh.Dismiss();
    StartChaFengBreath(*target);
    LogInfo("[灯效][查封卡] 结束");
}

Routine LedSequenceRunner::ChaFengTrigger(int square) {
    const Finally release = TakeSquares({square});
    const Finally restore([square] { RestorePathSquare(square); });
    SetPathSquares({square}, Path::DisabledGrayBlue);
    co_await Seconds(ChaFengTriggerOnSeconds);
    co_await FlashPathLed(square, Path::DisabledGrayBlue, 1, ChaFengTriggerOnSeconds,
                          ChaFengTriggerOffSeconds);
    co_await Seconds(ChaFengTriggerOffSeconds);
}

}  // namespace Zantor
