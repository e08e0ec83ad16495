// Makes a title stand out like a block: the letters have a border, and beneath them lie two copies in other
// colours, a near and a far one.
#pragma once
#include "ui/widgets/TextLayerEffect.h"

namespace Zantor {

class TMPDoubleColorOutline : public TextLayerEffect {
public:
    engine::Color nearColor{1, 0.8f, 0, 1}, farColor{0, 74 / 255.0f, 123 / 255.0f, 1};
    engine::Vector2 nearOffset{0, -7.67f}, farOffset{0, -11.37f};
    bool scaleOffsetWithFontSize = true;  // the offsets are those of letters of size 100
    // Of the letters and the far copy; widths from 0 to 1.
    engine::Color borderColor{0, 0, 0, 1};
    float borderWidth = 0.2f;
    bool enableNearBorder = false;  // in black
    float nearBorderWidth = 0.2f;

    // The look of a golden title.
    void ApplyScreenshotPreset();

    void Bind(engine::Binder& bind) override;

protected:
    Layers MakeLayers(float fontSize) const override;
};

}  // namespace Zantor
