// A whole street rises or falls by a level, on all its plots at once. The levels are noted before the game
// changes them, so that the old and the new ones can be shown at any time.
#include <algorithm>

#include "game/model/PlotData.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Finally;
using engine::Routine;
using engine::Seconds;
using Path = LedColorPalette::Path;

namespace {

void Append(LedColors& colors, const LedColors& more) {
    colors.insert(colors.end(), more.begin(), more.end());
}

}  // namespace

// --- The levels, before and after

LedSequenceRunner::Plots LedSequenceRunner::NormalizeStreetLevelPlots(const Plots& plots, bool upgrade) {
    Plots taking;
    for (const auto& plot : plots) {
        if (!plot || plot->owner <= 0) continue;
        const int level = ClampPropertyLevel(plot->level);
        if (upgrade ? level < PlotData::MaxLevel : level >= 1) taking.push_back(plot);
    }
    return taking;
}

LedSequenceRunner::LevelSnapshot LedSequenceRunner::CaptureStreetLevelSnapshot(const Plots& plots) {
    LevelSnapshot snapshot;
    for (const auto& plot : plots) {
        if (plot) snapshot[plot->id] = ClampPropertyLevel(plot->level);
    }
    return snapshot;
}

int LedSequenceRunner::GetStreetEffectLevel(const Plot& plot, const LevelSnapshot& snapshot,
                                            bool changedLevel, bool upgrade) {
    if (!plot) return 0;
    const auto noted = snapshot.find(plot->id);
    const int base = ClampPropertyLevel(noted == snapshot.end() ? plot->level : noted->second);
    return changedLevel ? ClampPropertyLevel(base + (upgrade ? 1 : -1)) : base;
}

LedColors LedSequenceRunner::CreateStreetLevelState(const Plots& plots, const LevelSnapshot& snapshot,
                                                    bool nextLevel, bool upgrade, float brightness) {
    LedColors colors;
    for (const auto& plot : plots) {
        Append(colors, CreatePropertyState(plot->id, GetStreetEffectLevel(plot, snapshot, nextLevel, upgrade),
                                           LedColorPalette::Scale(PlayerColor(plot->owner), brightness)));
    }
    return colors;
}

LedColors LedSequenceRunner::CreateStreetUpgradePulseState(const Plots& plots, const LevelSnapshot& snapshot,
                                                           RGBColor newStarColor) {
    LedColors colors;
    for (const auto& plot : plots) {
        const int level = GetStreetEffectLevel(plot, snapshot, true, true);
        LedColors state =
            CreatePropertyState(plot->id, level, LedColorPalette::Scale(PlayerColor(plot->owner), 0.7f));
        state[static_cast<std::size_t>(level)].second = newStarColor;  // the stars follow the owner strip
        Append(colors, state);
    }
    return colors;
}

void LedSequenceRunner::SetStreetChangedStars(const Plots& plots, const LevelSnapshot& snapshot, bool upgrade,
                                              RGBColor color) {
    Leds stars;
    for (const auto& plot : plots) {
        const int level = GetStreetEffectLevel(plot, snapshot, upgrade, upgrade);
        stars.push_back(LedAddressing::PropertyLevelLed(plot->id, level));
    }
    SetPropertyLeds(stars, color);
}

void LedSequenceRunner::SetStreetUpgradeStarsLerp(const Plots& plots, const LevelSnapshot& snapshot,
                                                  RGBColor from, float t) {
    LedColors colors;
    for (const auto& plot : plots) {
        colors.emplace_back(
            LedAddressing::PropertyLevelLed(plot->id, GetStreetEffectLevel(plot, snapshot, true, true)),
            LedColorPalette::Lerp(from, PlayerColor(plot->owner), t));
    }
    LedAppEffectRunner::Instance().SetMany(colors);
}

void LedSequenceRunner::RefreshStreetFinalState(const Plots& plots) {
    RefreshPlotAndPropertyStates(plots);
}

// --- The street's squares

LedEffects LedSequenceRunner::StartStreetPathBreath(const Plots& plots, RGBColor color, int periodMs,
                                                    int minBrightness) {
    return StartStreetPathBreathForSquares(GetPlotSquares(plots), color, periodMs, minBrightness);
}

LedEffects LedSequenceRunner::StartStreetPathOwnerBreath(const Plots& plots, int periodMs,
                                                         int minBrightness) {
    LedEffects breaths;
    for (const auto& plot : plots) {
        breaths.Add(LedEffect(LedBoardEffectAdapter::Instance().StartBreathWithRepeat(
            plot->id, PlayerColor(plot->owner), periodMs, 0, minBrightness)));
    }
    return breaths;
}

LedEffects LedSequenceRunner::StartStreetPathBreathForSquares(const Squares& squares, RGBColor color,
                                                              int periodMs, int minBrightness) {
    LedEffects breaths;
    for (const int square : squares) {
        breaths.Add(LedEffect(LedBoardEffectAdapter::Instance().StartBreathWithRepeat(square, color, periodMs,
                                                                                      0, minBrightness)));
    }
    return breaths;
}

Routine LedSequenceRunner::FlashStreetPathLed(int square, RGBColor color) {
    return FlashPathLed(square, color, 2, 0.12f, 0.12f);
}

// From the middle of the street to its ends.
Routine LedSequenceRunner::PlayStreetPathOutro(Plots plots, RGBColor color) {
    Finally refresh([plots] { RefreshPlotAndPropertyStates(plots); });
    for (const bool middleIsLit : {true, false}) {
        if (plots.size() == 1) break;
        LedColors colors;
        for (std::size_t i = 0; i < plots.size(); ++i) {
            const bool lit = (i == plots.size() / 2) == middleIsLit;
            colors.emplace_back(LedAddressing::PathLed(plots[i]->id),
                                lit ? color : GetPlotRoundEffectColor(plots[i]));
        }
        LedAppEffectRunner::Instance().SetMany(colors);
        co_await Seconds(0.16);
    }
    refresh.Run();
    co_await Seconds(0.1);
}

void LedSequenceRunner::SetStreetPathLedColors(const Squares& squares, RGBColor color, bool restore) {
    if (!squares.empty()) SetPathSquares(squares, restore ? LedColorPalette::Off : color);
}

// --- Up

Routine LedSequenceRunner::PropertyStreetUpgrade(Plots plots, Action applyLevelChanges,
                                                 bool keepStreetPathFlashing) {
    plots = NormalizeStreetLevelPlots(plots, true);
    if (plots.empty()) co_return;
    const LevelSnapshot snapshot = CaptureStreetLevelSnapshot(plots);
    const Finally giveBack = BorrowPlayersSquare(GetPlotSquares(plots), "StreetUpgrade");
    const Finally refresh([plots] { RefreshStreetFinalState(plots); });
    const Finally alone = HideAmbientLights(GetPlotSquares(plots));
    const auto showLevels = [&](bool next) {
        LedAppEffectRunner::Instance().SetMany(CreateStreetLevelState(plots, snapshot, next, true, 1));
    };

    LedEffects pathBreath;
    showLevels(false);
    if (SkyDeedActive || MysteryConsortiumActive) {  // the squares are theirs
        co_await Seconds(0.18);
    } else if (keepStreetPathFlashing) {
        pathBreath = StartStreetPathOwnerBreath(plots, 600, 0);
        co_await Seconds(1.08);
    } else {
        co_await Seconds(0.18);
        co_await FlashStreetPathLed(plots.front()->id, Path::WarmWhite);
        for (const auto& plot : plots) {
            LedAppEffectRunner::Instance().SetColor(LedAddressing::PathLed(plot->id), Path::Wealth);
            co_await Seconds(0.16);
        }
        pathBreath = StartStreetPathBreath(plots, Path::Wealth, 1200, 40);
        co_await Seconds(0.9);
    }

    showLevels(false);
    SetStreetChangedStars(plots, snapshot, true, LedColorPalette::Off);
    co_await Seconds(0.12);
    if (applyLevelChanges) applyLevelChanges();
    showLevels(false);
    SetStreetChangedStars(plots, snapshot, true, Path::BuildGoldWhite);
    co_await Seconds(0.15);
    constexpr int BlendSteps = 5;
    for (int step = 0; step <= BlendSteps; ++step) {
        showLevels(false);
        SetStreetUpgradeStarsLerp(plots, snapshot, Path::BuildGoldWhite,
                                  static_cast<float>(step) / BlendSteps);
        co_await Seconds(0.05);
    }
    if (!keepStreetPathFlashing) pathBreath.Stop();
    LedAppEffectRunner::Instance().SetMany(CreateStreetUpgradePulseState(plots, snapshot, Path::WarmWhite));
    co_await Seconds(0.14);
    showLevels(true);
    co_await Seconds(0.16);
    if (!keepStreetPathFlashing) co_await PlayStreetPathOutro(plots, Path::Wealth);
}

// --- Down

Routine LedSequenceRunner::PropertyStreetDowngrade(Plots plots) {
    plots = NormalizeStreetLevelPlots(plots, false);
    if (plots.empty()) co_return;
    const LevelSnapshot snapshot = CaptureStreetLevelSnapshot(plots);
    const Finally giveBack = BorrowPlayersSquare(GetPlotSquares(plots), "StreetDowngrade");
    const Finally refresh([plots] { RefreshStreetFinalState(plots); });
    const Finally alone = HideAmbientLights(GetPlotSquares(plots));
    const auto showLevels = [&](bool next, float brightness = 1) {
        LedAppEffectRunner::Instance().SetMany(
            CreateStreetLevelState(plots, snapshot, next, false, brightness));
    };
    const auto showLostStars = [&](RGBColor color) { SetStreetChangedStars(plots, snapshot, false, color); };

    showLevels(false);
    co_await Seconds(0.18);
    co_await FlashStreetPathLed(plots.front()->id, Path::DamageDarkRed);
    for (const auto& plot : plots) {
        LedAppEffectRunner::Instance().SetColor(LedAddressing::PathLed(plot->id), Path::DamageDarkRed);
        co_await Seconds(0.16);
    }
    LedEffects pathBreath = StartStreetPathBreath(plots, Path::DamageDarkRed, 1400, 35);
    co_await Seconds(0.9);

    showLevels(false);
    co_await Seconds(0.1);
    showLevels(false);
    showLostStars(Path::White);
    co_await Seconds(0.08);
    for (int burst = 0; burst < 2; ++burst) {
        showLevels(false);
        showLostStars(Path::ExplosionOrangeRed);
        co_await Seconds(0.1);
        showLevels(false);
        showLostStars(LedColorPalette::Off);
        co_await Seconds(0.07);
    }
    for (const float dust : {0.8f, 0.6f, 0.4f, 0.25f, 0.12f, 0.0f}) {
        showLevels(true);
        showLostStars(LedColorPalette::Scale(Path::RuinGrayWhite, dust));
        co_await Seconds(0.05);
    }
    pathBreath.Stop();
    for (const auto& [brightness, seconds] : {std::pair(1.0f, 0.14), {0.7f, 0.14}, {1.0f, 0.16}}) {
        showLevels(true, brightness);
        co_await Seconds(seconds);
    }
    co_await PlayStreetPathOutro(plots, Path::DamageDarkRed);
}

}  // namespace Zantor
