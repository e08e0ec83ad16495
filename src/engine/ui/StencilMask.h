// Marks the graphic of its object as the shape that its children are cut to. The cutting itself is done by
// the children's shader, which reads the shape as a texture; here are only the two switches it goes by:
// whether the mask is enabled, and whether its own graphic is drawn.
#pragma once
#include "engine/scene/Component.h"

namespace engine {

class StencilMask : public Component {
public:
    bool ShowGraphic() const { return showGraphic_; }
    void SetShowGraphic(bool show);

    void Bind(Binder& bind) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    bool showGraphic_ = true;
};

}  // namespace engine
