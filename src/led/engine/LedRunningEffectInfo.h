// One effect that the board reports as running, read back into what it was started with, for the log.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "led/engine/LedTransport.h"

namespace Zantor {

struct LedRunningEffectInfo {
    static constexpr int MaxActorCount = 10;

    LedTransport::HardwareEffectType Type = LedTransport::HardwareEffectType::Breath;
    std::uint32_t Param1 = 0;
    bool HasParam1 = false;  // the report had one
    std::vector<std::uint32_t> Extra;

    int LedStart = 0, LedCount = 0;
    LedTransport::HardwareLedType LedType = LedTransport::HardwareLedType::Square;
    bool Clockwise = true, IsSingle = false, Retain = false;
    int RepeatCount = 0;
    int ActorId = 0;

    static LedRunningEffectInfo FromProtocol(LedTransport::HardwareEffectType type, std::uint32_t param1,
                                             bool hasParam1, std::vector<std::uint32_t> extra);

    bool HasValidActorId() const { return ActorId >= 0 && ActorId < MaxActorCount; }
    std::string ToLogString() const;
    std::string ToActorDebugInfo() const;
    std::string FormatExtra() const;
    std::string FormatEffectParams() const;
    static std::string FormatRgb(std::uint32_t value);
};

}  // namespace Zantor
