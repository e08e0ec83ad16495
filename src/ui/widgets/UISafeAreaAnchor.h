// Keeps an element at its designed place within the device's safe area, in place of the whole parent, and a
// text as narrow as that area. Disabled, it gives back the design.
#pragma once
#include "engine/core/Vectors.h"
#include "engine/scene/Component.h"

namespace Zantor {

class UISafeAreaAnchor : public engine::Component {
public:
    engine::Vector2 designAnchorMin{0.5f, 0.5f}, designAnchorMax{0.5f, 0.5f};  // fractions of the safe area
    bool constrainTextWidth = false;
    float designWidth = 0;

    void Bind(engine::Binder& bind) override;
    void OnEnabled() override { Apply(); }
    void OnLateUpdate() override { Apply(); }
    void OnRectChanged() override { Apply(); }
    void OnDisabled() override;

private:
    void Apply();
    bool ConstrainsWidth() const;
    void SetAnchors(engine::Vector2 min, engine::Vector2 max);
    void SetWidth(float width);

    bool applying = false;  // its own changes of the size come back to it
};

}  // namespace Zantor
