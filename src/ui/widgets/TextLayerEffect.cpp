#include "ui/widgets/TextLayerEffect.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"

namespace Zantor {

void TextLayerEffect::OnEnabled() {
    text_ = Object().Get<engine::Text>();
    if (!text_) return;
    own_ = text_->Layers();
    beforeDrawing_ = engine::Canvas::AddBeforeDrawing([this] { Refresh(); });
    Refresh();
}

// The size of the letters may change with every layout.
void TextLayerEffect::Refresh() {
    if (text_) text_->SetLayers(MakeLayers(text_->FontSize()));
}

void TextLayerEffect::OnDisabled() {
    engine::Canvas::RemoveBeforeDrawing(std::exchange(beforeDrawing_, 0));
    if (text_) text_->SetLayers(own_);
    text_ = nullptr;
}

}  // namespace Zantor
