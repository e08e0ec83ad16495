// A glow on the picture of the hacker rabbit's card: a light runs around its frame, a soft band sweeps over
// it, light flows up through it, and small stars blink. In the game this card lives instead
// (UIUltimateCardSpine); only whoever designs cards sees the glow, on the page Examples/CardGlow.
#pragma once
#include "engine/scene/Component.h"
#include "ui/effects/ShownCard.h"

namespace engine {
class Material;
}

namespace Zantor {

class CardGlow;

class UIHackerRabbitCardEffect : public engine::Component {
public:
    // Where cards are designed and not played. Told before their pictures are set.
    static void SetDesigning(bool designing);
    static bool IsTarget(const engine::Sprite* sprite);

    // To be called after a card's picture was set: it begins to glow if it is the one, any other stops.
    static void Sync(engine::Image* image);
    // The same for a card that was laid into a picture of the part "card" of a figure.
    static void SyncSpine(engine::SkeletonGraphic* graphic, std::shared_ptr<engine::Sprite> sprite,
                          std::string_view picture = "card");

    void Bind(engine::Binder& bind) override;
    void OnEnabled() override;
    void OnLateUpdate() override;
    void OnDisabled() override;

private:
    static void Show(engine::Graphic& graphic, ShownCard shown);
    void ApplyFrame(engine::Material& glow, float time, float aspect) const;
    void ApplyStars(engine::Material& glow, float time) const;

    float loopSeconds = 2;  // the light's way around the frame
    float intensity = 1.05f;
    float glowWidth = 0.0331f, trailLength = 0.393f;  // shares of the card's height, and of the way
    float sparkle = 0;                                // how much the trail glitters
    engine::Color borderColor{0.15f, 0.7f, 1, 1};
    float softSweepSeconds = 4, softSweepInterval = 2;
    float softSweepStrength = 0.97f, softSweepWidth = 0.384f;
    engine::Color softSweepColor{1, 1, 230 / 255.0f, 155 / 255.0f};
    float innerStarIntensity = 0.7f;
    float questionFlowIntensity = 1.2f, questionFlowSeconds = 1.25f;

    ShownCard source;
    engine::Ref<CardGlow> overlay;
    double startedAt = 0;  // real time
};

}  // namespace Zantor
