// The base of effects that draw copies of a text beneath it. While one is enabled the text has its layers; it
// gets its own back afterwards. A text has one such effect at a time.
#pragma once
#include <vector>

#include "engine/ui/Text.h"

namespace Zantor {

class TextLayerEffect : public engine::Component {
public:
    // Widths of 0 to 1 count so: the letters can grow by this part of their size.
    static constexpr float WidestEdge = 0.1f;

    void OnEnabled() override;
    void OnDisabled() override;

protected:
    using Layers = std::vector<engine::Text::Layer>;  // the lowest first

    virtual Layers MakeLayers(float fontSize) const = 0;

private:
    void Refresh();

    engine::Ref<engine::Text> text_;
    Layers own_;
    int beforeDrawing_ = 0;
};

}  // namespace Zantor
