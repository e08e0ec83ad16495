// How the sun's light lies on the squares' pictures: "UIEffects/PlotSunlightSettings", one for all of them.
#pragma once
#include <array>

#include "engine/core/Vectors.h"

namespace Zantor {

enum class PlotSunlightBlendMode { Normal, Multiply, Screen, Lighten, Additive };

struct PlotSunlightSettings {
    bool effectEnabled = true;
    PlotSunlightBlendMode blendMode = PlotSunlightBlendMode::Screen;
    float intensity = 0.85f;  // 0 to 3
    std::array<float, 4> tint = {1, 1, 1, 1};

    engine::Color Tint() const { return {tint[0], tint[1], tint[2], tint[3]}; }

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("effectEnabled", effectEnabled);
        visit("blendMode", blendMode);
        visit("intensity", intensity);
        visit("tint", tint);
    }
};

}  // namespace Zantor
