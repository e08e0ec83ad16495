#include "ui/widgets/TMPOuterOutline.h"

namespace Zantor {

ZANTOR_CLASS(TMPOuterOutline, "TMPOuterOutline");

TextLayerEffect::Layers TMPOuterOutline::MakeLayers(float fontSize) const {
    const float widest = WidestEdge * fontSize;
    return {{{0, 0}, outlineColor, outlineWidth * widest, outlineSoftness * widest}};
}

void TMPOuterOutline::Bind(engine::Binder& bind) {
    bind("outlineColor", outlineColor);
    bind("outlineWidth", outlineWidth);
    bind("outlineSoftness", outlineSoftness);
}

}  // namespace Zantor
