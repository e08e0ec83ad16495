// Fits a large decorated background with its buttons into the safe area, in the middle and as large as all
// its buttons allow, and lets it hover a little. What is named "btns" below it stands still meanwhile.
#pragma once
#include <vector>

#include "engine/core/Vectors.h"
#include "engine/scene/Component.h"

namespace engine {
class Button;
class Image;
}  // namespace engine

namespace Zantor {

class UIMenuBackgroundFit : public engine::Component {
public:
    engine::Vector2 referenceSize{2244, 1089.129f};  // as it was drawn
    bool respectSafeArea = true;
    float presentationScale = 1.08f;  // beyond what fits: its edges may be cut
    engine::Vector2 hoverAmplitude{1.5f, 4};
    float hoverPeriod = 4.8f;  // seconds

    void Bind(engine::Binder& bind) override;
    void OnEnabled() override;
    void OnLateUpdate() override;
    void OnRectChanged() override { Apply(); }
    void OnDisabled() override;

private:
    static constexpr float EdgeOfButtons = 12;

    struct FixedControl {
        engine::Ref<engine::SceneObject> object;
        engine::Vector3 offset{0, 0, 0};  // what it is moved by to stand still
    };

    void Collect();
    void Apply();
    engine::Vector2 DrawnSize();
    float FittingScale(engine::Vector2 size, engine::Vector2 room);
    engine::Vector2 HoverOffset() const;
    void ApplyHover(engine::Vector2 offset);
    void RestoreFixedControls();

    std::vector<engine::Ref<engine::Button>> buttons;
    std::vector<FixedControl> fixedControls;
    engine::Vector2 layoutPosition{0, 0};  // without hovering
    float hoverElapsed = 0;                // unscaled
    bool hasLayout = false, applying = false, collected_ = false;
};

}  // namespace Zantor
