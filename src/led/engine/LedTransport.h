// Sends lights to the board.
#pragma once
#include <functional>
#include <utility>
#include <vector>

#include "game/GameTypes.h"

namespace Zantor {

using LedColors = std::vector<std::pair<int, RGBColor>>;  // light and colour, written in this order

class LedTransport {
public:
    enum class HardwareLedType { Square, Property, PropertyOwner, PropertyLevel };

    static inline bool DiagnosticMode = false;       // the developers' light test has the board
    static inline bool WinnerDisplayActive = false;  // the winner's lights have the squares and properties

    // Writes that get past the winner's lights, or the light test.
    static void WriteWinner(const std::function<void()>& action) { action(); }
    static void DiagnosticWrite(const std::function<void()>& action) { action(); }

    static void SetLed(int led, RGBColor color) {}
    static void SendColors(const LedColors& colors, bool refresh = true) {}

    // The next colour of each button is sent, even if it is the one sent last.
    static void InvalidateButtonColors() {}
};

}  // namespace Zantor
