// The last fixed colour that was chosen for each light, undimmed, whether or not it reached the board. It is
// what every restore goes back to.
#pragma once
#include <map>
#include <span>

#include "foundation/Singleton.h"
#include "led/engine/LedColorPalette.h"
#include "led/engine/LedTransport.h"

namespace Zantor {

class LedStateStore : public Singleton<LedStateStore> {
public:
    RGBColor GetColor(int led) const {
        const auto known = _colors.find(led);
        return known == _colors.end() ? LedColorPalette::Off : known->second;
    }
    bool IsOn(int led) const { return GetColor(led) != LedColorPalette::Off; }

    void SetColor(int led, RGBColor color) { _colors[led] = color; }
    void SetColors(const LedColors& colors) {
        for (const auto& [led, color] : colors) SetColor(led, color);
    }

    LedColors CaptureColors(std::span<const int> leds) const {
        LedColors colors;
        for (const int led : leds) colors.emplace_back(led, GetColor(led));
        return colors;
    }
    void ClearAllKnown() { _colors.clear(); }

private:
    std::map<int, RGBColor> _colors;
};

}  // namespace Zantor
