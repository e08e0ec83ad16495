#include "led/engine/LedOutputBrightness.h"

#include "engine/core/Reset.h"
#include "led/engine/LedAddressing.h"

namespace Zantor {

void LedOutputBrightness::SetPropertyBrightnessDivisors(int ownerDivisor, int levelDivisor) {
    [[maybe_unused]] static const bool reset = engine::Reset::Also([] {
        owner_ = DefaultPropertyOwnerBrightnessDivisor;
        level_ = DefaultPropertyLevelBrightnessDivisor;
    });
    owner_ = NormalizeDivisor(ownerDivisor);
    level_ = NormalizeDivisor(levelDivisor);
}

int LedOutputBrightness::GetBrightnessDivisor(int led) {
    switch (LedAddressing::GetKind(led)) {
        case LedLightKind::PropertyOwner:
            return owner_;
        case LedLightKind::PropertyLevel:
            return level_;
        default:
            return 1;
    }
}

int LedOutputBrightness::GetBrightnessDivisor(LedTransport::HardwareLedType ledType) {
    switch (ledType) {
        case LedTransport::HardwareLedType::Property:
        case LedTransport::HardwareLedType::PropertyOwner:
            return owner_;
        case LedTransport::HardwareLedType::PropertyLevel:
            return level_;
        default:
            return 1;
    }
}

RGBColor LedOutputBrightness::ScaleByDivisor(RGBColor color, int divisor) {
    if (divisor <= 1) return color;
    const auto by = static_cast<std::uint32_t>(divisor);
    return {color.R / by, color.G / by, color.B / by};
}

std::uint32_t LedOutputBrightness::ApplyToPacked(std::uint32_t word) {
    const int led = static_cast<int>(word >> 24);
    const RGBColor color = ApplyForLed(led, {word >> 16 & 0xFF, word >> 8 & 0xFF, word & 0xFF});
    return (word & 0xFF000000) | color.R << 16 | color.G << 8 | color.B;
}

}  // namespace Zantor
