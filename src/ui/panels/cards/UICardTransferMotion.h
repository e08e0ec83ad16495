// How a card flies from one player to another: from its giver to the middle, and on to the receiver. The
// caller puts it where a leg starts. Base is how it rests: its scale and its rotation.
#pragma once
#include "engine/animation/Tween.h"

namespace Zantor {

class RoleSpinePlayer;

class UICardTransferMotion {
public:
    struct Base {
        engine::Vector3 scale{1, 1, 1};
        engine::Quaternion rotation{1, 0, 0, 0};

        static Base Of(const engine::Transform& card) { return {card.LocalScale(), card.LocalRotation()}; }
    };

    // To an anchored position; it lands at rest.
    static engine::Sequence ToCenter(engine::Transform& card, engine::Vector2 place, const Base& base,
                                     double seconds);
    // To a place in the world; it lands at 0.7 of its size.
    static engine::Sequence ToReceiver(engine::Transform& card, engine::Vector3 place, const Base& base,
                                       double seconds);
    static void PlayFlySound();

    static engine::Vector3 ChestOf(const RoleSpinePlayer& figure);  // where it leaves and arrives
    // Gives the flying card its picture and its name.
    static void ShowCard(engine::SceneObject& card, int cardId);
};

}  // namespace Zantor
