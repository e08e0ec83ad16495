// The five lights of a property: the owner strip, which shines as soon as somebody owns it, and a star for
// each level.
#include <algorithm>

#include "game/model/PlotData.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;

int LedSequenceRunner::ClampPropertyLevel(int level) {
    return std::clamp(level, 0, PlotData::MaxLevel);
}

RGBColor LedSequenceRunner::GetPropertyStateColor(const Plot& plot, int level) {
    if (plot->owner >= 1) return PlayerColor(plot->owner);
    return level > 0 || plot->isRecovered ? LedColorPalette::Path::White : LedColorPalette::Off;
}

// --- Colourings

void LedSequenceRunner::AddPropertyLevelLedColors(LedColors& colors, int square, RGBColor color, int level) {
    for (int star = 1; star <= PlotData::MaxLevel; ++star) {
        colors.emplace_back(LedAddressing::PropertyLevelLed(square, star),
                            star <= ClampPropertyLevel(level) ? color : LedColorPalette::Off);
    }
}

LedColors LedSequenceRunner::CreatePropertyState(int square, int level, RGBColor playerColor) {
    LedColors colors = {{LedAddressing::PropertyOwnerLed(square), playerColor}};
    AddPropertyLevelLedColors(colors, square, playerColor, level);
    return colors;
}

LedColors LedSequenceRunner::CreateWholePropertyChargeState(int square, int level, RGBColor color) {
    return CreatePropertyState(square, level, color);
}

LedColors LedSequenceRunner::CreateRevenueBaseState(int square, int level, RGBColor playerColor) {
    LedColors colors = {{LedAddressing::PropertyOwnerLed(square), LedColorPalette::Scale(playerColor, 0.4f)}};
    AddPropertyLevelLedColors(colors, square, LedColorPalette::Scale(playerColor, 0.35f), level);
    return colors;
}

LedColors LedSequenceRunner::CreateRevenueBaseState(const std::vector<PropertyLightTarget>& targets,
                                                    RGBColor playerColor) {
    LedColors colors;
    for (const auto& target : targets) {
        const LedColors base = CreateRevenueBaseState(target.Square, target.Level, playerColor);
        colors.insert(colors.end(), base.begin(), base.end());
    }
    return colors;
}

LedSequenceRunner::Leds LedSequenceRunner::GetActivePropertyLevelLeds(int square, int level) {
    Leds leds;
    for (int star = 1; star <= ClampPropertyLevel(level); ++star) {
        leds.push_back(LedAddressing::PropertyLevelLed(square, star));
    }
    return leds;
}

LedSequenceRunner::Leds LedSequenceRunner::GetActivePropertyLeds(int square, int level) {
    Leds leds = GetActivePropertyLevelLeds(square, level);
    leds.insert(leds.begin(), LedAddressing::PropertyOwnerLed(square));
    return leds;
}

// --- Writes

void LedSequenceRunner::SetPropertyState(int square, int level, RGBColor playerColor) {
    LedAppEffectRunner::Instance().SetMany(CreatePropertyState(square, level, playerColor));
}

void LedSequenceRunner::SetWholePropertyChargeColor(int square, int level, RGBColor color) {
    LedAppEffectRunner::Instance().SetMany(CreateWholePropertyChargeState(square, level, color));
}

void LedSequenceRunner::SetInactivePropertyLevelLeds(int square, int activeLevel) {
    Leds leds;
    for (int star = ClampPropertyLevel(activeLevel) + 1; star <= PlotData::MaxLevel; ++star) {
        leds.push_back(LedAddressing::PropertyLevelLed(square, star));
    }
    SetPropertyLeds(leds, LedColorPalette::Off);
}

void LedSequenceRunner::SetPropertyLeds(const Leds& leds, RGBColor color) {
    LedColors colors;
    for (const int led : leds) {
        if (led >= 0) colors.emplace_back(led, color);
    }
    LedAppEffectRunner::Instance().SetMany(colors);
}

Routine LedSequenceRunner::BlinkPropertyLeds(Leds leds, RGBColor color1, RGBColor color2, int repeat,
                                             float onSeconds, float offSeconds) {
    for (int i = 0; i < repeat; ++i) {
        SetPropertyLeds(leds, color1);
        co_await engine::Seconds(onSeconds);
        SetPropertyLeds(leds, color2);
        co_await engine::Seconds(offSeconds);
    }
}

// --- Back to what the game says

void LedSequenceRunner::RefreshPropertyState(const Plot& plot) {
    RefreshPropertyStates({plot});
}

void LedSequenceRunner::RefreshPropertyStates(const Plots& plots) {
    LedColors colors;
    for (const auto& plot : plots) {
        if (plot) AddPropertyState(colors, plot);
    }
    if (!colors.empty()) LedAppEffectRunner::Instance().SetMany(colors);
}

void LedSequenceRunner::RefreshCurrentPropertyState(int square, int fallbackLevel, RGBColor fallbackColor) {
    if (const Plot plot = GetPlotDataBySquare(square))
        RefreshPropertyState(plot);
    else
        SetPropertyState(square, fallbackLevel, fallbackColor);
}

}  // namespace Zantor
