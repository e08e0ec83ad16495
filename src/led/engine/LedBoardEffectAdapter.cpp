#include "led/engine/LedBoardEffectAdapter.h"

#include <algorithm>
#include <numeric>

#include "devices/FirmwareCompatibility.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedBoardOwners.h"
#include "led/engine/LedColorPalette.h"
#include "led/engine/LedStateStore.h"
#include "protocol/board/Zantor.pb.h"

namespace Zantor {
namespace {

using engine::Format;
using engine::LogInfo;
using EffectType = LedTransport::HardwareEffectType;
using Range = LedTransport::EffectRange;

// Fixed in the board.
constexpr int TwinkleLeds[] = {0, 2, 4, 5, 7, 9, 11, 13, 14, 16, 18, 20, 22, 23, 25, 27, 29, 31, 32, 34};

Range PathRange(int startSquare, int count, int repeat, bool retain, bool clockwise = true,
                LedTransport::HardwareLedType ledType = LedTransport::HardwareLedType::Square) {
    return {.ledStart = LedAddressing::NormalizeSquare(startSquare),
            .ledCount = std::clamp(count, 1, LedAddressing::SquareCount),
            .ledType = ledType,
            .repeat = repeat,
            .retain = retain,
            .clockwise = clockwise};
}

std::vector<int> LedsOf(const Protocol::EffectSpec& spec) {
    if (spec.type() == Protocol::EffectSpec::TWINKLE) return {std::begin(TwinkleLeds), std::end(TwinkleLeds)};
    const int start = static_cast<int>(spec.param1() & 63), count = static_cast<int>(spec.param1() >> 6 & 63);
    const auto ledType = static_cast<LedTransport::HardwareLedType>(spec.param1() >> 12 & 15);
    const bool clockwise = (spec.param1() >> 16 & 1) == 0;
    std::vector<int> leds;
    for (int i = 0; i < count; ++i) {
        using enum LedTransport::HardwareLedType;
        const int square = LedAddressing::StepSquare(start, i, clockwise);
        if (ledType == Square) leds.push_back(LedAddressing::PathLed(square));
        if (ledType == PropertyOwner || ledType == Property) {
            leds.push_back(LedAddressing::PropertyOwnerLed(square));
        }
        if (ledType == PropertyLevel || ledType == Property) {
            for (const int led : LedAddressing::PropertyLevelLeds(square)) leds.push_back(led);
        }
    }
    return leds;
}

int RepeatOf(const Protocol::EffectSpec& spec) {
    return static_cast<int>(spec.param1() >> 22 & 63);
}

// Two owners refuse effects even to themselves.
bool MayNobodyStart() {
    using Owners = LedBoardOwners;
    return LedTransport::WinnerWriteBlocked() || Owners::FreezeHailActive ||
           Owners::MysteryConsortiumActive ||
           (Owners::AlienAbductionActive && !LedTransport::AlienAbductionWriteAllowed()) ||
           (Owners::SkyDeedActive && !LedTransport::SkyDeedWriteAllowed()) ||
           (Owners::ChargeConvergenceActive && !LedTransport::ChargeConvergenceWriteAllowed());
}

}  // namespace

// --- Starts

int LedBoardEffectAdapter::StartBreathWithRepeat(int square, RGBColor color, int periodMs, int repeat,
                                                 int minBrightness, bool retain) {
    if (TryApplyStopTrapPriority && TryApplyStopTrapPriority(square)) return -1;
    const Range range = PathRange(square, 1, repeat, retain);
    return Start(LedTransport::BuildEffectSpec(EffectType::Breath, 0, range, color, periodMs,
                                               {.minBrightness = minBrightness}),
                 Format("Breath square={0} period={1}ms repeat={2} retain={3}", range.ledStart, periodMs,
                        repeat, retain),
                 range.ledStart);
}

int LedBoardEffectAdapter::StartBreathPath(int startSquare, int count, RGBColor color, int periodMs,
                                           int minBrightness, int repeat, bool retain) {
    const Range range = PathRange(startSquare, count, repeat, retain);
    return Start(LedTransport::BuildEffectSpec(EffectType::Breath, 0, range, color, periodMs,
                                               {.minBrightness = minBrightness}),
                 Format("BreathPath start={0} count={1} period={2}ms repeat={3}", range.ledStart,
                        range.ledCount, periodMs, repeat));
}

int LedBoardEffectAdapter::StartExpandPath(int startSquare, int count, RGBColor color, int speedMs,
                                           bool clockwise, int repeat, bool retain, int minBrightness) {
    const Range range = PathRange(startSquare, count, repeat, retain, clockwise);
    return Start(LedTransport::BuildEffectSpec(EffectType::Expand, 0, range, color, speedMs,
                                               {.minBrightness = minBrightness}),
                 Format("Expand start={0} count={1} clockwise={2} repeat={3} retain={4}", range.ledStart,
                        range.ledCount, clockwise, repeat, retain));
}

int LedBoardEffectAdapter::StartMarqueePath(int startSquare, int count, RGBColor color, int speedMs,
                                            int accelMs, int lightWidth, bool clockwise, int repeat,
                                            bool retain) {
    const Range range = PathRange(startSquare, count, repeat, retain, clockwise);
    return Start(LedTransport::BuildEffectSpec(EffectType::Marquee, 0, range, color, speedMs,
                                               {.dutyPct = lightWidth, .accelMs = accelMs}),
                 Format("Marquee start={0} count={1} clockwise={2} repeat={3} retain={4}", range.ledStart,
                        range.ledCount, clockwise, repeat, retain));
}

int LedBoardEffectAdapter::StartBlinkByType(int startSquare, int count, LedType ledType, RGBColor color1,
                                            RGBColor color2, int periodMs, int dutyPct, int repeat,
                                            bool retain) {
    const Range range = PathRange(startSquare, count, repeat, retain, true, ledType);
    return Start(LedTransport::BuildEffectSpec(EffectType::Blink, 0, range, color1, periodMs,
                                               {.dutyPct = dutyPct, .color2 = color2}),
                 Format("Blink type={0} start={1} count={2} repeat={3} retain={4}", ledType, range.ledStart,
                        range.ledCount, repeat, retain));
}

int LedBoardEffectAdapter::StartRainbow(int startSquare, int count, LedType ledType, int periodMs, int repeat,
                                        bool retain, bool clockwise) {
    const Range range = PathRange(startSquare, count, repeat, retain, clockwise, ledType);
    periodMs = std::clamp(periodMs, 1, 0xFFFF);
    return Start(LedTransport::BuildEffectSpec(EffectType::Rainbow, 0, range, LedColorPalette::Path::White,
                                               periodMs, {}),
                 Format("Rainbow type={0} start={1} count={2} period={3}ms repeat={4}", ledType,
                        range.ledStart, range.ledCount, periodMs, repeat));
}

int LedBoardEffectAdapter::StartBurst(int square, RGBColor color, int radius, int speedMs,
                                      int fadeDurationMs) {
    const Range range = PathRange(square, 1, 1, false);
    return Start(LedTransport::BuildEffectSpec(EffectType::Burst, 0, range, color, speedMs,
                                               {.radius = radius, .fadeDurationMs = fadeDurationMs}),
                 Format("Burst square={0} radius={1}", range.ledStart, radius));
}

int LedBoardEffectAdapter::StartPropertyLevel(int square, RGBColor color, int fromLevel, int toLevel,
                                              bool retain) {
    const Range range = PathRange(square, 1, 1, retain, true, LedType::Property);
    return Start(
        LedTransport::BuildEffectSpec(EffectType::Level, 0, range, color, 0,
                                      {.fromLevel = fromLevel, .toLevel = toLevel}),
        Format("Level square={0} from={1} to={2} retain={3}", range.ledStart, fromLevel, toLevel, retain));
}

int LedBoardEffectAdapter::StartFill(int startSquare, int count, LedType ledType, int periodMs,
                                     std::span<const LedTransport::Keyframe> keyframes, bool uniform,
                                     bool step, int repeat, bool retain, bool isSingle, bool clockwise) {
    if (!FirmwareCompatibility::SupportsFill()) return -1;
    Range range = PathRange(startSquare, count, repeat, retain, clockwise, ledType);
    range.isSingle = isSingle;
    return Start(LedTransport::BuildFillEffectSpec(0, range, periodMs, keyframes, uniform, step),
                 Format("Fill type={0} start={1} count={2} period={3}ms keyframes={4} uniform={5} step={6}",
                        ledType, range.ledStart, range.ledCount, periodMs, keyframes.size(), uniform, step));
}

int LedBoardEffectAdapter::StartTwinkle(int intervalMs, std::span<const RGBColor> colors, int repeat,
                                        bool retain) {
    if (LedTransport::DiagnosticMode) return -1;
    return Start(LedTransport::BuildTwinkleEffectSpec(0, intervalMs, colors, repeat, retain),
                 Format("Twinkle interval={0}ms colors={1} repeat={2}", intervalMs, colors.size(), repeat));
}

int LedBoardEffectAdapter::Start(Protocol::EffectSpec spec, std::string info, int breathSquare) {
    const int actor = Allocate();
    if (actor < 0) return -1;
    Slot& slot = _slots[static_cast<std::size_t>(actor)];
    spec.set_param1((spec.param1() & 0x0FFFFFFF) | static_cast<std::uint32_t>(actor) << 28);
    if (LedTransport::StartEffect(spec) == 0) {
        // Its lights must not pass for animated ones: whoever holds them back restores those that aren't.
        slot.Free();
        return -1;
    }
    slot.leds = LedsOf(spec);
    slot.breathSquare = breathSquare;
    slot.info = std::move(info);
    slot.spec = std::make_shared<Protocol::EffectSpec>(std::move(spec));
    LogInfo("[LED Actor][START] actor={0}, info={1}, used={2}", actor, slot.info, UsedActorIds());
    return actor;
}

int LedBoardEffectAdapter::Allocate() {
    if (MayNobodyStart()) return -1;
    for (int tried = 0; tried < MaxActorCount; ++tried) {
        const int actor = (_nextActorId + tried) % MaxActorCount;
        Slot& slot = _slots[static_cast<std::size_t>(actor)];
        if (slot.used) continue;
        slot.used = true;
        ++slot.generation;
        _nextActorId = (actor + 1) % MaxActorCount;
        LogInfo("[LED Actor][ALLOC] actor={0}, next={1}, used={2}", actor, _nextActorId, UsedActorIds());
        return actor;
    }
    engine::LogWarning("[Lighting] No free LED hardware actor.");
    return -1;
}

// --- Stops

void LedBoardEffectAdapter::Stop(int actorId, bool restoreKnownColors) {
    if (actorId < 0 || LedTransport::WinnerWriteBlocked()) return;
    Slot none;
    Slot& slot = actorId < MaxActorCount ? _slots[static_cast<std::size_t>(actorId)] : none;
    LogInfo("[LED Actor][STOP] actor={0}, tracked={1}, restore={2}, info={3}, usedBefore={4}", actorId,
            !slot.info.empty(), restoreKnownColors, slot.info.empty() ? "unknown" : slot.info,
            UsedActorIds());
    LedTransport::StopEffects({&actorId, 1});
    const std::vector<int> leds = std::move(slot.leds);
    slot.Free();
    if (restoreKnownColors && !leds.empty()) {
        LedTransport::SendColors(LedStateStore::Instance().CaptureColors(leds));
    }
    LogInfo("[LED Actor][STOPPED] actor={0}, usedAfter={1}", actorId, UsedActorIds());
}

void LedBoardEffectAdapter::StopAll(bool restoreKnownColors) {
    if (LedTransport::WinnerWriteBlocked()) return;
    std::array<int, MaxActorCount> all;
    std::iota(all.begin(), all.end(), 0);
    LedTransport::StopEffects(all);
    for (Slot& slot : _slots) {
        if (restoreKnownColors && !slot.leds.empty()) {
            LedTransport::SendColors(LedStateStore::Instance().CaptureColors(slot.leds));
        }
        slot.Free();
    }
    LogInfo("[LED Actor][STOP ALL] restore={0}", restoreKnownColors);
}

void LedBoardEffectAdapter::StopActorsAffectingLed(int led, bool restoreKnownColors) {
    for (int actor = 0; actor < MaxActorCount; ++actor) {
        const auto& leds = _slots[static_cast<std::size_t>(actor)].leds;
        if (std::find(leds.begin(), leds.end(), led) != leds.end()) Stop(actor, restoreKnownColors);
    }
}

void LedBoardEffectAdapter::StopBreathsAtSquare(int square) {
    for (int actor = 0; actor < MaxActorCount; ++actor) {
        if (_slots[static_cast<std::size_t>(actor)].breathSquare == LedAddressing::NormalizeSquare(square)) {
            Stop(actor, false);
        }
    }
}

void LedBoardEffectAdapter::ResetRuntimeState() {
    if (LedTransport::WinnerWriteBlocked()) return;
    for (Slot& slot : _slots) slot.Free();
    _nextActorId = 0;
}

void LedBoardEffectAdapter::StartAgain() {
    LedTransport::WriteWinner([this] {
        for (const Slot& slot : _slots)
            if (slot.used && RepeatOf(*slot.spec) == 0) LedTransport::StartEffect(*slot.spec);
    });
}

// --- What runs

bool LedBoardEffectAdapter::IsLedAnimatedExcept(int led, int excludedActorId) const {
    for (int actor = 0; actor < MaxActorCount; ++actor) {
        const auto& leds = _slots[static_cast<std::size_t>(actor)].leds;
        if (actor != excludedActorId && std::find(leds.begin(), leds.end(), led) != leds.end()) return true;
    }
    return false;
}

std::int64_t LedBoardEffectAdapter::GetActorGeneration(int actorId) const {
    if (actorId < 0 || actorId >= MaxActorCount) return -1;
    const Slot& slot = _slots[static_cast<std::size_t>(actorId)];
    return slot.used ? slot.generation : -1;
}

std::string LedBoardEffectAdapter::UsedActorIds() const {
    std::string ids;
    for (int actor = 0; actor < MaxActorCount; ++actor) {
        if (!_slots[static_cast<std::size_t>(actor)].used) continue;
        if (!ids.empty()) ids += ",";
        ids += std::to_string(actor);
    }
    return "[" + ids + "]";
}

}  // namespace Zantor
