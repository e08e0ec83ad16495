#include "led/engine/LedRunningEffectInfo.h"

#include "engine/core/Format.h"

namespace Zantor {

using engine::Format;

LedRunningEffectInfo LedRunningEffectInfo::FromProtocol(LedTransport::HardwareEffectType type,
                                                        std::uint32_t param1, bool hasParam1,
                                                        std::vector<std::uint32_t> extra) {
    const auto bits = [param1](int from, int count) {
        return static_cast<int>(param1 >> from & ((1u << count) - 1));
    };
    return {.Type = type,
            .Param1 = param1,
            .HasParam1 = hasParam1,
            .Extra = std::move(extra),
            .LedStart = bits(0, 6),
            .LedCount = bits(6, 6),
            .LedType = static_cast<LedTransport::HardwareLedType>(bits(12, 4)),
            .Clockwise = bits(16, 1) == 0,
            .IsSingle = bits(17, 1) == 1,
            .Retain = bits(18, 1) == 1,
            .RepeatCount = bits(22, 6),
            .ActorId = bits(28, 4)};
}

std::string LedRunningEffectInfo::ToLogString() const {
    return Format(
        "ActorId={0}, Type={1}, LedType={2}, Start={3}, Count={4}, Direction={5}, Repeat={6}, Retain={7}, "
        "Single={8}",
        ActorId, Type, LedType, LedStart, LedCount, Clockwise ? "True" : "False",
        RepeatCount == 0 ? -1 : RepeatCount, Retain, IsSingle);
}

std::string LedRunningEffectInfo::ToActorDebugInfo() const {
    return Format(
        "Query type={0} start={1} count={2} ledType={3} clockwise={4} repeat={5} retain={6} extra={7}", Type,
        LedStart, LedCount, LedType, Clockwise, RepeatCount, Retain, FormatExtra());
}

std::string LedRunningEffectInfo::FormatExtra() const {
    std::string words;
    for (const std::uint32_t word : Extra) words += Format(words.empty() ? "0x{0:X8}" : ", 0x{0:X8}", word);
    return "[" + words + "]";
}

std::string LedRunningEffectInfo::FormatRgb(std::uint32_t value) {
    return Format("#{0:X6}", value & 0xFFFFFF);
}

std::string LedRunningEffectInfo::FormatEffectParams() const {
    using enum LedTransport::HardwareEffectType;
    if (Extra.empty()) return "N/A";
    const std::uint32_t w0 = Extra[0], w1 = Extra.size() > 1 ? Extra[1] : 0;
    const std::uint32_t top = w0 >> 24, low = w1 & 0xFFFF, high = w1 >> 16;
    const std::string color = FormatRgb(w0);
    // The second word's part is left out with it.
    const auto with = [&](std::string first, const std::string& second) {
        return Extra.size() > 1 ? first + second : first;
    };
    switch (Type) {
        case Breath:
            return with(Format("min={0}, color={1}", top, color), Format(", period={0}ms", w1));
        case Rainbow:
            return Format("period={0}ms, brightness={1}", w0 & 0xFFFF, w0 < 0x1000000 ? 255 : top);
        case Marquee:
            return with(Format("duty={0}, color={1}", top, color),
                        Format(", accel={0}ms, speed={1}ms", static_cast<std::int16_t>(high), low));
        case Expand:
            return with(Format("min={0}, color={1}", top, color),
                        Format(", speed={0}ms, retainMode={1}", low, high));
        case Blink: {
            std::string text =
                with(Format("color1={0}", color), Format(", period={0}ms, duty={1}%", low, high));
            if (Extra.size() > 2) text += Format(", color2={0}", FormatRgb(Extra[2]));
            return text;
        }
        case Fade:
            return with(Format("min={0}, color={1}", top, color),
                        Format(", duration={0}ms, mode={1}", low, high));
        case Burst:
            return with(Format("radius={0}, color={1}", top, color),
                        Format(", fade={0}ms, speed={1}ms", high, low));
        case Level:
            return with(Format("color={0}", color), Format(", from={0}, to={1}", w1 & 0xFF, w1 >> 8 & 0xFF));
        case Fill:
            return Format("period={0}ms, uniform={1}, step={2}, keyframes={3}", w0 & 0xFFFF, w0 >> 17 & 1,
                          w0 >> 16 & 1, Extra.size() - 1);
        case Twinkle:
            return Format("interval={0}ms, colors={1}, fixedSquares=20", w0, Extra.size() - 1);
    }
    return "Unknown";
}

}  // namespace Zantor
