// An explosive pack: laid, run into on the way, and going off under whoever stands there.
#include "engine/core/Lists.h"
#include "foundation/panels/UIPanelMgr.h"
#include "led/engine/LedAddressing.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Finally;
using engine::LogInfo;
using engine::Routine;
using engine::Seconds;
using Path = LedColorPalette::Path;

namespace {

constexpr RGBColor Off = LedColorPalette::Off;

constexpr RGBColor ZhaYaoBaoArmedDarkRed = {255, 0, 0}, ZhaYaoBaoRedWhite = {255, 208, 208};
constexpr RGBColor ZhaYaoBaoBrokenGray = {48, 48, 48};
// Sets the pace of the wave and also the wait before the warning, which keeps the two in step.
constexpr int ZhaYaoBaoMoveStepMs = 90, ZhaYaoBaoMoveMinBrightness = 8;

}  // namespace

// --- Laid

// The square has the pack already and rests in its red.
Routine LedSequenceRunner::DeployZhaYaoBao(int square) {
    square = LedAddressing::NormalizeSquare(square);
    const Finally alone = HideAmbientLights({square});
    // Declared after the ambient lights are hidden and therefore run before they return: the
    // square has its own light again first.
    const Finally restore([square] { RestorePathSquare(square); });
    LogInfo("[灯效][炸药包部署] 开始 位置={0}", square);
    LogInfo("[灯效][炸药包部署] 回合白色呼吸 位置={0}", square);
    co_await TurnBreath(square);
    LogInfo("[灯效][炸药包部署] 红橙施法脉冲 位置={0}", square);
    co_await FlashPathLed(square, Path::ExplosionOrangeRed, 2, 0.12f, 0.1f);

    LogInfo("[灯效][炸药包部署] 炸药武装 位置={0}", square);
    // The flashes leave the square to whatever comes next, so the red is set anew for the pause
    // between them.
    SetPathSquares({square}, Path::ExplosionOrangeRed);
    co_await Seconds(0.18);
    co_await FlashPathLed(square, ZhaYaoBaoArmedDarkRed, 2, 0.18f, 0.22f);

    LogInfo("[灯效][炸药包部署] 危险锁定 位置={0}", square);
    co_await FlashPathLed(square, ZhaYaoBaoRedWhite, 1, 0.1f, 0.08f);
    LogInfo("[灯效][炸药包部署] 武装红色常驻 位置={0}", square);
    StopZhaYaoBaoArmedBreath(square);
    LogInfo("[灯效][炸药包部署] 结束（武装呼吸常驻）");
}

void LedSequenceRunner::StopZhaYaoBaoArmedBreath(int square) {
    // Taken out of the map before it is stopped, so no stopped actor stays behind. Without an
    // entry nothing happens, and the call can be repeated freely.
    const auto armed = _state.ZhaYaoBaoArmedActors.extract(LedAddressing::NormalizeSquare(square));
    if (armed) armed.mapped().Stop();
}

// --- Run into: a wave reaches the pack, and the rest of the way breaks off.

Routine LedSequenceRunner::TriggerZhaYaoBaoPath(int explosiveSquare, int startSquare, int targetSquare,
                                                bool clockwise, Action onComplete) {
    return TriggerZhaYaoBao(explosiveSquare, startSquare, targetSquare, clockwise, std::move(onComplete));
}

// Without a start the piece stands on the pack.
Routine LedSequenceRunner::TriggerZhaYaoBao(int explosiveSquare, int startSquare, int targetSquare,
                                            bool clockwise, Action onComplete) {
    // Here onComplete goes on to the panel, which answers when it closes. On the way below, this
    // routine calls it itself at the end.
    if (startSquare < 0) {
        co_await TriggerZhaYaoBaoExplosion(explosiveSquare, onComplete);
        co_return;
    }
    explosiveSquare = LedAddressing::NormalizeSquare(explosiveSquare);
    const Finally release = TakeSquares({explosiveSquare});
    StopZhaYaoBaoArmedBreath(explosiveSquare);
    LogInfo("[灯效][炸药包触发] 开始 炸药位置={0}, 起点={1}, 目标={2}", explosiveSquare, startSquare,
            targetSquare);
    const Squares movePath = GetPathSquares(startSquare, explosiveSquare, clockwise);
    Squares brokenPath;
    // The rest of the way starts one square behind the pack. From 3 to 9 clockwise with the pack
    // on 6, the piece moves over 3, 4, 5 and 6, and 7, 8 and 9 break off. Without a target, or
    // with the pack as the target, nothing breaks off.
    if (targetSquare >= 0 && LedAddressing::NormalizeSquare(targetSquare) != explosiveSquare)
        brokenPath =
            GetPathSquares(LedAddressing::StepSquare(explosiveSquare, 1, clockwise), targetSquare, clockwise);
    Squares used = movePath;
    used.insert(used.end(), brokenPath.begin(), brokenPath.end());
    const Finally alone = HideAmbientLights(used);
    // Clears both parts of the way, the pack's square included. It is a guard so that the squares
    // also go dark if the routine is dropped partway.
    Finally restore([used] { SetPathSquares(GetUniqueSquares(used), Off); });

    LogInfo("[灯效][炸药包触发] 移动起点 位置={0}", movePath.front());
    co_await FlashPathLed(movePath.front(), Path::White, 1, 0.2f, 0);
    co_await ZhaYaoBaoMovePathToExplosive(movePath, explosiveSquare, clockwise);
    if (!brokenPath.empty()) {
        LogInfo("[灯效][炸药包触发] 路径断裂 [{0}]", JoinSquares(brokenPath, " -> "));
        SetPathSquares(brokenPath, ZhaYaoBaoBrokenGray);
        co_await Seconds(0.3);
    }
    // Run by hand so the way is dark before onComplete is called. The ambient lights and the taken
    // square are released only after that call.
    restore.Run();
    LogInfo("[灯效][炸药包触发] 结束");
    if (onComplete) onComplete();
}

// The pack warns while the wave still comes. That stops before it, and so doesn't hide the warning.
Routine LedSequenceRunner::ZhaYaoBaoMovePathToExplosive(Squares movePath, int explosiveSquare,
                                                        bool clockwise) {
    LogInfo("[灯效][炸药包触发] 移动路径 [{0}]", JoinSquares(movePath, " -> "));
    const int count = static_cast<int>(movePath.size());
    LedEffects wave;
    // A single square means the piece started on the pack, and there is no way for a wave to run.
    // Otherwise it covers count - 1 squares and leaves out the pack.
    if (count > 1)
        wave.Add(LedBoardEffectAdapter::Instance().StartExpandPath(movePath.front(), count - 1, Path::White,
                                                                   ZhaYaoBaoMoveStepMs, clockwise, 1, true,
                                                                   ZhaYaoBaoMoveMinBrightness));
    // The warning begins 180 ms before the wave's time is up. Four squares wait 4 * 90 - 180 = 180
    // ms; one or two give nothing above zero, and the warning starts at once.
    if (const int ms = count * ZhaYaoBaoMoveStepMs - 180; ms > 0)
        co_await Seconds(static_cast<float>(ms) / 1000);
    LogInfo("[灯效][炸药包触发] 触发警告 位置={0}", explosiveSquare);
    co_await FlashPathLed(explosiveSquare, Path::WarningRed, 2, 0.07f, 0.07f);
    co_await Seconds(0.21);
}

// --- Going off. The panel that shows it answers when it closes, whatever becomes of the lights.

Routine LedSequenceRunner::TriggerZhaYaoBaoExplosion(int explosiveSquare, Action onComplete) {
    const int square = LedAddressing::NormalizeSquare(explosiveSquare);
    const Finally release = TakeSquares({square});
    const Player player = TryGetCurrentPlayer();
    const auto paused = PauseCurrentPositionBreathForEffect(square);
    // Remembered to tell later whether the same turn is still running.
    const int breath = _activeEnterRoundBreathToken;
    StopZhaYaoBaoArmedBreath(square);
    // Everything local is captured by value, but the token is read again when this runs. It runs
    // before release, so the square is still held while its light is restored.
    const Finally giveBack([=] {
        RestorePathSquare(square);
        // A turn that has begun meanwhile has its own.
        if (paused.WasActive() && breath == _activeEnterRoundBreathToken)
            CompleteCurrentPositionEffect(player, paused, {}, "ZhaYaoBaoExplosion");
        LogInfo("[Led][ZhaYaoBao] explosion stage end");
    });
    LogInfo("[Led][ZhaYaoBao] explosion stage start, square={0}", square);
    // Opened before the first wait, so the panel appears together with the lights. The callback is
    // handed over here and isn't called again below, or it would run twice.
    UIPanelMgr::ShowBombCardAnimPanel("TNT_idle", "explode", onComplete, false);

    LogInfo("[灯效][炸药包触发] 炸药触发 位置={0}", square);
    // A short lead-in of two reds, 0.12 s in all, before the flashing starts.
    for (const RGBColor color : {ZhaYaoBaoArmedDarkRed, Path::ExplosionOrangeRed}) {
        SetPathSquares({square}, color);
        co_await Seconds(0.06);
    }
    LogInfo("[灯效][炸药包触发] 爆炸 位置={0}", square);
    for (int i = 0; i < 3; ++i) {
        co_await FlashPathLed(square, Path::ExplosionOrangeRed, 1, 0.08f, 0.08f);
        co_await FlashPathLed(square, ZhaYaoBaoRedWhite, 1, 0.08f, 0.08f);
    }
}

}  // namespace Zantor
