#include "engine/ui/Image.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

ZANTOR_CLASS(Image, "Image");

// The part of a whole that is left without its trimmed margins.
Rect WithoutMargins(const Rect& whole, const Sprite& sprite) {
    const Edges& trimmed = sprite.TrimmedMargins();
    Vector2 scale = whole.Size() / sprite.Size();
    return {whole.x + trimmed.left * scale.x, whole.y + trimmed.bottom * scale.y,
            whole.width - (trimmed.left + trimmed.right) * scale.x,
            whole.height - (trimmed.bottom + trimmed.top) * scale.y};
}

}  // namespace

void Image::SetSprite(std::shared_ptr<Sprite> sprite) {
    if (sprite == sprite_) return;
    auto before = ActiveSprite();
    sprite_ = std::move(sprite);
    SpriteChanged(before);
}

void Image::SetOverrideSprite(std::shared_ptr<Sprite> sprite) {
    if (sprite == overrideSprite_) return;
    auto before = ActiveSprite();
    overrideSprite_ = std::move(sprite);
    SpriteChanged(before);
}

void Image::SpriteChanged(const std::shared_ptr<Sprite>& before) {
    if (ActiveSprite() == before) return;
    MarkAllDirty();
    Vector2 size = before ? before->Size() : Vector2(0, 0);
    if (!ActiveSprite() || ActiveSprite()->Size() != size) TellPreferredSize();
}

void Image::SetType(ImageType type) {
    if (type == type_) return;
    type_ = type;
    MarkVerticesDirty();
}

void Image::SetFillAmount(float amount) {
    amount = std::clamp(amount, 0.0f, 1.0f);
    if (amount == fillAmount_) return;
    fillAmount_ = amount;
    MarkVerticesDirty();
}

void Image::SetFill(FillMethod method, bool reversed) {
    if (method == fillMethod_ && reversed == fillReversed_) return;
    fillMethod_ = method;
    fillReversed_ = reversed;
    MarkVerticesDirty();
}

void Image::SetKeepAspect(bool keep) {
    if (keep == keepAspect_) return;
    keepAspect_ = keep;
    MarkVerticesDirty();
}

void Image::SetNativeSize() {
    if (!ActiveSprite()) return;
    Transform& transform = GetTransform();
    transform.SetAnchors(transform.AnchorMin(), transform.AnchorMin());
    transform.SetSizeDelta(ActiveSprite()->Size() / pixelsPerUnit_);
}

void Image::SetPixelsPerUnit(float pixels) {
    pixels = std::max(pixels, 0.01f);
    if (pixels == pixelsPerUnit_) return;
    pixelsPerUnit_ = pixels;
    MarkVerticesDirty();
    TellPreferredSize();
}

Rect Image::DrawnRect() const {
    Rect rect = GetTransform().LocalRect();
    const Sprite* sprite = ActiveSprite().get();
    if (!keepAspect_ || !sprite || type_ == ImageType::Sliced || rect.width <= 0 || rect.height <= 0)
        return rect;
    Vector2 size = sprite->Size() * std::min(rect.width / sprite->Size().x, rect.height / sprite->Size().y);
    Vector2 free = (rect.Size() - size) * GetTransform().Pivot();
    return {rect.x + free.x, rect.y + free.y, size.x, size.y};
}

float Image::BorderScale() const {
    const Sprite* sprite = ActiveSprite().get();
    if (!sprite) return 1;
    Rect rect = GetTransform().LocalRect();
    const Edges& border = sprite->Border();
    float scale = 1 / pixelsPerUnit_;
    if (float across = border.left + border.right; across > 0) scale = std::min(scale, rect.width / across);
    if (float along = border.bottom + border.top; along > 0) scale = std::min(scale, rect.height / along);
    return std::max(scale, 0.0f);
}

void Image::BuildMesh(Mesh& mesh) {
    Rect place = DrawnRect();
    const Sprite* sprite = ActiveSprite().get();
    Rect uv{0, 0, 1, 1};
    if (sprite) {
        if (type_ == ImageType::Sliced && sprite->Border() != Edges{}) return BuildSliced(mesh, *sprite);
        uv = sprite->Uv();
        place = WithoutMargins(place, *sprite);
    }
    if (type_ == ImageType::Filled)
        BuildFilled(mesh, place, uv);
    else
        mesh.AddQuad(place, uv, Color());
}

void Image::BuildSliced(Mesh& mesh, const Sprite& sprite) const {
    Rect rect = GetTransform().LocalRect();
    const Edges& border = sprite.Border();
    const Edges& trimmed = sprite.TrimmedMargins();
    float scale = BorderScale();
    Vector2 texels = sprite.Uv().Size() / sprite.TextureRect().Size();

    // Cuts along one axis: outer edge, inner borders, outer edge.
    struct Cuts {
        std::array<float, 4> place, uv;
    };
    auto cut = [scale](float from, float length, float uv, float uvLength, float low, float high,
                       float lowTrim, float highTrim, float texel) {
        return Cuts{
            {from + lowTrim * scale, from + low * scale, from + length - high * scale,
             from + length - highTrim * scale},
            {uv, uv + (low - lowTrim) * texel, uv + uvLength - (high - highTrim) * texel, uv + uvLength}};
    };
    Cuts x = cut(rect.x, rect.width, sprite.Uv().x, sprite.Uv().width, border.left, border.right,
                 trimmed.left, trimmed.right, texels.x);
    Cuts y = cut(rect.y, rect.height, sprite.Uv().y, sprite.Uv().height, border.bottom, border.top,
                 trimmed.bottom, trimmed.top, texels.y);

    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            Rect place{x.place[column], y.place[row], x.place[column + 1] - x.place[column],
                       y.place[row + 1] - y.place[row]};
            Rect uv{x.uv[column], y.uv[row], x.uv[column + 1] - x.uv[column], y.uv[row + 1] - y.uv[row]};
            if (place.width > 0 && place.height > 0) mesh.AddQuad(place, uv, Color());
        }
}

void Image::BuildFilled(Mesh& mesh, const Rect& place, const Rect& uv) const {
    if (fillAmount_ <= 0) return;
    if (fillMethod_ != FillMethod::Radial) {
        auto part = [&](Rect rect) {
            bool across = fillMethod_ == FillMethod::Horizontal;
            float& length = across ? rect.width : rect.height;
            float whole = std::exchange(length, length * fillAmount_);
            if (fillReversed_) (across ? rect.x : rect.y) += whole - length;
            return rect;
        };
        return mesh.AddQuad(part(place), part(uv), Color());
    }

    // A fan around the middle: from the top clockwise to the angle, by way of the corners between.
    auto at = [&](float x, float y) {  // from -1 to 1
        if (fillReversed_) x = -x;
        Vector2 share((x + 1) / 2, (y + 1) / 2);
        mesh.AddVertex(Vector2(place.x, place.y) + share * place.Size(), Color(),
                       Vector2(uv.x, uv.y) + share * uv.Size());
    };
    auto onEdge = [&](float turn) {
        float angle = turn * 2 * std::numbers::pi_v<float>;
        float x = std::sin(angle), y = std::cos(angle), reach = std::max(std::abs(x), std::abs(y));
        at(x / reach, y / reach);
    };
    at(0, 0);
    onEdge(0);
    for (float corner : {0.125f, 0.375f, 0.625f, 0.875f})
        if (corner < fillAmount_) onEdge(corner);
    onEdge(fillAmount_);
    for (int i = 2; i < mesh.VertexCount(); ++i) mesh.AddTriangle(0, i - 1, i);
}

std::shared_ptr<Texture> Image::MainTexture() const {
    return ActiveSprite() ? ActiveSprite()->GetTexture() : nullptr;
}

float Image::PreferredWidth() {
    return ActiveSprite() ? ActiveSprite()->Size().x / pixelsPerUnit_ : -1;
}
float Image::PreferredHeight(float width) {
    return ActiveSprite() ? ActiveSprite()->Size().y / pixelsPerUnit_ : -1;
}

void Image::Bind(Binder& bind) {
    Graphic::Bind(bind);
    bind("sprite", sprite_);
    bind("type", type_);
    bind("fillAmount", fillAmount_);
    bind("fillMethod", fillMethod_);
    bind("fillReversed", fillReversed_);
    bind("keepAspect", keepAspect_);
    bind("pixelsPerUnit", pixelsPerUnit_);
}

}  // namespace engine
