#include "dice_view/views/DiePicture.h"

#include <algorithm>
#include <cmath>

#include "dice_view/roller/SmartDiceRoller.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RawImage.h"

namespace Zantor {

using engine::Rect;
using engine::Vector2;
using engine::Vector3;

namespace {

constexpr Vector3 Middle{0, 0.5f, 0};  // of a die at rest, and of the picture

Rect Around(Rect a, const Rect& b) {
    const float x = std::min(a.x, b.x), y = std::min(a.y, b.y);
    return {x, y, std::max(a.Right(), b.Right()) - x, std::max(a.Top(), b.Top()) - y};
}

}  // namespace

void DiePicture::AddImage(engine::SceneObject& frame) {
    auto& image = frame.GetScene().CreateRect("Picture", &frame).Add<engine::RawImage>();
    image.SetTakesTouches(false);
    image.SetTexture(stage_.Picture());
    image.SetEnabled(false);
    images_.push_back(&image);
}

Rect DiePicture::Seen(const View& view) const {
    const float sine = std::sin(glm::radians(view.pitch)), cosine = std::cos(glm::radians(view.pitch));
    auto square = [&](Vector3 place, Vector2 size) {
        place -= Middle;
        return Rect{place.x - size.x / 2, place.y * cosine + place.z * sine - size.y / 2, size.x, size.y};
    };
    const engine::Transform &pivot = die_->squashPivot->GetTransform(), &body = die_->body->GetTransform();
    Rect seen = square(pivot.LocalPosition() + body.LocalPosition(), Vector2(1.6f * pivot.LocalScale().x));
    if (die_->shadow && die_->shadow->IsActiveSelf()) {
        const engine::Transform& shadow = die_->shadow->GetTransform();
        const float size = shadow.LocalScale().x;
        seen = Around(seen, square(shadow.LocalPosition(), {size, size * sine}));
    }
    const float edge = view.width / 2;
    const Vector2 low(std::clamp(seen.x, -edge, edge), std::clamp(seen.y, -edge, edge));
    const Vector2 high(std::clamp(seen.Right(), -edge, edge), std::clamp(seen.Top(), -edge, edge));
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

void DiePicture::Draw(const View& view) {
    if (!die_) return;
    const Rect seen = Seen(view);
    if (seen.width <= 0 || seen.height <= 0) return Hide();

    // Frames of the same die can have different sizes; the largest one that shows decides.
    float density = 0, line = 0;
    for (auto& image : images_) {
        const engine::SceneObject& frame = *image->Object().Parent();
        if (!frame.IsActiveInHierarchy()) continue;
        const float unit =
            frame.GetTransform().Size().x / view.width * std::abs(frame.GetTransform().Scale().x);
        density = std::max(density, unit);
        engine::Canvas* canvas = image->GetCanvas();
        line = (canvas ? canvas->Root().ScaleFactor() : 1) / unit;
    }
    if (density <= 0) return;
    const Rect shown = stage_.Draw(die_->Object(), {.target = Middle,
                                                    .pitch = view.pitch,
                                                    .part = seen,
                                                    .density = density,
                                                    .line = line,
                                                    .light = die_->shadowLightDir});
    for (auto& image : images_) {
        engine::Transform& place = image->GetTransform();
        const float unit = image->Object().Parent()->GetTransform().Size().x / view.width;
        place.SetAnchoredPosition(seen.Center() * unit);
        place.SetSizeDelta(seen.Size() * unit);
        image->SetTextureRect(shown);
        image->SetEnabled(true);
    }
}

void DiePicture::Hide() {
    for (auto& image : images_)
        if (image) image->SetEnabled(false);
}

}  // namespace Zantor
