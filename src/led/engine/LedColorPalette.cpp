#include "led/engine/LedColorPalette.h"

#include <algorithm>

#include "engine/core/Rounding.h"
#include "foundation/config/GameConst.h"

namespace Zantor {

const RGBColor& LedColorPalette::Player::ByRoleId(int roleId) {
    const auto index = static_cast<std::size_t>(roleId - 1);
    return index < GameConst::PlayerLEDRGBColors.size() ? GameConst::PlayerLEDRGBColors[index]
                                                        : Path::CurrentPositionBreath;
}

RGBColor LedColorPalette::Scale(RGBColor color, float intensity) {
    return Lerp(Off, color, intensity);
}

RGBColor LedColorPalette::Lerp(RGBColor from, RGBColor to, float t) {
    t = std::clamp(t, 0.0f, 1.0f);
    const auto channel = [t](std::uint32_t a, std::uint32_t b) {
        const float start = static_cast<float>(a), end = static_cast<float>(b);
        return static_cast<std::uint32_t>(engine::RoundToInt(start + (end - start) * t));
    };
    return {channel(from.R, to.R), channel(from.G, to.G), channel(from.B, to.B)};
}

}  // namespace Zantor
