// The rectangle of an object out of the attributes that say where it is. README.md explains them.
#pragma once
#include <string_view>

#include "engine/core/Vectors.h"

namespace engine {

class Transform;
struct TemplateNode;

// Sizes are those on the 1920 x 1080 screen for which templates are drawn: the real parent may be larger, the
// anchors see to that. An object without a size of its own takes the natural one; when that is negative, its
// parent's. Gives back its size. Throws FieldError.
Vector2 PlaceInParent(Transform& transform, const TemplateNode& node, Vector2 parentSize,
                      Vector2 naturalSize);

inline constexpr std::string_view PlaceAttributes[] = {"at",    "center", "size",  "fill",  "anchor",
                                                       "pivot", "angle",  "scale", "place", "turn"};

}  // namespace engine
