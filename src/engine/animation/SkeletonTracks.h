// What a figure plays. Each track holds one animation and those queued behind it; higher tracks are laid over
// lower ones, and decide where both move the same thing.
//
//     auto entry = tracks.Set(0, "hit", false);
//     entry->OnEvent([=](TrackEntry&, const SkeletonEvent& event) { if (event.name == "bang") Flash(); });
//     tracks.Queue(0, "idle", true);
//
// An animation that has ended holds its last pose. One that gives way to another takes what it moved back to
// the drawn pose; a track that is cleared leaves the figure as it stands.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/Skeleton.h"
#include "engine/animation/SkeletonData.h"

namespace engine {

class TrackEntry;

// Whom to tell when an animation starts, comes to its end (in a loop: each time) or passes one of its events.
// Listeners may add and remove others, and change the tracks.
class SkeletonNotices {
public:
    using Listener = std::function<void(TrackEntry& entry)>;
    using EventListener = std::function<void(TrackEntry& entry, const SkeletonEvent& event)>;

    // The number given back removes the listener again.
    int OnStart(Listener listener);
    int OnComplete(Listener listener);
    int OnEvent(EventListener listener);
    void RemoveListener(int number);

private:
    friend class SkeletonTracks;

    enum class Kind { Start, Complete, Event };
    struct Row {
        int number;  // 0: removed
        Kind kind;
        std::function<void(TrackEntry&, const SkeletonEvent*)> call;
    };
    int Add(Kind kind, std::function<void(TrackEntry&, const SkeletonEvent*)> call);
    void Tell(Kind kind, TrackEntry& entry, const SkeletonEvent* event = nullptr);

    std::vector<Row> rows_;
    int last_ = 0;
    int telling_ = 0;
};

// One animation on one track. It can be read after it has given way to another.
class TrackEntry : public SkeletonNotices {
public:
    const SkeletonAnimation& Animation() const { return *animation_; }
    const std::string& Name() const { return animation_->name; }
    float Length() const { return animation_->seconds; }

    bool IsLoop() const { return loop_; }
    void SetLoop(bool loop) { loop_ = loop; }
    float TimeScale() const { return timeScale_; }
    void SetTimeScale(float scale) { timeScale_ = scale; }
    bool IsBackward() const { return backward_; }
    void SetBackward(bool backward) { backward_ = backward; }

    // Seconds played, all loops together. Writing it jumps there; what is jumped over is told at the next
    // advance.
    float TrackTime() const { return static_cast<float>(time_); }
    void SetTrackTime(float seconds);
    float AnimationTime() const;  // within the animation
    bool IsComplete() const;      // it was played to its end at least once

    // Until it starts: counted from the start of the entry before it, or from now on an empty track.
    float Delay() const { return static_cast<float>(delay_); }
    void SetDelay(float seconds) { delay_ = seconds; }

    // How long the animation before it fades into this one.
    void SetMixDuration(float seconds) { mix_ = seconds; }

private:
    friend class SkeletonTracks;

    static constexpr double Untold = -1;

    float FadedIn() const;  // 0 to 1

    std::shared_ptr<const SkeletonAnimation> animation_;
    std::shared_ptr<TrackEntry> before_;  // while that fades
    double time_ = 0, delay_ = 0;
    double lap_ = 0, told_ = Untold;  // loops told as complete; up to where events of this one were told
    float timeScale_ = 1, mix_ = 0, mixed_ = 0;
    float shown_ = -1;  // the animation time last applied
    bool loop_ = false, backward_ = false, started_ = false, completed_ = false;
};

using TrackEntryPtr = std::shared_ptr<TrackEntry>;

class SkeletonTracks : public SkeletonNotices {
public:
    // Empties all tracks; listeners stay.
    void SetData(std::shared_ptr<const SkeletonData> data);

    // None, and a warning, for an animation that the figure doesn't have. Setting drops what was queued.
    TrackEntryPtr Set(int track, std::string_view animation, bool loop);
    // Behind the last one of that track: so many seconds after that one's start, 0 for at its end.
    TrackEntryPtr Queue(int track, std::string_view animation, bool loop, float delay = 0);
    // Fades back to the drawn pose.
    TrackEntryPtr SetEmpty(int track, float mixDuration);
    void Clear(int track);
    void Clear();

    TrackEntryPtr Current(int track) const;
    int Count() const { return static_cast<int>(tracks_.size()); }

    float TimeScale() const { return timeScale_; }
    void SetTimeScale(float scale) { timeScale_ = scale; }

    // For entries made from now on; 0 at first.
    void SetMix(std::string_view from, std::string_view to, float seconds);
    void SetDefaultMix(float seconds) { defaultMix_ = seconds; }

    void Advance(float seconds);
    // Poses the figure. False when that changed nothing since the last time.
    bool Apply(Skeleton& skeleton);

private:
    struct Track {
        TrackEntryPtr current;
        std::vector<TrackEntryPtr> queue;
    };
    struct Applied {
        int track;
        std::shared_ptr<const SkeletonAnimation> animation;
    };
    struct Mix {
        std::string from, to;
        float seconds;
    };

    TrackEntryPtr Make(std::string_view animation, bool loop, const TrackEntry* before);
    void Start(int track, TrackEntryPtr entry);
    void AdvanceTrack(int track, double seconds);
    bool Play(int track, const TrackEntryPtr& entry, double seconds);
    bool TellEvents(int track, const TrackEntryPtr& entry, double from, double to);
    bool Tell(int track, const TrackEntryPtr& entry, Kind kind, const SkeletonEvent* event = nullptr);
    void ApplyEntry(Skeleton& skeleton, int track, TrackEntry& entry, const TrackEntry* after);

    std::shared_ptr<const SkeletonData> data_;
    std::vector<Track> tracks_;
    std::vector<Applied> applied_;
    std::vector<Mix> mixes_;
    float timeScale_ = 1, defaultMix_ = 0;
    bool changed_ = false;
};

}  // namespace engine
