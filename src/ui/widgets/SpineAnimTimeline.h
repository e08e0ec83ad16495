// Plays several animations of a figure over each other: each begins when the one before it reaches a cue, an
// event with that text.
#pragma once
#include <string>
#include <vector>

#include "engine/animation/SkeletonTracks.h"

namespace Zantor {

class SpineAnimTimeline {
public:
    using Names = std::vector<std::string>;

    // One entry for each animation, the first one's first. Each plays on a track of its own. Throws
    // std::invalid_argument, before anything is changed, when the figure lacks an animation or a cue, and
    // when there isn't one cue for each follower.
    static std::vector<engine::TrackEntryPtr> Play(engine::SkeletonTracks& tracks,
                                                   const engine::SkeletonData& data, const std::string& first,
                                                   const Names& followers, const Names& cues);
    static float GetCueTime(const engine::SkeletonAnimation& animation, const std::string& cue);
};

}  // namespace Zantor
