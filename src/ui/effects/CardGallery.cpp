/*
 * Shows card effects on a page outside the game. Once started, it runs one effect over the living
 * cards and another over the glowing ones; Show deals with the difference between images and
 * skeleton figures.
 */
#include "ui/effects/CardGallery.h"

#include "engine/animation/SkeletonGraphic.h"
#include "engine/assets/Catalogue.h"
#include "engine/ui/Image.h"
#include "ui/effects/UIHackerRabbitCardEffect.h"
#include "ui/effects/UIUltimateCardSpine.h"

namespace Zantor {

ZANTOR_CLASS(CardGallery, "CardGallery");

namespace {

template <class Effect>
void Show(engine::Graphic& graphic) {
    if (auto* image = dynamic_cast<engine::Image*>(&graphic)) return Effect::Sync(image);
    const std::string folder = "Assets/Arts/UI/cards/";
    const auto card = engine::Catalogue::Load<engine::Sprite>(folder + "card_systembug.png").Result();
    // What is not an Image must be a SkeletonGraphic with data; the cast does not check.
    auto& figure = static_cast<engine::SkeletonGraphic&>(graphic);
    // The figure's own card picture is replaced before the effect gets the same sprite.
    figure.SetData(figure.Data()->WithPicture(folder + "card_laicai.png", card));
    Effect::SyncSpine(&figure, card);
}

}  // namespace

void CardGallery::Bind(engine::Binder& bind) {
    bind("living", living);
    bind("glowing", glowing);
}

void CardGallery::OnStarted() {
    UIHackerRabbitCardEffect::SetDesigning(true);
    for (auto& graphic : living) Show<UIUltimateCardSpine>(*graphic);
    for (auto& graphic : glowing) Show<UIHackerRabbitCardEffect>(*graphic);
}

void CardGallery::OnDisabled() {
    // The switch belongs to the effect's class, not to this page, so it would stay on after the
    // page is gone.
    UIHackerRabbitCardEffect::SetDesigning(false);
}

}  // namespace Zantor
