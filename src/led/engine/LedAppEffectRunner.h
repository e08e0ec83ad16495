// The usual way to give lights a colour: it is remembered, then written. Several in one call change together.
#pragma once
#include <span>

#include "foundation/Singleton.h"
#include "led/engine/LedTransport.h"

namespace Zantor {

class LedAppEffectRunner : public Singleton<LedAppEffectRunner> {
public:
    void SetColor(int led, RGBColor color);
    void SetMany(const LedColors& colors);
    void RestoreKnownColors(std::span<const int> leds);  // those never set go dark
    void StopAll() {}                                    // nothing runs here by itself
};

}  // namespace Zantor
