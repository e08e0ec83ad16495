// Every light of the board has a number of one byte:
//
//     0-35     the squares
//     64-243   the properties, five lights for each square: level 1, level 2, OWNER, level 3, level 4
//     250-252  the three buttons
//     254      the card reader
//     255      all at once
//
// Squares may be any number here and lie on a ring: 36 is 0 again, and -1 is 35. Clockwise is upwards.
#pragma once
#include <array>

#include "game/model/Ring.h"

namespace Zantor {

enum class LedLightKind { Unknown, Path, PropertyOwner, PropertyLevel, PropertyAny, Pcd, All, BoardButton };

class LedAddressing {
public:
    static constexpr int SquareBegin = 0, SquareCount = Ring::Count, BoardLightCount = Ring::Count;
    static constexpr int PropertyBegin = 64, PropertyEnd = 244, PropertyGroupSize = 5, PropertyLevelCount = 4;
    static constexpr int BoardButtonBegin = 250, BoardButtonLightCount = 3;
    static constexpr int Pcd = 254, All = 255;

    static constexpr int NormalizeSquare(int square) { return Ring::Wrap(square); }
    static constexpr int PathLed(int square) { return SquareBegin + NormalizeSquare(square); }
    static constexpr int PropertyLed(int square, int offset) {
        return PropertyBegin + PropertyGroupSize * NormalizeSquare(square) + offset;
    }
    static constexpr int PropertyOwnerLed(int square) { return PropertyLed(square, 2); }
    // -1 for a level outside 1 to 4, which must not be sent.
    static constexpr int PropertyLevelLed(int square, int level) {
        constexpr std::array offsets = {0, 1, 3, 4};
        return level >= 1 && level <= PropertyLevelCount ? PropertyLed(square, offsets[level - 1]) : -1;
    }
    static std::array<int, PropertyLevelCount> PropertyLevelLeds(int square);
    static int BoardButtonLed(int buttonIndex);  // throws for a button that isn't there

    static LedLightKind GetKind(int led);
    static bool IsPlayerColorAllowed(int led);

    // Both ends counted: 1 to 36.
    static constexpr int ClockwiseCountInclusive(int start, int end) {
        return Ring::Distance(start, end, true) + 1;
    }
    static constexpr int CounterClockwiseCountInclusive(int start, int end) {
        return ClockwiseCountInclusive(end, start);
    }
    static constexpr int StepSquare(int start, int step, bool clockwise) {
        return Ring::Step(start, step, clockwise);
    }
};

}  // namespace Zantor
