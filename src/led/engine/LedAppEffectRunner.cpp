#include "led/engine/LedAppEffectRunner.h"

#include "led/engine/LedStateStore.h"

namespace Zantor {

void LedAppEffectRunner::SetColor(int led, RGBColor color) {
    LedStateStore::Instance().SetColor(led, color);
    LedTransport::SetLed(led, color);
}

void LedAppEffectRunner::SetMany(const LedColors& colors) {
    LedStateStore::Instance().SetColors(colors);
    LedTransport::SendColors(colors);
}

void LedAppEffectRunner::RestoreKnownColors(std::span<const int> leds) {
    SetMany(LedStateStore::Instance().CaptureColors(leds));
}

}  // namespace Zantor
