// What an effect is drawn on: a child that covers its parent, or a part of it given by anchors, whatever
// layout that has. It takes no touches.
#pragma once
#include "engine/scene/Scene.h"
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

}  // namespace Zantor
