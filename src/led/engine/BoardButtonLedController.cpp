#include "led/engine/BoardButtonLedController.h"

#include <array>

#include "engine/core/Reset.h"
#include "engine/core/Rounding.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/engine/LedColorPalette.h"

namespace Zantor {
namespace {

engine::Ref<engine::Managed> _currentOwner;
std::array<RGBColor, LedAddressing::BoardButtonLightCount> _colors{};
const bool forgets = engine::Reset::Also([] {
    _currentOwner = nullptr;
    _colors = {};
});

std::uint32_t ToByte(float channel) {
    return static_cast<std::uint32_t>(engine::Round(std::clamp(channel, 0.0f, 1.0f) * 255));
}

}  // namespace

void BoardButtonLedController::SetLight(int buttonIndex, const engine::Color& color, bool visible,
                                        engine::Managed* owner) {
    if (owner) _currentOwner = owner;
    const bool lit = visible && color.a > 0;
    const int address = LedAddressing::BoardButtonLed(buttonIndex);
    _colors[static_cast<std::size_t>(buttonIndex)] = lit ? ToLedColor(color) : LedColorPalette::Off;
    LedAppEffectRunner::Instance().SetColor(address, _colors[static_cast<std::size_t>(buttonIndex)]);
}

void BoardButtonLedController::TurnOffAll() {
    _currentOwner = nullptr;
    TurnOffAllInternal();
}

void BoardButtonLedController::TurnOffAll(engine::Managed* owner) {
    if (!owner || owner == CurrentOwner()) TurnOffAll();
}

void BoardButtonLedController::TurnOffAllInternal() {
    _colors.fill(LedColorPalette::Off);
    WriteAgain();
}

void BoardButtonLedController::WriteAgain() {
    LedColors colors;
    for (int button = 0; button < LedAddressing::BoardButtonLightCount; ++button)
        colors.emplace_back(LedAddressing::BoardButtonLed(button), _colors[static_cast<std::size_t>(button)]);
    LedAppEffectRunner::Instance().SetMany(colors);
}

engine::Managed* BoardButtonLedController::CurrentOwner() {
    return _currentOwner.Get();
}

RGBColor BoardButtonLedController::ToLedColor(const engine::Color& color) {
    return {ToByte(color.r), ToByte(color.g), ToByte(color.b)};
}

}  // namespace Zantor
