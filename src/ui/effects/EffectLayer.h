// What an effect is drawn on: a child that covers its parent, or a part of it given by anchors, whatever
// layout that has. It takes no touches.
#pragma once
#include <algorithm>

#include "engine/scene/Scene.h"
#include "engine/ui/DrawList.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/LayoutElement.h"

namespace Zantor {

template <class Effect>
Effect& AddEffectLayer(engine::SceneObject& parent, const char* name, engine::Vector2 from = {0, 0},
                       engine::Vector2 to = {1, 1}) {
    engine::SceneObject& layer = parent.GetScene().CreateRect(name, &parent);
    layer.SetLayer(parent.Layer());
    layer.GetTransform().Stretch(from, to);
    layer.Add<engine::LayoutElement>().SetIgnoreLayout(true);
    auto& effect = layer.Add<Effect>();
    effect.SetTakesTouches(false);
    return effect;
}

// False while other panels cover all of a picture: what moves on it may stand still then.
inline bool IsSeen(const engine::Graphic& graphic) {
    const auto& pieces = engine::DrawList::Of(graphic.Object().GetScene()).Result().pieces;
    const auto piece = std::ranges::find(pieces, &graphic, &engine::Drawing::Piece::owner);
    return piece == pieces.end() || piece->indexCount == 0 || !piece->bounds.IsEmpty();
}

}  // namespace Zantor
