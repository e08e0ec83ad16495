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

// In unscaled time: the game may stand still.
void FadeOut(engine::SceneObject& object, engine::Ease ease, double delay = 0) {
    auto& group = object.GetOrAdd<engine::CanvasGroup>();
    engine::Tween::KillOn(group);
    const auto fade = engine::Fade(group, 0, Duration).SetEase(ease).SetDelay(delay).SetUnscaled();
    fade.OnComplete([&object] { object.Destroy(); });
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

void Keep(const engine::SceneObject& panel, bool closes) {
    const auto [ground, rest, bounds] = engine::DrawList::Of(panel.GetScene()).LikenessOf(panel, !closes);
    if (!ground && !rest) return;

    // A canvas apart, so that it takes no place among the panels. What opens at the same depth lies over it.
    // An old view lies over the panel, and under a still older one.
    engine::SceneObject& object = panel.GetScene().CreateRect("Farewell");
    auto& canvas = *panel.Get<engine::Canvas>();
    object.SetSiblingIndex(canvas.Root().Object().SiblingIndex() + (closes ? 0 : 1));
    auto& own = object.Add<engine::Canvas>();
    own.SetSortingOrder(canvas.SortingOrder());
    std::erase_if(all, [](const auto& old) { return !old; });
    all.push_back(&own);

    if (ground) AddPicture(object, ground, {0, 0}, {1, 1});
    if (rest) {
        const engine::Vector2 size(rest->Width(), rest->Height());
        const engine::Vector2 low = engine::Vector2(bounds.left, bounds.low) / size;
        const engine::Vector2 high = engine::Vector2(bounds.right, bounds.top) / size;
        engine::Transform& place = AddPicture(object, rest, low, high);
        place.SetPivot((engine::Vector2(0.5f) - low) / (high - low));  // the middle of the screen
        engine::Tween::Scale(place, Smallest, Duration).SetEase(engine::Ease::InCubic).SetUnscaled();
    }
    FadeOut(object, engine::Ease::Linear);  // any other would end, or begin, with a jump
}

}  // namespace

void Farewell::Show(const engine::SceneObject& panel) {
    Keep(panel, true);
}

void Farewell::ShowView(const engine::SceneObject& panel) {
    Keep(panel, false);
}

void Farewell::StepBehind(const engine::SceneObject& panel, int higher) {
    const int order = panel.Get<engine::Canvas>()->SortingOrder();
    const bool covers = panel.FindBelow("backdrop") != nullptr;
    for (const auto& canvas : all) {
        if (!canvas || canvas->SortingOrder() >= higher) continue;
        canvas->SetSortingOrder(std::min(canvas->SortingOrder(), order));
        if (covers) FadeOut(canvas->Object(), engine::Ease::InCubic, Arrival::Seconds - Duration);
    }
}

}  // namespace Zantor
