#include <algorithm>
#include <stdexcept>

#include "board_link/MessageProcessor.h"
#include "devices/FirmwareCompatibility.h"
#include "led/engine/LedBoardOwners.h"
#include "led/engine/LedOutputBrightness.h"
#include "led/engine/LedTransport.h"

namespace Zantor {
namespace {

constexpr int MaxActorCount = 10, MaxRepeat = 63, MaxColors = 8;
constexpr int MinIntervalMs = 33, MaxIntervalMs = 0xFFFF;
constexpr std::size_t MaxStopsPerRequest = 10;

std::uint32_t Bits(int value, int count) {
    return static_cast<std::uint32_t>(value) & ((1u << count) - 1);
}
std::uint32_t Byte(int value) {
    return Bits(value, 8);
}
std::uint32_t Half(int value) {
    return Bits(value, 16);
}

bool IsInterval(int milliseconds) {
    return milliseconds >= MinIntervalMs && milliseconds <= MaxIntervalMs;
}

LedTransport::HardwareLedType LedTypeOf(const Protocol::EffectSpec& spec) {
    return static_cast<LedTransport::HardwareLedType>(spec.param1() >> 12 & 15);
}

// Whether the board would take the effect now.
bool Passes(const Protocol::EffectSpec& spec) {
    if (LedTypeOf(spec) == LedTransport::HardwareLedType::Square && LedBoardOwners::IsLightShowActive()) {
        return false;
    }
    if (spec.type() == Protocol::EffectSpec::FILL && !FirmwareCompatibility::SupportsFill()) {
        engine::LogWarning("[LED] FILL unavailable for the connected firmware pair; skip optional effect.");
        return false;
    }
    return true;
}

}  // namespace

std::uint32_t LedTransport::BuildParam1(int actorId, const EffectRange& range) {
    return Bits(range.ledStart, 6) | Bits(range.ledCount, 6) << 6 |
           Bits(static_cast<int>(range.ledType), 4) << 12 | (range.clockwise ? 0u : 1u << 16) |
           (range.isSingle ? 1u << 17 : 0u) | (range.retain ? 1u << 18 : 0u) |
           Bits(std::clamp(range.repeat, 0, MaxRepeat), 6) << 22 | Bits(actorId, 4) << 28;
}

std::uint32_t LedTransport::BuildRgb(RGBColor color) {
    return (color.R & 0xFF) << 16 | (color.G & 0xFF) << 8 | (color.B & 0xFF);
}

std::uint32_t LedTransport::BuildColorWithMinBrightness(int minBrightness, RGBColor color) {
    return Byte(minBrightness) << 24 | BuildRgb(color);
}

Protocol::EffectSpec LedTransport::BuildEffectSpec(HardwareEffectType effectType, int actorId,
                                                   const EffectRange& range, RGBColor color, int intervalMs,
                                                   const EffectValues& values) {
    const auto dimmedLike =
        effectType == HardwareEffectType::Level ? HardwareLedType::PropertyLevel : range.ledType;
    const auto rgb = [&](RGBColor from) {
        return BuildRgb(LedOutputBrightness::ApplyForHardwareLedType(dimmedLike, from));
    };
    const std::uint32_t main = rgb(color);

    std::vector<std::uint32_t> words;
    switch (effectType) {
        case HardwareEffectType::Breath:
            words = {Byte(values.minBrightness) << 24 | main, static_cast<std::uint32_t>(intervalMs)};
            break;
        case HardwareEffectType::Rainbow: {
            const int cap = std::max(1, 255 / LedOutputBrightness::GetBrightnessDivisor(range.ledType));
            words = {Half(std::clamp(intervalMs, 0, MaxIntervalMs)) | Byte(cap) << 24};
            break;
        }
        case HardwareEffectType::Marquee:
            words = {Byte(values.dutyPct) << 24 | main, Half(intervalMs) | Half(values.accelMs) << 16};
            break;
        case HardwareEffectType::Expand:
            words = {Byte(values.minBrightness) << 24 | main, Half(intervalMs)};
            break;
        case HardwareEffectType::Blink:
            words = {main, Half(intervalMs) | Byte(values.dutyPct) << 16,
                     values.color2 ? rgb(*values.color2) : 0};
            break;
        case HardwareEffectType::Fade:
            words = {Byte(values.minBrightness) << 24 | main, Half(intervalMs) | Byte(values.fadeMode) << 16};
            break;
        case HardwareEffectType::Burst:
            words = {Byte(values.radius) << 24 | main, Half(intervalMs) | Half(values.fadeDurationMs) << 16};
            break;
        case HardwareEffectType::Level:
            words = {main, Byte(values.fromLevel) | Byte(values.toLevel) << 8};
            break;
        case HardwareEffectType::Fill:
            throw std::invalid_argument("FILL requires keyframes; use BuildFillEffectSpec. (effectType)");
        case HardwareEffectType::Twinkle:
            throw std::invalid_argument(
                "TWINKLE requires a palette; use BuildTwinkleEffectSpec. (effectType)");
    }

    Protocol::EffectSpec spec;
    spec.set_type(static_cast<Protocol::EffectSpec::EffectType>(effectType));
    spec.set_param1(BuildParam1(actorId, range));
    spec.mutable_extra()->Add(words.begin(), words.end());
    return spec;
}

Protocol::EffectSpec LedTransport::BuildFillEffectSpec(int actorId, const EffectRange& range, int periodMs,
                                                       std::span<const Keyframe> keyframes, bool uniform,
                                                       bool step) {
    if (!IsInterval(periodMs)) throw std::out_of_range("FILL period must be 33..65535 ms. (periodMs)");
    if (keyframes.empty() || keyframes.size() > MaxColors) {
        throw std::invalid_argument("FILL requires 1..8 keyframes. (keyframes)");
    }
    Protocol::EffectSpec spec;
    spec.set_type(Protocol::EffectSpec::FILL);
    spec.set_param1(BuildParam1(actorId, range));
    spec.add_extra(Half(periodMs) | (uniform ? 1u << 17 : 0u) | (step ? 1u << 16 : 0u));
    int previous = -1;
    for (const auto& [time, color] : keyframes) {
        if (time <= previous) {
            throw std::invalid_argument("FILL keyframe times must be strictly increasing. (keyframes)");
        }
        previous = time;
        spec.add_extra(BuildColorWithMinBrightness(
            time, LedOutputBrightness::ApplyForHardwareLedType(range.ledType, color)));
    }
    return spec;
}

Protocol::EffectSpec LedTransport::BuildTwinkleEffectSpec(int actorId, int intervalMs,
                                                          std::span<const RGBColor> colors, int repeat,
                                                          bool retain) {
    if (actorId < 0 || actorId >= MaxActorCount) throw std::out_of_range("actorId");
    if (!IsInterval(intervalMs)) throw std::out_of_range("intervalMs");
    if (colors.empty() || colors.size() > MaxColors) {
        throw std::invalid_argument("TWINKLE requires 1..8 colors. (colors)");
    }
    Protocol::EffectSpec spec;
    spec.set_type(Protocol::EffectSpec::TWINKLE);
    spec.set_param1(BuildParam1(actorId, {.ledCount = 0, .repeat = repeat, .retain = retain}));
    spec.add_extra(static_cast<std::uint32_t>(intervalMs));
    for (const RGBColor color : colors) spec.add_extra(BuildRgb(color));
    return spec;
}

int LedTransport::StartEffect(const Protocol::EffectSpec& spec) {
    return StartEffects({&spec, 1});
}

int LedTransport::StartEffects(std::span<const Protocol::EffectSpec> specs) {
    if (WinnerWriteBlocked() || WritesBlocked()) return 0;
    const auto request = std::make_shared<Protocol::Request>();
    request->set_cmd(Protocol::EFFECT_START);
    auto& effects = *request->mutable_effect_start()->mutable_effects();
    for (const auto& spec : specs) {
        if (Passes(spec)) *effects.Add() = spec;
    }
    if (!effects.empty()) Submit(request);
    return effects.size();
}

void LedTransport::StopEffects(std::span<const int> actorIds) {
    if (WinnerWriteBlocked() || WritesBlocked()) return;
    for (std::size_t first = 0; first < actorIds.size(); first += MaxStopsPerRequest) {
        const auto request = std::make_shared<Protocol::Request>();
        request->set_cmd(Protocol::EFFECT_STOP);
        for (const int id : actorIds.subspan(first, std::min(MaxStopsPerRequest, actorIds.size() - first))) {
            request->mutable_effect_stop()->add_actor_ids(static_cast<std::uint32_t>(id));
        }
        Submit(request);
    }
}

}  // namespace Zantor
