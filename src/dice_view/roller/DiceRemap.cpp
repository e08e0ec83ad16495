/*
 * Finds the turn of the model within its body that brings a wanted face to where another would
 * end. Directions come from where the anchors stand in the scene, so RemapToTop poses the body for
 * a moment, measures, and puts its rotation back.
 */
#include "dice_view/roller/DiceRemap.h"

#include "dice_view/roller/DiceMath.h"

namespace Zantor::Dice {
namespace {

Vector3 WayTo(const engine::SceneObject& body, const FaceAnchors& anchors, int face) {
    return DirectionOf(anchors.at(face - 1)->GetTransform().Position() - body.GetTransform().Position());
}

}  // namespace

int TopFace(const engine::SceneObject& body, const FaceAnchors& anchors, Vector3 up) {
    int top = 1;
    // Below -1, the least dot product of two directions, so face 1 always gets in. On a tie the
    // lower number stays.
    float best = -2;
    for (int face = 1; face <= 6; ++face) {
        const float height = glm::dot(WayTo(body, anchors, face), up);
        if (height <= best) continue;
        best = height;
        top = face;
    }
    return top;
}

Quaternion RemapToTop(engine::SceneObject& body, engine::SceneObject& remap, const FaceAnchors& anchors,
                      int face, Quaternion rotation, Vector3 up) {
    engine::Transform& place = body.GetTransform();
    const Quaternion before = place.LocalRotation();
    // An old remapping would otherwise be measured along with the pose.
    remap.GetTransform().SetLocalRotation(NoTurn);
    place.SetLocalRotation(rotation);
    auto inBody = [&](int which) {
        return DirectionOf(glm::inverse(place.Rotation()) * WayTo(body, anchors, which));
    };
    const Vector3 wanted = inBody(face), top = inBody(TopFace(body, anchors, up));
    const float alike = glm::dot(wanted, top);
    Quaternion turn = NoTurn;
    // Directions to a cube's faces have dot products of 1, 0 or -1, so half tells them apart.
    // Opposite faces have no usable cross product; a face beside them gives the axis.
    if (alike < -0.5f) {
        int beside = 1;
        while (beside < 6 && std::abs(glm::dot(wanted, inBody(beside))) >= 0.5f) ++beside;
        turn = Turn(180, inBody(beside));
    } else if (alike <= 0.5f) {
        turn = Turn(90, DirectionOf(glm::cross(wanted, top)));
    }
    place.SetLocalRotation(before);
    return turn;
}

}  // namespace Zantor::Dice
