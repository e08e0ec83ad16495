// An outline that grows outwards from the letters and leaves them as they are, sharp or soft.
#pragma once
#include <algorithm>

#include "ui/widgets/TextLayerEffect.h"

namespace Zantor {

class TMPOuterOutline : public TextLayerEffect {
public:
    const engine::Color& OutlineColor() const { return outlineColor; }
    void SetOutlineColor(const engine::Color& color) { outlineColor = color; }
    float OutlineWidth() const { return outlineWidth; }  // 0 to 1
    void SetOutlineWidth(float width) { outlineWidth = std::clamp(width, 0.0f, 1.0f); }
    float OutlineSoftness() const { return outlineSoftness; }  // 0 to 1
    void SetOutlineSoftness(float softness) { outlineSoftness = std::clamp(softness, 0.0f, 1.0f); }

    void Bind(engine::Binder& bind) override;

protected:
    Layers MakeLayers(float fontSize) const override;

private:
    engine::Color outlineColor{0, 0, 0, 1};
    float outlineWidth = 0.6f, outlineSoftness = 0;
};

}  // namespace Zantor
