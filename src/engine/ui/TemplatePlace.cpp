#include "engine/ui/TemplatePlace.h"

#include "engine/scene/FieldSource.h"
#include "engine/scene/Transform.h"
#include "engine/ui/TemplateNode.h"

namespace engine {
namespace {

// Empty without the attribute.
std::vector<float> Numbers(const TemplateNode& node, std::string_view attribute, std::size_t count) {
    const std::string* text = node.Find(attribute);
    if (!text) return {};
    try {
        return ParseNumbers(*text, count);
    } catch (const FieldError& error) {
        throw FieldError(std::string(attribute) + ": " + error.what());
    }
}

struct Anchors {
    Vector2 min{0.5f, 0.5f}, max{0.5f, 0.5f};
};

Anchors ReadAnchors(const std::string& text) {
    Anchors anchors;
    std::string_view rest = text;
    while (!rest.empty()) {
        const std::string_view word = rest.substr(0, rest.find(' '));
        rest.remove_prefix(std::min(word.size() + 1, rest.size()));
        if (word == "left")
            anchors.min.x = anchors.max.x = 0;
        else if (word == "right")
            anchors.min.x = anchors.max.x = 1;
        else if (word == "bottom")
            anchors.min.y = anchors.max.y = 0;
        else if (word == "top")
            anchors.min.y = anchors.max.y = 1;
        else if (word == "wide")
            anchors.min.x = 0, anchors.max.x = 1;
        else if (word == "high")
            anchors.min.y = 0, anchors.max.y = 1;
        else if (word != "center")
            throw FieldError("anchor: '" + std::string(word) +
                             "' is none of left, right, top, bottom, center, wide, high");
    }
    return anchors;
}

// Of a body on a stage.
void PlaceInSpace(Transform& transform, const std::vector<float>& place, const std::vector<float>& turn) {
    if (!place.empty()) transform.SetLocalPosition({place[0], place[1], place[2]});
    if (turn.empty()) return;
    const Vector3 half = glm::radians(Vector3(turn[0], turn[1], turn[2])) / 2.0f;
    const Vector3 sine = glm::sin(half), cosine = glm::cos(half);
    transform.SetLocalRotation(Quaternion(cosine.y, 0, sine.y, 0) * Quaternion(cosine.x, sine.x, 0, 0) *
                               Quaternion(cosine.z, 0, 0, sine.z));
}

}  // namespace

Vector2 PlaceInParent(Transform& transform, const TemplateNode& node, Vector2 parentSize,
                      Vector2 naturalSize) {
    const auto at = Numbers(node, "at", 2), center = Numbers(node, "center", 2),
               fill = Numbers(node, "fill", 4);
    const auto size = Numbers(node, "size", 2);
    const auto pivot = Numbers(node, "pivot", 2), scale = Numbers(node, "scale", 2),
               angle = Numbers(node, "angle", 1);
    if (node.Find("place") || node.Find("turn")) {
        PlaceInSpace(transform, Numbers(node, "place", 3), Numbers(node, "turn", 3));
        return parentSize;
    }
    if (!at.empty() + !center.empty() + !fill.empty() > 1) throw FieldError("has two of at, center and fill");
    if (!fill.empty() && !size.empty()) throw FieldError("has both fill and size");

    // From the parent's upper left corner, y down.
    Vector2 corner{0, 0}, extent = parentSize;
    Anchors anchors;
    const bool fills = !fill.empty() || (size.empty() && naturalSize.x < 0 && at.empty() && center.empty());
    if (fills) {
        anchors = {{0, 0}, {1, 1}};
        if (!fill.empty()) {
            corner = {fill[0], fill[1]};
            extent = parentSize - Vector2(fill[0] + fill[2], fill[1] + fill[3]);
        }
    } else {
        extent = size.empty() ? naturalSize : Vector2(size[0], size[1]);
        if (size.empty() && naturalSize.x < 0) throw FieldError("has a place but no size");
        corner = (parentSize - extent) * 0.5f;
        if (!at.empty()) corner = {at[0], at[1]};
        if (!center.empty()) corner = Vector2(center[0], center[1]) - extent * 0.5f;
    }
    if (const std::string* anchor = node.Find("anchor")) anchors = ReadAnchors(*anchor);

    const Vector2 low{corner.x, parentSize.y - corner.y - extent.y};
    transform.SetAnchors(anchors.min, anchors.max);
    if (!pivot.empty()) transform.SetPivot({pivot[0], pivot[1]});
    transform.SetOffsets(low - anchors.min * parentSize, low + extent - anchors.max * parentSize);
    if (!scale.empty()) transform.SetLocalScale({scale[0], scale[1], 1});
    if (!angle.empty()) transform.SetLocalAngle(angle[0]);
    return extent;
}

}  // namespace engine
