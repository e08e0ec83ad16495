// A card in the hand of the main screen, with the bubble that says what it does. Copies of it fly across the
// screen when a card is won or used.
#pragma once
#include <memory>
#include <string>

#include "engine/animation/SkeletonTracks.h"
#include "engine/core/Vectors.h"
#include "engine/scene/Component.h"

namespace engine {
class Button;
class Image;
class Material;
class SkeletonGraphic;
class Text;
}  // namespace engine

namespace Zantor {

struct CardItem;

class HandCard : public engine::Component {
public:
    static constexpr float MoveSeconds = 0.25f, LeaveSeconds = 0.2f;

    void Show(const CardItem* card, const std::string& otherPicture = "");  // in place of its own
    const CardItem* Card() const { return card_; }
    // Otherwise it has this material, and its name is as grey as that makes the picture.
    void SetAvailable(bool canUse, const std::shared_ptr<engine::Material>& greyed);
    // It is the chosen one: it floats, has a frame, and its bubble is open.
    void SetSelected(bool selected);
    // So that the bubble stays between these edges, in the world.
    void KeepBubbleWithin(float left, float right);

    // Upright. A card that is on its way already is led on to there, whatever is asked for.
    void MoveTo(engine::Vector3 localPosition, float scale, bool animate);
    // What bursts out of it while it flies.
    void Sparkle();
    bool IsSparkling() const { return sparkling && !sparkling->IsComplete(); }
    void EndSparkle();
    // Fades while its show comes in over it, and is no more.
    void Leave();

    engine::Ref<engine::Button> button;

    void Bind(engine::Binder& bind) override;

private:
    const CardItem* card_ = nullptr;
    engine::Ref<engine::Image> picture;
    engine::Ref<engine::Text> name, desc;
    engine::Ref<engine::SceneObject> glow, frame, bubble, descBg;
    engine::Ref<engine::SkeletonGraphic> sparkles;
    engine::TrackEntryPtr sparkling;
};

}  // namespace Zantor
