// Tweens of what the user interface shows. Each belongs to its component, and ends with it.
#pragma once
#include "engine/animation/Tween.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"

namespace engine {

inline Tween Fade(Graphic& graphic, float alpha, double seconds) {
    return Tween::Of<[](Graphic& g) { return g.Color().a; }, &Graphic::SetAlpha>(graphic, alpha, seconds);
}
inline Tween Fade(CanvasGroup& group, float alpha, double seconds) {
    return Tween::Of<&CanvasGroup::Alpha, &CanvasGroup::SetAlpha>(group, alpha, seconds);
}
inline Tween Tint(Graphic& graphic, const Color& color, double seconds) {
    return Tween::Of<&Graphic::Color, &Graphic::SetColor>(graphic, color, seconds);
}
inline Tween Slide(Slider& slider, float value, double seconds) {
    return Tween::Of<&Slider::Value, &Slider::SetValue>(slider, value, seconds);
}
inline Tween ResizeFont(Text& text, float size, double seconds) {
    return Tween::Of<&Text::FontSize, &Text::SetFontSize>(text, size, seconds);
}

}  // namespace engine
