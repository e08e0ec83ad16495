#include "foundation/panels/Farewell.h"

#include <algorithm>
#include <vector>

#include "engine/animation/UiTweens.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/DrawList.h"
#include "engine/ui/RawImage.h"
#include "foundation/panels/Arrival.h"

namespace Zantor {
namespace {

constexpr double Duration = 0.2;
constexpr float Smallest = 0.95f;

std::vector<engine::Ref<engine::Canvas>> all;

// A canvas apart, so that it takes no place among the panels. What opens at the same depth lies over it.
engine::SceneObject& AddCanvas(const engine::SceneObject& panel, bool overPanel) {
    engine::SceneObject& object = panel.GetScene().CreateRect("Farewell");
    auto& canvas = *panel.Get<engine::Canvas>();
    object.SetSiblingIndex(canvas.Root().Object().SiblingIndex() + (overPanel ? 1 : 0));
    auto& own = object.Add<engine::Canvas>();
    own.SetSortingOrder(canvas.SortingOrder());
    std::erase_if(all, [](const auto& old) { return !old; });
    all.push_back(&own);
    return object;
}

// In unscaled time: the game may stand still.
void FadeOut(engine::SceneObject& object, double seconds, engine::Ease ease) {
    const auto fade = engine::Fade(object.Add<engine::CanvasGroup>(), 0, seconds).SetEase(ease);
    fade.SetUnscaled().OnComplete([&object] { object.Destroy(); });
}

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

// What was seen below this order.
void FadeOver(const engine::SceneObject& panel, int below, double seconds, engine::Ease ease) {
    auto picture = engine::DrawList::Of(panel.GetScene()).LikenessBelow(below);
    if (!picture) return;  // something higher has hidden it all
    for (const auto& old : all)
        if (old && old->SortingOrder() < below) old->Object().Destroy();  // it is on the picture
    engine::SceneObject& object = AddCanvas(panel, true);
    AddPicture(object, std::move(picture), {0, 0}, {1, 1});
    FadeOut(object, seconds, ease);
}

}  // namespace

void Farewell::Show(const engine::SceneObject& panel) {
    if (const auto* arrival = panel.Get<Arrival>(); arrival && arrival->Alpha() <= 0)
        return;  // it went before
    const auto [ground, rest, bounds] = engine::DrawList::Of(panel.GetScene()).LikenessOf(panel);
    if (!ground && !rest) return;
    engine::SceneObject& object = AddCanvas(panel, false);
    if (ground) AddPicture(object, ground, {0, 0}, {1, 1});
    if (rest) {
        const engine::Vector2 size(rest->Width(), rest->Height());
        const engine::Vector2 low = engine::Vector2(bounds.left, bounds.low) / size;
        const engine::Vector2 high = engine::Vector2(bounds.right, bounds.top) / size;
        engine::Transform& place = AddPicture(object, rest, low, high);
        place.SetPivot((engine::Vector2(0.5f) - low) / (high - low));  // the middle of the screen
        engine::Tween::Scale(place, Smallest, Duration).SetEase(engine::Ease::InCubic).SetUnscaled();
    }
    FadeOut(object, Duration, engine::Ease::Linear);  // any other would end, or begin, with a jump
}

void Farewell::ShowView(const engine::SceneObject& panel) {
    FadeOver(panel, panel.Get<engine::Canvas>()->SortingOrder() + 1, Duration, engine::Ease::Linear);
}

bool Farewell::MakeWay(const engine::SceneObject& panel, int higher, bool wasOpen) {
    if (wasOpen || panel.FindBelow("backdrop")) {
        FadeOver(panel, higher, Arrival::Seconds, engine::Ease::OutQuad);
        return true;
    }
    auto& canvas = *panel.Get<engine::Canvas>();
    const int panels = canvas.Root().Object().SiblingIndex();
    for (const auto& old : all) {
        if (!old) continue;
        const bool isOfClosed = old->Object().SiblingIndex() < panels;  // or it fades over an open panel
        if (isOfClosed || old->SortingOrder() < higher)
            old->SetSortingOrder(std::min(old->SortingOrder(), canvas.SortingOrder()));
    }
    return false;
}

}  // namespace Zantor
