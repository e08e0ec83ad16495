// Cuts everything below its object to what the object's own graphic covers, soft edges included. Groups that
// fade the graphic leave the shape as it is. The graphic itself may be left out of the picture.
//
// A mask that is an upright rectangle is better done with RectMask, which costs nothing.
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
