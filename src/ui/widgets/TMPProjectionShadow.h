// A soft shadow that a text casts in one direction, with light that shimmers in it as under water.
//
// The shadow is an object of its own, right behind the text: it follows whatever that does, and goes with
// this component.
#pragma once
#include <memory>

#include "engine/core/Vectors.h"
#include "engine/scene/Component.h"

namespace engine {
class Material;
class Text;
}  // namespace engine

namespace Zantor {

class TMPProjectionShadow : public engine::Component {
public:
    engine::Color shadowColor{0.04f, 0.12f, 0.2f, 0.75f};
    float direction = 315;  // degrees: 0 to the right, 90 up
    float distance = 8;
    bool scaleDistanceWithFontSize = true;  // it is that of letters of size 100
    float softness = 0.3f, spread = 0.1f;   // 0 to 1

    bool enableCaustics = true;
    engine::Color causticColor{0.3f, 0.85f, 1, 1};
    float causticStrength = 0.6f, causticScale = 2, causticSpeed = 0.6f;

    void Bind(engine::Binder& bind) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Refresh();
    void CreateShadow();
    void FollowPlace(engine::Text& source);
    void FollowText(engine::Text& source);
    void ApplyCaustics();

    engine::Ref<engine::Text> shadowText;
    std::shared_ptr<engine::Material> shadowMaterial;
    int beforeDrawing_ = 0;
};

}  // namespace Zantor
