#include "led/engine/LedTool.h"

#include <algorithm>

#include "foundation/config/GameConst.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/engine/LedBoardOwners.h"
#include "led/engine/LedOutputBrightness.h"

namespace Zantor {
namespace {

constexpr RGBColor twinkleColors[] = {{51, 218, 0}, {255, 187, 0}, {13, 157, 219}, {255, 112, 169}};
constexpr int _boardLedIds[] = {0, 2, 4, 5, 7, 9, 11, 13, 14, 16, 18, 20, 22, 23, 25, 27, 29, 31, 32, 34};

template <class ColorAt>
void SetBoard(ColorAt colorAt) {
    LedTransport::Words words;
    for (const int led : _boardLedIds) words.push_back(LedTool::PackLedData(led, colorAt(words.size())));
    LedTool::SendRequestLedCtrl(words);
}

}  // namespace

std::uint32_t LedTool::PackLedData(int led, RGBColor color) {
    return static_cast<std::uint32_t>(led) << 24 | LedTransport::BuildRgb(color);
}

void LedTool::SetLedColor(int led, RGBColor color) {
    SendRequestLedCtrl({PackLedData(led, color)});
}

void LedTool::SendRequestLedCtrl(LedTransport::Words words) {
    constexpr std::size_t Max = LedTransport::MaxWordsPerRequest;
    for (std::size_t first = 0; first < words.size(); first += Max) {
        LedTransport::Words passed;
        for (const std::uint32_t word :
             std::span(words).subspan(first, std::min(Max, words.size() - first))) {
            const int led = static_cast<int>(word >> 24);
            if (LedTransport::IsWinnerProtectedLed(led) || LedBoardOwners::IsFreezeHailBackgroundLight(led)) {
                continue;
            }
            passed.push_back(LedOutputBrightness::ApplyToPacked(word));
        }
        if (!passed.empty()) LedTransport::SubmitLedCtrl(passed, true);
    }
}

void LedTool::SetPcdLight(RGBColor color) {
    LedAppEffectRunner::Instance().SetColor(LedAddressing::Pcd, color);
}

void LedTool::SetPlotColor(int square, RGBColor color) {
    LedAppEffectRunner::Instance().SetColor(LedAddressing::PathLed(square), color);
}

void LedTool::SetPropertyPlotColor(int square, RGBColor color) {
    LedAppEffectRunner::Instance().SetMany(CreatePropertyPlotColors(square, color));
}

LedColors LedTool::CreatePropertyPlotColors(int square, RGBColor color) {
    LedColors colors = {{LedAddressing::PropertyOwnerLed(square), color}};
    for (const int led : LedAddressing::PropertyLevelLeds(square)) colors.emplace_back(led, color);
    return colors;
}

void LedTool::TestAllPropertyLeds() {
    LedAppEffectRunner::Instance().SetMany(CreateAllPropertyLedTestColors());
}

void LedTool::TestAllPropertyLeds(int ownerBrightnessDivisor, int levelBrightnessDivisor) {
    LedOutputBrightness::SetPropertyBrightnessDivisors(ownerBrightnessDivisor, levelBrightnessDivisor);
    TestAllPropertyLeds();
}

LedColors LedTool::CreateAllPropertyLedTestColors() {
    constexpr auto& players = GameConst::PlayerLEDRGBColors;
    LedColors colors;
    for (int square = 0; square < LedAddressing::SquareCount; ++square) {
        const std::size_t number = static_cast<std::size_t>(square) % (players.size() + 1);
        const RGBColor color = number < players.size() ? players[number] : GameConst::Color_White;
        for (const auto& each : CreatePropertyPlotColors(square, color)) colors.push_back(each);
    }
    return colors;
}

engine::Routine LedTool::TwinkleAnim_TwoColor(int led, RGBColor color1, RGBColor color2, float interval) {
    engine::LogInfo("播放单个灯闪烁动画 ledId: {0} color1: {1} color2: {2}", led, color1.ToString(),
                    color2.ToString());
    for (;; std::swap(color1, color2)) {
        SetLedColor(led, color1);
        co_await engine::Seconds(interval);
    }
}

engine::Routine LedTool::TwinkleAnim_FourColor(int led, float interval) {
    for (std::size_t step = 1;; ++step) {
        SetLedColor(led, twinkleColors[step % std::size(twinkleColors)]);
        co_await engine::Seconds(interval);
    }
}

engine::Routine LedTool::BoardTwinkleAnim(float interval) {
    for (std::size_t step = 0;; ++step) {
        SetBoard([step](std::size_t i) { return twinkleColors[(i + step) % std::size(twinkleColors)]; });
        co_await engine::Seconds(interval);
    }
}

engine::Routine LedTool::BoardTwinkleAnim(float interval, RGBColor color1, RGBColor color2) {
    for (;; std::swap(color1, color2)) {
        SetBoard([color1](std::size_t) { return color1; });
        co_await engine::Seconds(interval);
    }
}

}  // namespace Zantor
