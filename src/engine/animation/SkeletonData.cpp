/*
 * Looks up the pieces of a figure by name or number and works out a timeline's value at a given
 * time. Names lead to an index or a pointer, with -1 or null for a missing one; of equal names the
 * first is found.
 */
#include "engine/animation/SkeletonData.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace engine {
namespace {

template <class List>
int IndexOf(const List& list, std::string_view name) {
    const auto found = std::ranges::find(list, name);
    return found == list.end() ? -1 : static_cast<int>(found - list.begin());
}
template <class List>
int IndexOfNamed(const List& list, std::string_view name) {
    const auto found = std::ranges::find(list, name, [](auto& item) { return std::string_view(item.name); });
    return found == list.end() ? -1 : static_cast<int>(found - list.begin());
}

}  // namespace

Vector4 SkeletonTimeline::At(float time) const {
    // Without keys a stretch rests at 1 and the other kinds at 0, and the swing is added to that.
    Vector4 value = kind == Stretch ? Vector4(1) : Vector4(0);
    // Shows holds picture numbers, which can't be blended, so it steps.
    if (!keys.empty()) value = kind == Shows ? StepAt(keys, time) : ValueAt(keys, time);
    if (swing != Vector2(0, 0)) {
        // With every = 2 and late = 0.5, time 1 is a quarter of the round and adds the full swing.
        const float phase = std::sin((time - late) / every * 2 * std::numbers::pi_v<float>);
        value += Vector4(swing * phase, 0, 0);
    }
    return value;
}

const SkeletonEvent* SkeletonAnimation::FindEvent(std::string_view name) const {
    const int index = IndexOfNamed(events, name);
    return index < 0 ? nullptr : &events[index];
}

bool SkeletonAnimation::Moves(SkeletonTimeline::Kind kind, int part) const {
    return std::ranges::any_of(
        timelines, [&](const SkeletonTimeline& line) { return line.kind == kind && line.part == part; });
}

int SkeletonPart::FindPicture(std::string_view name) const {
    return IndexOf(pictures, name);
}

int SkeletonData::FindPart(std::string_view name) const {
    return IndexOfNamed(parts_, name);
}
int SkeletonData::FindSkin(std::string_view name) const {
    return IndexOf(skins_, name);
}
const SkeletonAnimation* SkeletonData::FindAnimation(std::string_view name) const {
    const int index = IndexOfNamed(animations_, name);
    return index < 0 ? nullptr : &animations_[index];
}

const SkeletonPicture* SkeletonData::Picture(int skin, int part, int name) const {
    if (name < 0) return nullptr;
    int picture = table_[skin][part][name];
    // A skin that lacks the picture falls back to skin 0, so it needs to hold just what differs.
    if (picture < 0) picture = table_[0][part][name];
    return picture < 0 ? nullptr : &pictures_[picture];
}

}  // namespace engine
