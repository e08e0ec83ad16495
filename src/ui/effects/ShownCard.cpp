#include "ui/effects/ShownCard.h"

#include "engine/animation/SkeletonGraphic.h"
#include "engine/ui/Image.h"

namespace Zantor {

using engine::Vector2;

namespace {

constexpr const char* CardPart = "card";

engine::Color Tinted(const engine::Color& color, const engine::Color& by) {
    return {color.r * by.r, color.g * by.g, color.b * by.b, color.a * by.a};
}

}  // namespace

Vector2 PointOn(const CardCorners& corners, Vector2 share) {
    return glm::mix(glm::mix(corners[0], corners[3], share.x), glm::mix(corners[1], corners[2], share.x),
                    share.y);
}

void AddPicture(engine::Mesh& mesh, const CardCorners& corners, const engine::Sprite& sprite,
                const engine::Rect& part, const engine::Color& color) {
    const engine::Edges& trimmed = sprite.TrimmedMargins();
    const Vector2 from(trimmed.left, trimmed.bottom);
    const Vector2 to = sprite.Size() - Vector2(trimmed.right, trimmed.top);
    const Vector2 low = glm::max(from, Vector2(part.x, part.y));
    const Vector2 high = glm::min(to, Vector2(part.Right(), part.Top()));
    if (low.x >= high.x || low.y >= high.y) return;
    const engine::Rect& uv = sprite.Uv();
    const int first = mesh.VertexCount();
    for (const Vector2 pixel : {low, Vector2(low.x, high.y), high, Vector2(high.x, low.y)}) {
        const Vector2 share = (pixel - Vector2(part.x, part.y)) / part.Size();
        const Vector2 texel = Vector2(uv.x, uv.y) + uv.Size() * (pixel - from) / (to - from);
        mesh.AddVertex({PointOn(corners, share), color, {texel, share}});
    }
    mesh.AddTriangle(first, first + 1, first + 2);
    mesh.AddTriangle(first + 2, first + 3, first);
}

ShownCard::ShownCard(engine::Image& image) : image_(&image), sprite_(image.ActiveSprite()) {}

ShownCard::ShownCard(engine::SkeletonGraphic& figure, std::string_view picture,
                     std::shared_ptr<engine::Sprite> sprite)
    : figure_(&figure), data_(figure.Data()), sprite_(std::move(sprite)) {
    if (!data_) return;
    part_ = data_->FindPart(CardPart);
    if (part_ >= 0) picture_ = data_->Parts()[part_].FindPicture(picture);
}

engine::Skeleton* ShownCard::Figure() const {
    return figure_ && part_ >= 0 && figure_->Data() == data_ ? figure_->Figure() : nullptr;
}

std::optional<CardCorners> ShownCard::FindCorners() const {
    if (image_) {
        if (!image_->IsEnabled()) return std::nullopt;
        const engine::Rect drawn = image_->DrawnRect();
        return CardCorners{Vector2(drawn.x, drawn.y), Vector2(drawn.x, drawn.Top()),
                           Vector2(drawn.Right(), drawn.Top()), Vector2(drawn.Right(), drawn.y)};
    }
    engine::Skeleton* figure = Figure();
    if (!figure || !figure_->IsEnabled() || picture_ < 0 || figure->At(part_).shows != picture_)
        return std::nullopt;
    auto corners = figure->CornersOf(part_);
    if (corners)
        for (Vector2& corner : *corners) corner = corner * figure_->FigureScale() + figure_->FigureOffset();
    return corners;
}

engine::Color ShownCard::Color() const {
    if (image_) return Tinted(image_->Color(), {1, 1, 1, image_->DrawnAlpha()});
    engine::Skeleton* figure = Figure();
    if (!figure) return {};
    return Tinted(Tinted(figure_->Color(), figure->At(part_).color), {1, 1, 1, figure_->DrawnAlpha()});
}

void ShownCard::SetCovered(bool covered) {
    if (image_) image_->MarkVerticesDirty();
    if (engine::Skeleton* figure = Figure()) {
        figure->LeaveOut(part_, covered ? picture_ : -1);
        figure_->MarkVerticesDirty();
    }
}

}  // namespace Zantor
