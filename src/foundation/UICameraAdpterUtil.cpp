/*
 * Compares height over width of the screen with that of the canvas's reference size; the two
 * scales are reciprocals.
 */
#include "foundation/UICameraAdpterUtil.h"

#include <algorithm>

#include "engine/ui/Canvas.h"
#include "engine/ui/Screen.h"

namespace Zantor {
namespace {

constexpr engine::Vector2 Reference = engine::Canvas::ReferenceSize;

}  // namespace

float UICameraAdpterUtil::GetDeviceAspect() {
    const engine::Vector2 screen = engine::Screen::App().Size();
    return screen.y / std::max(1.0f, screen.x);
}

float UICameraAdpterUtil::GetStandardAspect() {
    return Reference.y / Reference.x;
}

float UICameraAdpterUtil::GetPadScale() {
    return GetStandardAspect() / GetDeviceAspect();
}

float UICameraAdpterUtil::GetFullScale() {
    return GetDeviceAspect() / GetStandardAspect();
}

float UICameraAdpterUtil::GetRealWidthPx() {
    // Widens only for screens squatter than the reference: aspects of 2 and 1.6 give 1.25 times
    // its width.
    return std::max(1.0f, GetPadScale()) * Reference.x;
}

}  // namespace Zantor
