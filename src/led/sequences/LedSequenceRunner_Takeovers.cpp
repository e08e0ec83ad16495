// Properties change hands by force, and the octopus reaches for those of every street.
#include <algorithm>

#include "game/model/PlotData.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Finally;
using engine::LogInfo;
using engine::Routine;
using engine::Seconds;
using Target = CrazyOctopusTentacleLedTarget;

namespace {

constexpr float QiangMaiPathPulseOnSeconds = 0.15f, QiangMaiPathPulseOffSeconds = 0.12f;
constexpr double QiangMaiLockHoldSeconds = 0.2, QiangMaiLockSettleSeconds = 0.15;
constexpr double QiangMaiLockFlashOnSeconds = 0.1, QiangMaiLockFlashOffSeconds = 0.08;
constexpr float QiangMaiOwnerBlinkOnSeconds = 0.12f, QiangMaiOwnerBlinkOffSeconds = 0.08f;
constexpr double QiangMaiFadeStepSeconds = 0.05;
constexpr double QiangMaiConfirmOnSeconds = 0.18, QiangMaiConfirmOffSeconds = 0.15;
constexpr RGBColor QiangMaiGoldRed = {255, 176, 64}, QiangMaiPlatinum = {255, 240, 208};
constexpr RGBColor QiangMaiGoldWhite = {255, 223, 128};

constexpr double CrazyOctopusTentacleBeforePropertyEffectDelaySeconds = 0.18;
constexpr double CrazyOctopusTentacleStreetIntervalSeconds = 0.12;
constexpr double CrazyOctopusTentacleNoChangeHoldSeconds = 0.3;
constexpr RGBColor CrazyOctopusTentaclePink = {255, 79, 203};
constexpr int StreetCount = 8;

bool IsStreet(int country) {
    return country >= 1 && country <= StreetCount;
}

}  // namespace

// --- The square is locked, its old owner fades out, and the new one comes in.

Routine LedSequenceRunner::QiangMaiUseCard(int square, int oldOwnerRoleId, int newOwnerRoleId,
                                           int currentLevel) {
    if (oldOwnerRoleId < 1 || newOwnerRoleId < 1) {
        engine::LogWarning("[灯效][强买卡] 跳过：owner 参数无效。oldOwner={0}, newOwner={1}", oldOwnerRoleId,
                           newOwnerRoleId);
        co_return;
    }
    square = LedAddressing::NormalizeSquare(square);
    const int level = ClampPropertyLevel(currentLevel);
    const RGBColor oldOwnerColor = PlayerColor(oldOwnerRoleId), newOwnerColor = PlayerColor(newOwnerRoleId);
    const Leds ownerLed = {LedAddressing::PropertyOwnerLed(square)};
    const Leds levelLeds = GetActivePropertyLevelLeds(square, level);
    const Leds activePropertyLeds = GetActivePropertyLeds(square, level);
    const auto light = [square](RGBColor color) {
        LedAppEffectRunner::Instance().SetColor(LedAddressing::PathLed(square), color);
    };
    const auto blink = [](const Leds& leds, RGBColor color) {
        return BlinkPropertyLeds(leds, color, LedColorPalette::Off, 2, QiangMaiOwnerBlinkOnSeconds,
                                 QiangMaiOwnerBlinkOffSeconds);
    };
    LogInfo("[灯效][强买卡] 开始 地块={0}, 旧Owner={1}, 新Owner={2}, 等级={3}", square, oldOwnerRoleId,
            newOwnerRoleId, level);
    const Finally alone = HideAmbientLights({square});
    const auto paused = PauseCurrentPositionBreathForEffect(square);  // whoever takes a square stands on it
    Finally restore(
        [paused] { CompleteCurrentPositionEffect(TryGetCurrentPlayer(), paused, {}, "QiangMai"); });

    SetPropertyState(square, level, oldOwnerColor);
    co_await Seconds(0.12);
    LedEffects breath(
        SquareBreath("强买卡/目标白色呼吸", square, LedColorPalette::Path::White, 2600, 35, false));
    co_await Seconds(0.36);
    breath.Stop();
    RestorePathSquare(square);
    co_await Seconds(0.08);

    co_await FlashPathLed(square, QiangMaiGoldRed, 2, QiangMaiPathPulseOnSeconds,
                          QiangMaiPathPulseOffSeconds);
    light(QiangMaiGoldRed);
    co_await Seconds(QiangMaiLockHoldSeconds);
    light(QiangMaiPlatinum);
    co_await Seconds(QiangMaiLockFlashOnSeconds);
    RestorePathSquare(square);
    co_await Seconds(QiangMaiLockFlashOffSeconds);
    light(QiangMaiGoldRed);
    co_await Seconds(QiangMaiLockSettleSeconds);

    co_await blink(ownerLed, oldOwnerColor);
    if (!levelLeds.empty()) co_await blink(levelLeds, oldOwnerColor);
    for (int step = 5; step >= 0; --step) {
        SetPropertyLeds(activePropertyLeds,
                        LedColorPalette::Scale(oldOwnerColor, static_cast<float>(step) / 5));
        co_await Seconds(QiangMaiFadeStepSeconds);
    }
    co_await blink(ownerLed, newOwnerColor);
    SetPropertyLeds(ownerLed, newOwnerColor);
    for (int step = 1; step <= 6; ++step) {
        SetPropertyLeds(levelLeds, LedColorPalette::Scale(newOwnerColor, static_cast<float>(step) / 6));
        co_await Seconds(QiangMaiFadeStepSeconds);
    }

    light(QiangMaiGoldWhite);
    co_await Seconds(QiangMaiConfirmOnSeconds);
    RestorePathSquare(square);
    co_await Seconds(QiangMaiConfirmOffSeconds);
    restore.Run();
    LogInfo("[灯效][强买卡] 结束");
}

// --- The tentacles go round the board, street by street from where the octopus is.

int LedSequenceRunner::GetClockwiseStreetOffset(int startStreetCountry, int streetCountry) {
    if (!IsStreet(startStreetCountry) || !IsStreet(streetCountry)) return StreetCount;  // after all others
    return (streetCountry - startStreetCountry + StreetCount) % StreetCount;
}

std::vector<Target> LedSequenceRunner::NormalizeCrazyOctopusTentacleTargets(std::vector<Target> targets) {
    std::erase_if(targets, [](const Target& target) {
        const bool isOwnerMissing =
            target.OwnerRoleId < 1 && target.ChangeType != CrazyOctopusTentacleLedChangeType::None;
        return !target.Plot || isOwnerMissing || !IsStreet(target.StreetCountry);
    });
    for (Target& target : targets) {
        target.FromLevel = ClampPropertyLevel(target.FromLevel);
        target.ToLevel = ClampPropertyLevel(target.ToLevel);
    }
    return targets;
}

Routine LedSequenceRunner::CrazyOctopusTentacles(std::vector<Target> targets, int startStreetCountry,
                                                 std::function<void(const Target&)> onTarget) {
    targets = NormalizeCrazyOctopusTentacleTargets(std::move(targets));
    if (targets.empty()) co_return;
    const auto place = [startStreetCountry](const Target& target) {
        return std::pair(GetClockwiseStreetOffset(startStreetCountry, target.StreetCountry), target.Plot->id);
    };
    std::sort(targets.begin(), targets.end(), [&](auto& a, auto& b) { return place(a) < place(b); });

    Squares squares;
    for (const Target& target : targets) squares.push_back(target.Plot->id);
    const Finally giveBack = BorrowPlayersSquare(squares, "Tentacles");
    const Finally restore([squares] { RestorePlotAndPropertyStatesBySquares(squares); });
    std::vector<Finally> alone;  // from when the tentacles have reached them
    for (const Target& target : targets) {
        if (onTarget) onTarget(target);
        alone.push_back(HideAmbientLights({target.Plot->id}));
        LedAppEffectRunner::Instance().SetColor(LedAddressing::PathLed(target.Plot->id),
                                                CrazyOctopusTentaclePink);
        co_await Seconds(CrazyOctopusTentacleBeforePropertyEffectDelaySeconds);
        co_await CrazyOctopusTentaclePropertyEffect(target);
        co_await Seconds(CrazyOctopusTentacleStreetIntervalSeconds);
    }
}

Routine LedSequenceRunner::CrazyOctopusTentaclePropertyEffect(Target target) {
    switch (target.ChangeType) {
        case CrazyOctopusTentacleLedChangeType::Obtain:
        case CrazyOctopusTentacleLedChangeType::Upgrade:
            co_await PropertyBuyOrUpgrade(target.Plot->id, target.OwnerRoleId, target.ToLevel, false);
            break;
        case CrazyOctopusTentacleLedChangeType::Downgrade:
            co_await PropertyDowngrade(target.Plot->id, target.OwnerRoleId, target.FromLevel);
            break;
        default:
            co_await Seconds(CrazyOctopusTentacleNoChangeHoldSeconds);
    }
}

}  // namespace Zantor
