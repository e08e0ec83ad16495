// Cuts everything below its object to its rectangle, skeletons and self-drawn graphics too. The rectangle is
// taken upright: a turned mask cuts along the upright box around it.
#pragma once
#include "engine/render/Sprite.h"
#include "engine/scene/Component.h"

namespace engine {

class RectMask : public Component {
public:
    // Moves the edges inwards; negative padding lets things stick out.
    const Edges& Padding() const { return padding_; }
    void SetPadding(const Edges& padding) { padding_ = padding; }

    // In screen pixels, without the masks above.
    Rect ScreenRect() const;

    void Bind(Binder& bind) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Edges padding_;
};

}  // namespace engine
