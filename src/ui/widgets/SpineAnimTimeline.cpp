/*
 * Lays several animations over each other on tracks of their own, timed by events inside them.
 * Play first works out all the start times from the data, which also finds any missing animation
 * or cue, and only then touches the tracks.
 */
#include "ui/widgets/SpineAnimTimeline.h"

#include <algorithm>
#include <stdexcept>

namespace Zantor {

std::vector<engine::TrackEntryPtr> SpineAnimTimeline::Play(engine::SkeletonTracks& tracks,
                                                           const engine::SkeletonData& data,
                                                           const std::string& first, const Names& followers,
                                                           const Names& cues) {
    if (followers.size() != cues.size()) throw std::invalid_argument("后续动画和衔接事件数量必须一致。");
    auto find = [&data](const std::string& name) {
        const engine::SkeletonAnimation* animation = data.FindAnimation(name);
        if (!animation) throw std::invalid_argument("缺少动画 " + name);
        return animation;
    };
    const engine::SkeletonAnimation* before = find(first);
    std::vector<float> starts;
    for (std::size_t i = 0; i < followers.size(); ++i) {
        // Cue times count from the start of their own animation, so they are added up: cues at 0.5
        // in the first and 0.8 in the next give starts of 0.5 and 1.3. Here before is still the
        // animation ahead of follower i.
        starts.push_back((i ? starts.back() : 0) + GetCueTime(*before, cues[i]));
        before = find(followers[i]);
    }

    std::vector<engine::TrackEntryPtr> entries{tracks.Set(0, first, false)};
    for (std::size_t i = 0; i < followers.size(); ++i)
        entries.push_back(tracks.Queue(static_cast<int>(i) + 1, followers[i], false, starts[i]));
    // No blending in: each animation has its full effect from its first moment.
    for (auto& entry : entries) entry->SetMixDuration(0);
    return entries;
}

// Compares the event's text, not its name. If several events have that text, the first in the list
// counts.
float SpineAnimTimeline::GetCueTime(const engine::SkeletonAnimation& animation, const std::string& cue) {
    const auto found = std::ranges::find(animation.events, cue, &engine::SkeletonEvent::text);
    if (found == animation.events.end())
        throw std::invalid_argument("动画 " + animation.name + " 缺少衔接事件 " + cue);
    return found->time;
}

}  // namespace Zantor
