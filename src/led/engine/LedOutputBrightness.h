// The lights of the properties are much brighter than those of the squares. What goes out to them is divided,
// as the last thing before it is sent: everywhere else colours are whole.
#pragma once
#include "led/engine/LedTransport.h"

namespace Zantor {

class LedOutputBrightness {
public:
    static constexpr int DefaultPropertyOwnerBrightnessDivisor = 6;
    static constexpr int DefaultPropertyLevelBrightnessDivisor = 14;

    static int PropertyOwnerBrightnessDivisor() { return owner_; }
    static int PropertyLevelBrightnessDivisor() { return level_; }
    static void SetPropertyBrightnessDivisors(int ownerDivisor, int levelDivisor);

    static int NormalizeDivisor(int divisor) { return divisor < 2 ? 1 : divisor; }
    static int GetBrightnessDivisor(int led);
    // An effect over whole properties is dimmed like the owner strips, on all five lights.
    static int GetBrightnessDivisor(LedTransport::HardwareLedType ledType);
    static bool ShouldDimLed(int led) { return GetBrightnessDivisor(led) > 1; }

    static RGBColor ScaleByDivisor(RGBColor color, int divisor);
    static RGBColor ApplyForLed(int led, RGBColor color) {
        return ScaleByDivisor(color, GetBrightnessDivisor(led));
    }
    static RGBColor ApplyForHardwareLedType(LedTransport::HardwareLedType ledType, RGBColor color) {
        return ScaleByDivisor(color, GetBrightnessDivisor(ledType));
    }
    static std::uint32_t ApplyToPacked(std::uint32_t word);  // light and colour in one

private:
    static inline int owner_ = DefaultPropertyOwnerBrightnessDivisor;
    static inline int level_ = DefaultPropertyLevelBrightnessDivisor;
};

}  // namespace Zantor
