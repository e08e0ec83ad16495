// The light test's first two pages: one light or a range of squares, and the colours that one square goes
// through.
#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>
#include <stdexcept>

#include "devices/FirmwareCompatibility.h"
#include "diagnostics/LightTestInput.h"
#include "diagnostics/RuntimeLedDebugTool.h"
#include "engine/core/Clock.h"
#include "engine/core/Rounding.h"
#include "engine/ui/Gui.h"
#include "foundation/config/SettingText.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedColorPalette.h"
#include "protocol/board/Zantor.pb.h"

namespace Zantor {

using engine::Color;
using engine::Format;
using engine::Gui;

namespace {

constexpr double MinPeriodSeconds = 0.1;

void CheckSquare(int square) {
    if (square < 0 || square >= LedAddressing::SquareCount)
        throw std::invalid_argument("地块编号必须为 0–35");
}

}  // namespace

// --- What is typed

int LightTestInput::Number(const std::string& text, const std::string& name) {
    if (const auto number = ParseInt(text)) return *number;
    throw std::invalid_argument(name + "请输入整数");
}

std::optional<std::uint32_t> LightTestInput::Hex(std::string_view text, std::size_t digits) {
    text = Trimmed(text);
    text.remove_prefix(std::min(text.find_first_not_of('#'), text.size()));
    std::uint32_t value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, 16);
    if (text.size() != digits || error != std::errc() || end != text.data() + text.size()) return {};
    return value;
}

std::optional<Color> LightTestInput::ParseColor(std::string_view text) {
    const auto channel = [](std::uint32_t value, int shift) {
        return static_cast<float>(value >> shift & 0xFF) / 255;
    };
    if (const auto full = Hex(text, 6))
        return Color{channel(*full, 16), channel(*full, 8), channel(*full, 0)};
    if (const auto full = Hex(text, 8))
        return Color{channel(*full, 24), channel(*full, 16), channel(*full, 8), channel(*full, 0)};
    const auto doubled = [](std::uint32_t value, int shift) {
        return static_cast<float>(value >> shift & 0xF) / 15;
    };
    if (const auto brief = Hex(text, 3))
        return Color{doubled(*brief, 8), doubled(*brief, 4), doubled(*brief, 0)};
    if (const auto brief = Hex(text, 4))
        return Color{doubled(*brief, 12), doubled(*brief, 8), doubled(*brief, 4), doubled(*brief, 0)};
    return {};
}

RGBColor RuntimeLedDebugTool::ToRgb(const Color& color) {
    const auto channel = [](float value) {
        return static_cast<std::uint32_t>(engine::RoundToInt(std::clamp(value, 0.0f, 1.0f) * 255));
    };
    return {channel(color.r), channel(color.g), channel(color.b)};
}

RuntimeLedDebugTool::Keyframes RuntimeLedDebugTool::ParseFillKeyframes(const Texts& colors,
                                                                       const Texts& times, int count) {
    if (count < 1 || count > static_cast<int>(colors.size()))
        throw std::invalid_argument("颜色关键帧数量必须为 1–8");
    Keyframes frames;
    for (std::size_t i = 0; i < static_cast<std::size_t>(count); ++i) {
        const int previous = frames.empty() ? -1 : frames.back().time;
        const auto time = ParseInt(times[i]);
        if (!time || *time <= previous || *time > 255)
            throw std::invalid_argument(Format("第 {0} 帧时刻须为 0–255，且严格大于上一帧", i + 1));
        const auto color = LightTestInput::Hex(colors[i], 6);
        if (!color) throw std::invalid_argument(Format("第 {0} 帧颜色须为六位 HEX，如 FFBB00", i + 1));
        frames.push_back({static_cast<std::uint8_t>(*time), LedColorPalette::FromHex(*color)});
    }
    return frames;
}

// --- One light

void RuntimeLedDebugTool::BeginSingle(int ledId) {
    if (ledId == LedAddressing::All || LedAddressing::GetKind(ledId) == LedLightKind::Unknown)
        throw std::out_of_range("不是有效的单灯 ID");
    Open();
    StopTest();
    touched.insert(ledId);
}

void RuntimeLedDebugTool::WriteSingle(int ledId, RGBColor color) {
    if (ledId == lastLed && color == lastColor) return;
    lastLed = ledId;
    lastColor = color;
    Write([&] { LedTransport::SetLed(ledId, color); });
}

void RuntimeLedDebugTool::SetColor(int ledId, const Color& color) {
    BeginSingle(ledId);
    WriteSingle(ledId, ToRgb(color));
}

void RuntimeLedDebugTool::Blink(int ledId, const Color& color, double periodSeconds) {
    StartAnimation(ledId, color, periodSeconds, false);
}

void RuntimeLedDebugTool::Breathe(int ledId, const Color& color, double periodSeconds) {
    StartAnimation(ledId, color, periodSeconds, true);
}

void RuntimeLedDebugTool::StartAnimation(int ledId, const Color& color, double periodSeconds, bool breath) {
    BeginSingle(ledId);
    routine = StartRoutine(Animate(ledId, color, std::max(periodSeconds, MinPeriodSeconds), breath));
}

engine::Routine RuntimeLedDebugTool::Animate(int ledId, Color color, double periodSeconds, bool breath) {
    constexpr double StepSeconds = 0.05;
    const double start = engine::Clock::UnscaledTime();
    for (;;) {
        const double time = (engine::Clock::UnscaledTime() - start) / periodSeconds;
        const double phase = time - std::floor(time);
        const double level = breath ? 0.08 + 0.92 * (0.5 - 0.5 * std::cos(2 * std::numbers::pi * phase))
                                    : (phase < 0.5 ? 1 : 0);
        const auto factor = static_cast<float>(level);
        WriteSingle(ledId, ToRgb({color.r * factor, color.g * factor, color.b * factor}));
        co_await engine::RealSeconds(breath ? StepSeconds : std::min(periodSeconds / 2, StepSeconds));
    }
}

// --- A range of squares

void RuntimeLedDebugTool::PlayRange(int from, int to, const Color& color, RangeEffect effect, bool forward,
                                    int stepMs, int lightWidth) {
    CheckSquare(from);
    CheckSquare(to);
    Open();
    StopTest();
    const int count = forward ? LedAddressing::ClockwiseCountInclusive(from, to)
                              : LedAddressing::CounterClockwiseCountInclusive(from, to);
    for (int i = 0; i < count; ++i)
        touched.insert(LedAddressing::PathLed(LedAddressing::StepSquare(from, i, forward)));

    const RGBColor rgb = ToRgb(color);
    if (effect == RangeEffect::Fill) {
        LedColors colors;
        for (const int led : touched) colors.emplace_back(led, rgb);
        return Write([&] { LedTransport::SendColors(colors); });
    }
    const auto spec = LedTransport::BuildEffectSpec(
        effect == RangeEffect::Expand ? EffectType::Expand : EffectType::Marquee, TestActor,
        {.ledStart = from, .ledCount = count, .retain = true, .clockwise = forward}, rgb,
        std::clamp(stepMs, 20, 10000), {.minBrightness = 35, .dutyPct = std::clamp(lightWidth, 1, count)});
    Write([&] { LedTransport::StartEffect(spec); });
}

void RuntimeLedDebugTool::Run(int mode) {
    using Input = LightTestInput;
    Attempt("参数错误：", [&] {
        const auto color = Input::ParseColor(hex);
        if (!color) throw std::invalid_argument("颜色请输入六位 HEX，如 FFBB00");
        const int start = Input::Number(startId, "起点");
        if (mode < 3) {
            if (!rawId) CheckSquare(start);
            const int led = rawId ? start : LedAddressing::PathLed(start);
            const double seconds = std::clamp(Input::Number(period, "周期"), 100, 60000) / 1000.0;
            if (mode == 0)
                SetColor(led, *color);
            else
                StartAnimation(led, *color, seconds, mode == 2);
            message = Format("已发送：单灯 LED {0}，颜色 #{1}", led, hex);
        } else {
            constexpr RangeEffect Effects[] = {RangeEffect::Expand, RangeEffect::Fill, RangeEffect::Marquee};
            const int end = Input::Number(endId, "终点"), stepMs = Input::Number(speed, "每格时间");
            PlayRange(start, end, *color, Effects[mode - 3], clockwise, stepMs, Input::Number(width, "宽度"));
            message = Format("已发送：地块 {0} → {1}，颜色 #{2}", start, endId, hex);
        }
        engine::LogInfo("[灯效测试] {0}", message);
    });
}

// --- The colours of one square

Protocol::EffectSpec RuntimeLedDebugTool::BuildColorCycleSpec(int square, LedType ledType,
                                                              const Texts& colors, int count,
                                                              int intervalMs) {
    if (count < 1 || count > static_cast<int>(colors.size()))
        throw std::invalid_argument("颜色数量必须为 1–8");
    const int max = 65535 / count;
    if (intervalMs <= 32 || intervalMs > max)
        throw std::invalid_argument(Format("当前颜色数量下，切换间隔须为 33–{0} ms", max));
    Texts times;
    for (int i = 0; i < count; ++i) times[static_cast<std::size_t>(i)] = std::to_string(i * 256 / count);
    return LedTransport::BuildFillEffectSpec(TestActor, {.ledStart = square, .ledType = ledType},
                                             count * intervalMs, ParseFillKeyframes(colors, times, count),
                                             true, true);
}

void RuntimeLedDebugTool::RunTimeline() {
    Attempt("参数错误：", [this] {
        if (!FirmwareCompatibility::SupportsFill())
            throw std::runtime_error("当前棋盘固件不支持多色循环，或尚未完成版本查询。");
        const auto square = ParseInt(startId);
        if (!square || *square < 0 || *square >= LedAddressing::SquareCount)
            throw std::invalid_argument("地块编号必须为 0–35；时间轨不使用原始 LED ID");
        const auto interval = ParseInt(colorInterval);
        if (!interval) throw std::invalid_argument("切换间隔请输入整数毫秒，如 500");
        const auto type = static_cast<LedType>(timelineGroup);
        const auto spec = BuildColorCycleSpec(*square, type, timelineColors, timelineCount, *interval);

        StopTest();
        if (type == LedType::Square) touched.insert(LedAddressing::PathLed(*square));
        if (type == LedType::Property || type == LedType::PropertyOwner)
            touched.insert(LedAddressing::PropertyOwnerLed(*square));
        if (type == LedType::Property || type == LedType::PropertyLevel)
            for (const int led : LedAddressing::PropertyLevelLeds(*square)) touched.insert(led);
        Write([&] { LedTransport::StartEffect(spec); });
        message = Format("已发送：地块 {0}，{1} 种颜色，每 {2} ms 切换，顺序循环。修改后点击应用。", *square,
                         timelineCount, *interval);
        engine::LogInfo("[灯效测试][FILL] {0}", message);
    });
}

// --- The pages

void RuntimeLedDebugTool::Field(Gui& gui, const engine::Rect& place, std::string& text, int maxLength) {
    text = gui.TextField(place, text, maxLength);
}

void RuntimeLedDebugTool::Row(Gui& gui, float x, float y, const char* name, std::string& text) {
    gui.SetFontSize(23);
    gui.Label({x, y, 170, 45}, name, {0, 0.5f});
    gui.SetFontSize(25);
    Field(gui, {x + 170, y, 235, 45}, text);
    gui.SetFontSize(23);
}

void RuntimeLedDebugTool::Swatch(Gui& gui, const engine::Rect& place, const std::string& hex) {
    if (const auto color = LightTestInput::ParseColor(hex)) gui.Fill(place, *color);
}

void RuntimeLedDebugTool::DrawBasic(Gui& gui) {
    Row(gui, 20, 110, "单灯 / 起点", startId);
    Row(gui, 455, 110, "终点地块", endId);
    Row(gui, 20, 175, "颜色 HEX", hex);
    Row(gui, 455, 175, "周期 ms", period);
    Row(gui, 20, 240, "每格 ms", speed);
    Row(gui, 455, 240, "跑马灯宽度", width);

    if (gui.Button({20, 305, 250, 45}, clockwise ? "方向：顺时针" : "方向：逆时针")) clockwise = !clockwise;
    constexpr const char* Colors[] = {"33DA00", "FFBB00", "FF70A9", "0D9DDB", "FFFFFF"};
    for (int i = 0; i < 5; ++i)
        if (gui.Button({290 + 115.0f * i, 305, 108, 45}, Colors[i])) hex = Colors[i];

    constexpr const char* Modes[] = {"单灯常亮", "单灯闪烁", "单灯呼吸",
                                     "区间扩展", "区间填充", "区间跑马灯"};
    for (int i = 0; i < 6; ++i) {
        const int column = i % 3, row = i / 3;
        if (gui.Button({20 + 290.0f * column, 370 + 65.0f * row, 275, 55}, Modes[i])) Run(i);
    }
    if (gui.Button({20, 505, 855, 50}, "停止测试 / 恢复本次受影响灯色")) StopTest();
    rawId = gui.Toggle({20, 565, 855, 35}, "单灯使用原始 LED ID（否则为地块 0–35）", rawId);
    gui.Label({20, 605, 855, 70}, message + "\n区间包含首尾，填充=整段同时亮；扩展/跑马灯循环至停止。");
}

void RuntimeLedDebugTool::DrawTimeline(Gui& gui) {
    Row(gui, 20, 110, "地块 0–35", startId);
    Row(gui, 455, 110, "切换间隔 ms", colorInterval);
    gui.Label({20, 170, 240, 40}, Format("颜色数量：{0}/8", timelineCount));
    if (gui.Button({265, 165, 70, 45}, "−")) timelineCount = std::max(timelineCount - 1, 1);
    if (gui.Button({345, 165, 70, 45}, "+")) timelineCount = std::min(timelineCount + 1, 8);
    gui.Label({455, 170, 425, 40}, "例如 500 ms：每半秒换一种颜色");

    constexpr const char* Groups[] = {"路径灯", "整组地产灯", "地产长条灯", "地产星灯"};
    for (int i = 0; i < 4; ++i) {
        const bool chosen = i == timelineGroup;
        if (gui.Button({20 + 218.0f * i, 220, 208, 40}, (chosen ? "✓ " : "") + std::string(Groups[i]),
                       {.active = chosen}))
            timelineGroup = i;
    }
    gui.Label({20, 270, 860, 35}, "按编号依次播放。颜色填六位色值；000000 表示灭灯，FFFFFF 表示白色。");
    for (int i = 0; i < timelineCount; ++i) {
        const int column = i / 4, row = i % 4;
        const float x = 20 + 435.0f * column, y = 310 + 45.0f * row;
        std::string& color = timelineColors[static_cast<std::size_t>(i)];
        gui.Label({x, y, 45, 38}, std::to_string(i + 1), {0, 0.5f});
        Field(gui, {x + 60, y, 290, 38}, color, 7);
        Swatch(gui, {x + 365, y + 4, 38, 30}, color);
    }

    const auto sample = [this](const char* interval, std::initializer_list<const char*> colors) {
        colorInterval = interval;
        timelineCount = static_cast<int>(colors.size());
        std::copy(colors.begin(), colors.end(), timelineColors.begin());
    };
    if (gui.Button({20, 500, 270, 42}, "红绿蓝示例")) sample("500", {"FF0000", "00FF00", "0000FF"});
    if (gui.Button({310, 500, 270, 42}, "金色闪烁示例")) sample("300", {"FFBB00", "000000"});
    if (const auto interval = ParseInt(colorInterval); interval && *interval > 0) {
        const auto cycle = static_cast<std::int64_t>(timelineCount) * *interval;
        gui.Label({600, 500, 280, 44}, timelineCount == 1 ? "单色常亮" : Format("一轮 {0} ms", cycle),
                  {0, 0.5f});
    }
    if (gui.Button({20, 555, 415, 45}, "播放 / 应用参数（循环）")) RunTimeline();
    if (gui.Button({455, 555, 425, 45}, "停止并恢复灯色")) StopTest();
    gui.Label({20, 610, 860, 65}, message);
}

}  // namespace Zantor
