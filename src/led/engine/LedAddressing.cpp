#include "led/engine/LedAddressing.h"

#include <stdexcept>

#include "engine/core/Format.h"

namespace Zantor {

std::array<int, LedAddressing::PropertyLevelCount> LedAddressing::PropertyLevelLeds(int square) {
    return {PropertyLevelLed(square, 1), PropertyLevelLed(square, 2), PropertyLevelLed(square, 3),
            PropertyLevelLed(square, 4)};
}

int LedAddressing::BoardButtonLed(int buttonIndex) {
    if (buttonIndex < 0 || buttonIndex >= BoardButtonLightCount) {
        throw std::out_of_range(engine::Format("Button index must be 0-{0}. (buttonIndex: {1})",
                                               BoardButtonLightCount - 1, buttonIndex));
    }
    return BoardButtonBegin + buttonIndex;
}

LedLightKind LedAddressing::GetKind(int led) {
    if (led == Pcd) return LedLightKind::Pcd;
    if (led == All) return LedLightKind::All;
    if (led >= SquareBegin && led < SquareBegin + SquareCount) return LedLightKind::Path;
    if (led >= PropertyBegin && led < PropertyEnd) {
        return (led - PropertyBegin) % PropertyGroupSize == 2 ? LedLightKind::PropertyOwner
                                                              : LedLightKind::PropertyLevel;
    }
    if (led >= BoardButtonBegin && led < BoardButtonBegin + BoardButtonLightCount) {
        return LedLightKind::BoardButton;
    }
    return LedLightKind::Unknown;
}

bool LedAddressing::IsPlayerColorAllowed(int led) {
    const LedLightKind kind = GetKind(led);
    return kind == LedLightKind::PropertyOwner || kind == LedLightKind::PropertyLevel;
}

}  // namespace Zantor
