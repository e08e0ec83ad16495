#include "foundation/panels/Farewell.h"

#include <algorithm>
#include <string>
#include <vector>

#include "engine/animation/UiTweens.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/DrawList.h"
#include "engine/ui/RawImage.h"

namespace Zantor {
namespace {

constexpr double Duration = 0.2;
constexpr float Smallest = 0.95f;

struct Going {
    std::string panel;
    engine::Ref<engine::Canvas> canvas;
};
std::vector<Going> all;

engine::Transform& AddPicture(engine::SceneObject& parent, std::shared_ptr<engine::Texture> picture,
                              engine::Vector2 low, engine::Vector2 high) {
    engine::SceneObject& object = parent.GetScene().CreateRect("Picture", &parent);
    object.GetTransform().Stretch(low, high);
    auto& image = object.Add<engine::RawImage>();
    image.SetTexture(std::move(picture));
    image.SetTextureRect({low.x, low.y, high.x - low.x, high.y - low.y});
    image.SetTakesTouches(false);
    return object.GetTransform();
}

}  // namespace

void Farewell::Show(const engine::SceneObject& panel) {
    const auto [ground, rest, bounds] = engine::DrawList::Of(panel.GetScene()).LikenessOf(panel);
    if (!ground && !rest) return;

    // A canvas apart, so that it takes no place among the panels. What opens at the same depth lies over it.
    engine::SceneObject& object = panel.GetScene().CreateRect("Farewell");
    auto& canvas = *panel.Get<engine::Canvas>();
    object.SetSiblingIndex(canvas.Root().Object().SiblingIndex());
    auto& own = object.Add<engine::Canvas>();
    own.SetSortingOrder(canvas.SortingOrder());
    std::erase_if(all, [](const Going& going) { return !going.canvas; });
    all.push_back({panel.Name(), &own});

    // In unscaled time: the game may stand still.
    auto& group = object.Add<engine::CanvasGroup>();
    engine::Sequence going;
    going.Append(engine::Fade(group, 0, Duration).SetEase(engine::Ease::InCubic));
    if (ground) AddPicture(object, ground, {0, 0}, {1, 1});
    if (rest) {
        const engine::Vector2 size(rest->Width(), rest->Height());
        const engine::Vector2 low = engine::Vector2(bounds.left, bounds.low) / size;
        const engine::Vector2 high = engine::Vector2(bounds.right, bounds.top) / size;
        engine::Transform& place = AddPicture(object, rest, low, high);
        place.SetPivot((engine::Vector2(0.5f) - low) / (high - low));  // the middle of the screen
        going.Join(engine::Tween::Scale(place, Smallest, Duration).SetEase(engine::Ease::InCubic));
    }
    going.SetUnscaled().SetTarget(group).OnComplete([&object] { object.Destroy(); });
}

void Farewell::StepBehind(const engine::SceneObject& panel, int higher) {
    const int order = panel.Get<engine::Canvas>()->SortingOrder();
    for (const Going& going : all) {
        if (!going.canvas) continue;
        if (going.panel == panel.Name())
            going.canvas->Object().Destroy();
        else if (const int old = going.canvas->SortingOrder(); old < higher)
            going.canvas->SetSortingOrder(std::min(old, order));
    }
}

}  // namespace Zantor
