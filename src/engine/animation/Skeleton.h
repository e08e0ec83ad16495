// One figure in one pose. Its parts can be moved and changed by name; an animation on top of that decides
// what it keys and leaves the rest alone.
#pragma once
#include <array>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/animation/SkeletonData.h"
#include "engine/render/Mesh.h"

namespace engine {

class Skeleton {
public:
    // What a part does besides following its parent.
    struct Pose {
        Vector2 move{0, 0}, stretch{1, 1};
        float turn = 0;  // degrees, counter-clockwise
        Color color;
        int shows = -1;
    };

    explicit Skeleton(std::shared_ptr<const SkeletonData> data);

    const SkeletonData& Data() const { return *data_; }

    void SetToSetupPose();      // as it is drawn
    void SetPicturesToSetup();  // only colours and pictures

    // False for a skin that it doesn't have. Its pictures stand for those of the same names.
    bool SetSkin(std::string_view name);

    // By the numbers of SkeletonData.
    const Pose& At(int part) const { return poses_[part]; }
    Pose& Change(int part) {
        changed_ = true;
        return poses_[part];
    }
    // By name; false when there is no such part or picture. An empty picture shows none.
    bool SetPicture(std::string_view part, std::string_view picture);
    bool SetColor(std::string_view part, const Color& color);

    // Leaves out one of the part's pictures, by its number, because something else is drawn in its place; the
    // part may show others. -1: none.
    void LeaveOut(int part, int picture);

    Vector2 Flip() const { return flip_; }
    void SetFlip(Vector2 scale);  // of the whole figure: (-1, 1) looks the other way

    // In the space of the figure, in this pose. A part's place is that of its joint.
    Vector2 PlaceOf(int part);
    // Of the picture that a part shows: lower left, upper left, upper right, lower right. None without one.
    std::optional<std::array<Vector2, 4>> CornersOf(int part);
    Rect Box();  // around all that can be seen; never empty

    // Adds its triangles, in the order of its parts.
    void Build(Mesh& mesh, const Color& color, Vector2 offset = {0, 0}, float scale = 1);

    // Whether something was changed since the last call.
    bool TakeChanged() { return std::exchange(changed_, false); }

private:
    // Leads a point of the drawing to its place in this pose.
    struct Way {
        Vector2 x{1, 0}, y{0, 1}, origin{0, 0};
        Vector2 operator()(Vector2 point) const { return x * point.x + y * point.y + origin; }
    };

    void UpdateWays();
    Vector2 Place(const SkeletonPicture::Point& point) const {
        const Vector2 place = ways_[point.part](point.place);
        return point.share > 0 ? place + (ways_[point.second](point.place) - place) * point.share : place;
    }
    template <class Visitor>
    void VisitShown(Visitor visit);

    std::shared_ptr<const SkeletonData> data_;
    std::vector<Pose> poses_;
    std::vector<int> leftOut_;
    std::vector<Way> ways_;
    Vector2 flip_{1, 1};
    int skin_ = 0;
    bool changed_ = true;
};

}  // namespace engine
