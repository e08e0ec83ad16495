// A figure that was cut into parts, and how it moves. Read from JSON; README.md tells how to write one.
//
// A part hangs on its parent by a joint and shows one of its pictures, or none. Parts are drawn in the order
// of the list; which one hangs on which is a matter of its own. Shared by all who show the figure, and never
// changed after it was read.
//
// Everything here is in the space of whoever draws it: y up, angles counter-clockwise, (0, 0) the point on
// which the figure stands.
#pragma once
#include <array>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/Keys.h"
#include "engine/core/Vectors.h"
#include "engine/render/Sprite.h"

namespace engine {

class Json;

struct SkeletonEvent {
    float time = 0;
    std::string name, text;
    int number = 0;
};

// One value of one part over time: its keys, and a steady swing on top of them.
struct SkeletonTimeline {
    enum Kind : unsigned char {
        Turn,     // x: degrees
        Move,     // x, y: away from its place in the drawing
        Stretch,  // x, y: 1 is as drawn
        Tint,     // red, green, blue, alpha
        Shows,    // x: the number of a picture's name in its part, -1 for none
    };
    Kind kind;
    int part;
    std::vector<Key> keys;
    Vector2 swing{0, 0};
    float every = 1, late = 0;

    Vector4 At(float time) const;
};

struct SkeletonAnimation {
    std::string name;
    float seconds = 0;
    std::vector<SkeletonTimeline> timelines;  // by kind and part
    std::vector<SkeletonEvent> events;        // by time

    const SkeletonEvent* FindEvent(std::string_view name) const;  // the first of that name
    bool Moves(SkeletonTimeline::Kind kind, int part) const;
};

// Triangles of one texture. Each point follows one part, or stands between two.
struct SkeletonPicture {
    struct Point {
        Vector2 place, uv;
        int part, second;
        float share;  // of the second part: 0 to 0.5
    };
    std::vector<Point> points;
    std::vector<int> triangles;
    std::array<Point, 4> corners;  // of its box: lower left, upper left, upper right, lower right
};

struct SkeletonPart {
    std::string name;
    int parent = -1;
    Vector2 joint{0, 0};
    Color color;
    std::vector<std::string> pictures;  // names
    int shows = -1;

    int FindPicture(std::string_view name) const;  // -1 for none
};

class SkeletonData {
public:
    using PictureLoader = std::function<std::shared_ptr<Sprite>(const std::string& file)>;

    // Throws JsonError, which names the place, for a figure that is not as README.md tells.
    static std::shared_ptr<SkeletonData> Parse(std::string json, PictureLoader loadPicture);

    // The same figure with another picture in place of one of its files, laid into the same box.
    std::shared_ptr<SkeletonData> WithPicture(const std::string& file, std::shared_ptr<Sprite> sprite) const;

    const std::vector<SkeletonPart>& Parts() const { return parts_; }
    const std::vector<int>& ParentsFirst() const { return parentsFirst_; }
    int FindPart(std::string_view name) const;  // -1 for none

    // In the order of the file.
    const std::vector<SkeletonAnimation>& Animations() const { return animations_; }
    const SkeletonAnimation* FindAnimation(std::string_view name) const;

    // The first skin is the figure as it is drawn; others replace some of its pictures.
    const std::vector<std::string>& Skins() const { return skins_; }
    int FindSkin(std::string_view name) const;
    const SkeletonPicture* Picture(int skin, int part, int name) const;

    const std::shared_ptr<Texture>& GetTexture() const { return texture_; }

    Rect Box() const { return box_; }       // around the figure as it is drawn, never empty
    float Scale() const { return scale_; }  // units for one pixel of the drawing

private:
    friend class SkeletonReader;

    std::string json_;
    PictureLoader loadPicture_;
    std::vector<SkeletonPart> parts_;
    std::vector<int> parentsFirst_;
    std::vector<SkeletonAnimation> animations_;
    std::vector<std::string> skins_{"default"};
    std::vector<SkeletonPicture> pictures_;
    std::vector<std::vector<std::vector<int>>> table_;  // by skin, part and name: a picture, or -1
    std::shared_ptr<Texture> texture_;
    Rect box_{0, 0, 1, 1};
    float scale_ = 1;
};

}  // namespace engine
