// A glow on the picture of the hacker rabbit's card: a light runs around its frame, a soft band sweeps over
// it, and small stars blink. In the game this card lives instead (UIUltimateCardSpine); the page
// Examples/CardGlow shows the glow.
#pragma once
#include "engine/scene/Component.h"

namespace engine {
class Image;
class Material;
}  // namespace engine

namespace Zantor {

class UIHackerRabbitCardEffect : public engine::Component {
public:
    // To be called after a card's picture was set: whatever glows on it is switched off.
    static void Sync(engine::Image* image);

    void OnEnabled() override;
    void OnLateUpdate() override;
    void OnDisabled() override;

private:
    void DrawFrame(float time, float aspect);
    void DrawStars(float time);

    engine::Ref<engine::Image> overlay;  // the same picture, of which only the glow is drawn
    double startedAt = 0;                // real time
};

}  // namespace Zantor
