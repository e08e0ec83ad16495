// One property changes, or a street becomes whole. The end is always what the game says by then, also when a
// routine is stopped before it got there.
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
using Path = LedColorPalette::Path;

namespace {

constexpr float PropertyBuildBlinkOnSeconds = 0.12f, PropertyBuildBlinkOffSeconds = 0.12f;
constexpr int PropertyBuildBlinkRepeat = 2, PropertyDestroyBlinkRepeat = 2;

}  // namespace

Routine LedSequenceRunner::PropertyBuyOrUpgrade(int square, int ownerRoleId, int targetLevel,
                                                bool quickReveal) {
    const RGBColor playerColor = PlayerColor(ownerRoleId);
    const int level = ClampPropertyLevel(targetLevel);
    const int fadeSteps = quickReveal ? 4 : 8;
    const int before = std::max(level - 1, 0);
    const Finally refresh([=] { RefreshCurrentPropertyState(square, level, playerColor); });

    // What stands already blinks.
    SetInactivePropertyLevelLeds(square, before);
    co_await BlinkPropertyLeds(GetActivePropertyLeds(square, before), playerColor, LedColorPalette::Off,
                               quickReveal ? 1 : PropertyBuildBlinkRepeat, PropertyBuildBlinkOnSeconds,
                               PropertyBuildBlinkOffSeconds);
    SetInactivePropertyLevelLeds(square, before);

    if (level == 0) {
        for (int step = 1; step <= fadeSteps; ++step) {
            const float share = static_cast<float>(step) / static_cast<float>(fadeSteps);
            SetPropertyLeds({LedAddressing::PropertyOwnerLed(square)},
                            LedColorPalette::Scale(playerColor, share));
            co_await Seconds(0.05);
        }
        co_return;
    }

    const Leds newStar = {LedAddressing::PropertyLevelLed(square, level)};
    SetPropertyState(square, before, playerColor);
    SetPropertyLeds(newStar, Path::BuildGoldWhite);
    co_await Seconds(quickReveal ? 0.08 : 0.15);
    for (int step = 1; step <= fadeSteps; ++step) {
        const float share = static_cast<float>(step) / static_cast<float>(fadeSteps);
        SetPropertyLeds(newStar, LedColorPalette::Lerp(Path::BuildGoldWhite, playerColor, share));
        co_await Seconds(0.038);
    }
}

Routine LedSequenceRunner::PropertyUpgradeLevelsTogether(int square, int ownerRoleId, int previousLevel,
                                                         int targetLevel) {
    const RGBColor playerColor = PlayerColor(ownerRoleId);
    const int from = ClampPropertyLevel(previousLevel), to = ClampPropertyLevel(targetLevel);
    const Finally refresh([=] { RefreshCurrentPropertyState(square, to, playerColor); });
    if (to <= from) co_return;

    Leds newStarLeds;
    for (int star = from + 1; star <= to; ++star) {
        newStarLeds.push_back(LedAddressing::PropertyLevelLed(square, star));
    }
    LogInfo("[灯效][多级升级] 地块={0}，角色={1}，等级={2}→{3}，新增等级灯同时点亮", square, ownerRoleId,
            from, to);
    SetPropertyState(square, from, playerColor);
    constexpr int Steps = 8;
    for (int step = 0; step <= Steps; ++step) {
        const float share = 0.35f + 0.65f * static_cast<float>(step) / Steps;
        SetPropertyLeds(newStarLeds, LedColorPalette::Scale(playerColor, share));
        co_await Seconds(0.05);
    }
    co_await Seconds(0.25);
}

Routine LedSequenceRunner::PropertyDowngrade(int square, int ownerRoleId, int currentLevel) {
    LogInfo("开始播 {0}从{1}降级到{2}灯效", square, currentLevel, currentLevel - 1);
    const RGBColor playerColor = PlayerColor(ownerRoleId);
    const int level = ClampPropertyLevel(currentLevel);
    Finally refresh([=] { RefreshCurrentPropertyState(square, std::max(level - 1, 0), playerColor); });
    if (level == 0) co_return;

    SetInactivePropertyLevelLeds(square, level);
    co_await BlinkPropertyLeds(GetActivePropertyLeds(square, level), playerColor, LedColorPalette::Off,
                               PropertyDestroyBlinkRepeat, PropertyBuildBlinkOnSeconds,
                               PropertyBuildBlinkOffSeconds);
    SetInactivePropertyLevelLeds(square, level);
    SetPropertyState(square, level, playerColor);
    co_await Seconds(0.08);

    // The star that is lost bursts and falls to dust.
    const Leds destroyedLeds = {LedAddressing::PropertyLevelLed(square, level)};
    SetPropertyLeds(destroyedLeds, Path::White);
    co_await Seconds(0.08);
    co_await BlinkPropertyLeds(destroyedLeds, Path::ExplosionOrangeRed, LedColorPalette::Off, 2, 0.1f, 0.07f);
    for (int step = 7; step >= 0; --step) {
        SetPropertyLeds(destroyedLeds,
                        LedColorPalette::Scale(Path::RuinGrayWhite, static_cast<float>(step) * 0.125f));
        co_await Seconds(0.038);
    }
    refresh.Run();
    LogInfo("降级灯效完成");
}

// --- A street becomes whole

Routine LedSequenceRunner::PropertyStreetTerritory(int ownerRoleId, Squares squares,
                                                   std::vector<int> levels) {
    if (squares.empty()) {
        engine::LogWarning("[Led][PropertyStreetTerritory] Stop: squares is null or empty.");
        co_return;
    }
    constexpr int BreathMs = 600;
    const RGBColor playerColor = PlayerColor(ownerRoleId);
    const RGBColor lowPlayerColor = LedColorPalette::Scale(playerColor, 0.35f);
    const RGBColor platinumDim = LedColorPalette::Scale(Path::WarmWhite, 0.35f);
    const auto add = [](LedColors& colors, int square, RGBColor strip, RGBColor stars) {
        colors.emplace_back(LedAddressing::PropertyOwnerLed(square), strip);
        AddPropertyLevelLedColors(colors, square, stars, PlotData::MaxLevel);
    };

    const Finally settle([=] {
        SetStreetPathLedColors(squares, playerColor, true);
        LedAppEffectRunner::Instance().SetMany(
            CreatePropertyStreetTerritoryState(ownerRoleId, squares, levels));
    });
    const LedEffects pathActors = StartStreetPathBreathForSquares(squares, playerColor, BreathMs, 0);

    // A highlight runs once along the street: at first it is nowhere, and at last everywhere.
    constexpr int Nowhere = -1;
    const int count = static_cast<int>(squares.size());
    for (int activeIndex = Nowhere; activeIndex <= count; ++activeIndex) {
        LedColors colors;
        for (int i = 0; i < count; ++i) {
            const bool active = i == activeIndex || activeIndex == count;
            add(colors, squares[static_cast<std::size_t>(i)], active ? playerColor : lowPlayerColor,
                active ? Path::WarmWhite : platinumDim);
        }
        LedAppEffectRunner::Instance().SetMany(colors);
        co_await Seconds(activeIndex == Nowhere ? 0.12 : activeIndex == count ? 0.42 : 0.18);
    }
}

LedColors LedSequenceRunner::CreatePropertyStreetTerritoryState(int ownerRoleId, const Squares& squares,
                                                                const std::vector<int>& levels) {
    LedColors colors;
    for (std::size_t i = 0; i < squares.size(); ++i) {
        const LedColors state = CreatePropertyState(
            squares[i], GetPropertyStreetTerritoryLevel(squares[i], levels, i), PlayerColor(ownerRoleId));
        colors.insert(colors.end(), state.begin(), state.end());
    }
    return colors;
}

int LedSequenceRunner::GetPropertyStreetTerritoryLevel(int square, const std::vector<int>& levels,
                                                       std::size_t index) {
    if (index < levels.size()) return ClampPropertyLevel(levels[index]);
    const Plot plot = GetPlotDataBySquare(square);
    return plot ? ClampPropertyLevel(plot->level) : 0;
}

Routine LedSequenceRunner::PropertyStreetTerritory(Plots plots) {
    std::vector<int> owners;
    for (const auto& plot : plots) {
        if (plot && plot->owner > 0 && std::find(owners.begin(), owners.end(), plot->owner) == owners.end()) {
            owners.push_back(plot->owner);
        }
    }
    for (const int owner : owners) {
        Squares squares;
        std::vector<int> levels;
        for (const auto& plot : plots) {
            if (!plot || plot->owner != owner) continue;
            squares.push_back(plot->id);
            levels.push_back(plot->level);
        }
        co_await PropertyStreetTerritory(owner, squares, levels);
    }
}

}  // namespace Zantor
