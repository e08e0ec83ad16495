#include "ui/widgets/TMPDoubleColorOutline.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"

namespace Zantor {

ZANTOR_CLASS(TMPDoubleColorOutline, "TMPDoubleColorOutline");

TextLayerEffect::Layers TMPDoubleColorOutline::MakeLayers(float fontSize) const {
    const float scale = scaleOffsetWithFontSize ? fontSize / 100 : 1;
    const auto width = [=](float border) { return std::clamp(border, 0.0f, 1.0f) * WidestEdge * fontSize; };
    Layers layers{{farOffset * scale, borderColor, width(borderWidth)}, {farOffset * scale, farColor}};
    if (enableNearBorder) layers.push_back({nearOffset * scale, {0, 0, 0, 1}, width(nearBorderWidth)});
    layers.push_back({nearOffset * scale, nearColor});
    layers.push_back({{0, 0}, borderColor, width(borderWidth)});
    return layers;
}

void TMPDoubleColorOutline::ApplyScreenshotPreset() {
    if (auto* text = Object().Get<engine::Text>()) text->SetColor({1, 243 / 255.0f, 209 / 255.0f, 1});
    nearColor = {1, 0.8f, 0, 1};
    farColor = {0, 100 / 255.0f, 145 / 255.0f, 1};
    nearOffset = {0, -4};
    farOffset = {0, -8};
    borderColor = {0, 0, 0, 1};
    borderWidth = nearBorderWidth = 0.2f;
    enableNearBorder = scaleOffsetWithFontSize = true;
}

void TMPDoubleColorOutline::Bind(engine::Binder& bind) {
    bind("nearColor", nearColor);
    bind("farColor", farColor);
    bind("nearOffset", nearOffset);
    bind("farOffset", farOffset);
    bind("scaleOffsetWithFontSize", scaleOffsetWithFontSize);
    bind("borderColor", borderColor);
    bind("borderWidth", borderWidth);
    bind("enableNearBorder", enableNearBorder);
    bind("nearBorderWidth", nearBorderWidth);
}

}  // namespace Zantor
