/*
 * Poses a figure and turns it into triangles. The setters write to poses_, skin_, flip_ and
 * leftOut_ and raise changed_, which a caller can take to learn whether to build again. Before
 * points are measured or drawn, UpdateWays works out one way per part from the poses and the flip,
 * and Place leads points through them. Box and Build share VisitShown, so they agree on what can
 * be seen.
 */
#include "engine/animation/Skeleton.h"

#include <algorithm>
#include <cmath>

namespace engine {

Skeleton::Skeleton(std::shared_ptr<const SkeletonData> data)
    : data_(std::move(data)),
      poses_(data_->Parts().size()),
      leftOut_(data_->Parts().size(), -1),
      ways_(data_->Parts().size()) {
    SetToSetupPose();
}

void Skeleton::SetToSetupPose() {
    std::ranges::fill(poses_, Pose());
    SetPicturesToSetup();
}

void Skeleton::SetPicturesToSetup() {
    for (std::size_t i = 0; i < poses_.size(); ++i) {
        poses_[i].color = data_->Parts()[i].color;
        poses_[i].shows = data_->Parts()[i].shows;
    }
    changed_ = true;
}

bool Skeleton::SetSkin(std::string_view name) {
    const int skin = data_->FindSkin(name);
    if (skin < 0) return false;
    skin_ = skin;
    changed_ = true;
    return true;
}

bool Skeleton::SetPicture(std::string_view part, std::string_view picture) {
    const int index = data_->FindPart(part);
    if (index < 0) return false;
    const int shows = data_->Parts()[index].FindPicture(picture);
    // An unknown name changes nothing. An empty one that isn't found goes on as -1, which shows no
    // picture.
    if (shows < 0 && !picture.empty()) return false;
    Change(index).shows = shows;
    return true;
}

bool Skeleton::SetColor(std::string_view part, const Color& color) {
    const int index = data_->FindPart(part);
    if (index >= 0) Change(index).color = color;
    return index >= 0;
}

void Skeleton::LeaveOut(int part, int picture) {
    if (std::exchange(leftOut_[part], picture) != picture) changed_ = true;
}

void Skeleton::SetFlip(Vector2 scale) {
    if (scale == flip_) return;
    flip_ = scale;
    changed_ = true;
}

void Skeleton::UpdateWays() {
    const Way whole{{flip_.x, 0}, {0, flip_.y}};
    // A part's way builds on its parent's, which must be ready by then. The flip enters through
    // the parts without a parent and is passed down from there.
    for (const int i : data_->ParentsFirst()) {
        const SkeletonPart& part = data_->Parts()[i];
        const Pose& pose = poses_[i];
        const Way& parent = part.parent < 0 ? whole : ways_[part.parent];
        const float angle = glm::radians(pose.turn), sine = std::sin(angle), cosine = std::cos(angle);
        const Vector2 x = Vector2(cosine, sine) * pose.stretch.x, y = Vector2(-sine, cosine) * pose.stretch.y;
        // Without a move the joint stays put while the part turns round it. With the joint at (10,
        // 0) and a turn of 90, the origin is (10, -10), and the point (12, 0) lands on (10, 2).
        const Vector2 origin = part.joint + pose.move - x * part.joint.x - y * part.joint.y;
        ways_[i] = {parent.x * x.x + parent.y * x.y, parent.x * y.x + parent.y * y.y, parent(origin)};
    }
}

template <class Visitor>
void Skeleton::VisitShown(Visitor visit) {
    for (std::size_t i = 0; i < poses_.size(); ++i) {
        // With nothing left out leftOut_ is -1, so this also skips a part that shows no picture.
        if (poses_[i].color.a <= 0 || poses_[i].shows == leftOut_[i]) continue;
        if (const auto* picture = data_->Picture(skin_, static_cast<int>(i), poses_[i].shows))
            visit(*picture, poses_[i].color);
    }
}

Vector2 Skeleton::PlaceOf(int part) {
    UpdateWays();
    return ways_[part](data_->Parts()[part].joint);
}

std::optional<std::array<Vector2, 4>> Skeleton::CornersOf(int part) {
    // Neither colour nor LeaveOut matters here, so the corners of a left-out picture can still be
    // had for what is drawn in its place.
    const SkeletonPicture* picture = data_->Picture(skin_, part, poses_[part].shows);
    if (!picture) return std::nullopt;
    UpdateWays();
    std::array<Vector2, 4> corners;
    std::ranges::transform(picture->corners, corners.begin(),
                           [&](const SkeletonPicture::Point& point) { return Place(point); });
    return corners;
}

Rect Skeleton::Box() {
    UpdateWays();
    Vector2 low(1e9f), high(-1e9f);
    VisitShown([&](const SkeletonPicture& picture, const Color&) {
        for (const auto& point : picture.points) {
            const Vector2 place = Place(point);
            low = glm::min(low, place);
            high = glm::max(high, place);
        }
    });
    // With nothing to be seen, low and high keep their crossed start values and the box of the
    // data serves instead.
    if (high.x <= low.x || high.y <= low.y) return data_->Box();
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

void Skeleton::Build(Mesh& mesh, const Color& color, Vector2 offset, float scale) {
    UpdateWays();
    // Made room for at once: growing with each part would take as long as all the rest.
    auto first = static_cast<std::uint32_t>(mesh.vertices.size());
    std::size_t vertices = first, corners = mesh.triangles.size();
    const std::size_t firstCorner = corners;
    VisitShown([&](const SkeletonPicture& picture, const Color&) {
        vertices += picture.points.size();
        corners += picture.triangles.size();
    });
    mesh.vertices.resize(vertices);
    mesh.triangles.resize(corners);
    // Taken after the resize, which may move the arrays.
    Vertex* vertex = mesh.vertices.data() + first;
    std::uint32_t* corner = mesh.triangles.data() + firstCorner;
    VisitShown([&](const SkeletonPicture& picture, const Color& own) {
        const Color32 shown(Color{color.r * own.r, color.g * own.g, color.b * own.b, color.a * own.a});
        for (const auto& point : picture.points)
            *vertex++ = {Place(point) * scale + offset, shown, {point.uv, 0, 0}};
        // A picture numbers its points from 0. With 100 vertices already in the mesh, a first
        // picture of 4 points gets 100 to 103 and the next one begins at 104.
        for (const int number : picture.triangles) *corner++ = first + static_cast<std::uint32_t>(number);
        first += static_cast<std::uint32_t>(picture.points.size());
    });
}

}  // namespace engine
