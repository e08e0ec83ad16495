/*
 * Plays skeleton animations on numbered tracks and writes the blended result into a skeleton's
 * poses. Set, Queue and SetEmpty build entries, and Start makes one current and links the outgoing
 * one behind it for the fade. Advance moves time along and tells listeners, who may change the
 * tracks in the middle of a step, so the code asks after a telling whether its entry is still
 * current. Apply then poses the figure from the times Advance left, and applied_ carries over to
 * its next call what has to be undone.
 */
#include "engine/animation/SkeletonTracks.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Log.h"

namespace engine {
namespace {

constexpr double Tolerance = 1e-5;  // frame times are sums of rounded steps

}  // namespace

int SkeletonNotices::Add(Kind kind, std::function<void(TrackEntry&, const SkeletonEvent*)> call) {
    rows_.push_back({++last_, kind, std::move(call)});
    return last_;
}
int SkeletonNotices::OnStart(Listener listener) {
    return Add(Kind::Start, [listener = std::move(listener)](TrackEntry& entry, const SkeletonEvent*) {
        listener(entry);
    });
}
int SkeletonNotices::OnComplete(Listener listener) {
    return Add(Kind::Complete, [listener = std::move(listener)](TrackEntry& entry, const SkeletonEvent*) {
        listener(entry);
    });
}
int SkeletonNotices::OnEvent(EventListener listener) {
    return Add(Kind::Event, [listener = std::move(listener)](TrackEntry& entry, const SkeletonEvent* event) {
        listener(entry, *event);
    });
}

// During a telling a row is just marked, since Tell walks rows_ by index and erasing would shift
// the rows behind it. The outermost Tell erases it afterwards.
void SkeletonNotices::RemoveListener(int number) {
    for (Row& row : rows_)
        if (row.number == number) row.number = 0;
    if (telling_ == 0) std::erase_if(rows_, [](const Row& row) { return row.number == 0; });
}

// The count is taken beforehand, so a listener added by another is first told the next time.
// telling_ counts nested calls.
void SkeletonNotices::Tell(Kind kind, TrackEntry& entry, const SkeletonEvent* event) {
    ++telling_;
    for (std::size_t i = 0, count = rows_.size(); i < count; ++i) {
        if (rows_[i].number == 0 || rows_[i].kind != kind) continue;
        // Taken out while it runs: another listener that is added may move the list.
        auto call = std::move(rows_[i].call);
        Guarded("skeleton notice", [&] { call(entry, event); });
        rows_[i].call = std::move(call);
    }
    if (--telling_ == 0) std::erase_if(rows_, [](const Row& row) { return row.number == 0; });
}

// A jump forward leaves lap_ and told_ alone, so Play later tells what lies between. A jump back
// moves both to the new place, and the events after it are told again: with a looped length of 2,
// going from 5 to 3 gives lap_ 1 and told_ 1.
void TrackEntry::SetTrackTime(float seconds) {
    time_ = seconds;
    if (time_ >= lap_ * Length() + told_) return;
    lap_ = loop_ && Length() > 0 ? std::floor(std::max(time_, 0.0) / Length()) : 0;
    told_ = time_ - lap_ * Length();
    // At the very start of a lap told_ must lie below 0, or TellEvents would leave out an event at
    // time 0.
    if (told_ <= 0) told_ = Untold;
    completed_ = false;
}

// With length 2 and 4.5 seconds played, a loop is at 0.5, or at 1.5 backward; without a loop the
// time stops at 2.
float TrackEntry::AnimationTime() const {
    const double length = Length();
    double time = std::clamp(time_, 0.0, length);
    if (loop_ && length > 0) time = time_ - std::floor(time_ / length) * length;
    return static_cast<float>(backward_ ? length - time : time);
}

float TrackEntry::FadedIn() const {
    // The comparison also keeps a mix_ of 0 out of the division: such an entry is in fully at
    // once.
    return mixed_ < mix_ ? mixed_ / mix_ : 1;
}

bool TrackEntry::IsComplete() const {
    return time_ + Tolerance >= Length();
}

// Clearing also forgets applied_, whose part numbers belong to the old data and would otherwise
// index the new parts in Apply.
void SkeletonTracks::SetData(std::shared_ptr<const SkeletonData> data) {
    Clear();
    data_ = std::move(data);
}

TrackEntryPtr SkeletonTracks::Make(std::string_view name, bool loop, const TrackEntry* before) {
    const SkeletonAnimation* animation = data_ ? data_->FindAnimation(name) : nullptr;
    if (!animation) {
        LogWarning("the skeleton has no animation \"{0}\"", name);
        return nullptr;
    }
    auto entry = std::make_shared<TrackEntry>();
    // This pointer shares ownership of the whole data, so the animation outlives a later SetData
    // while an entry holds it.
    entry->animation_ = {data_, animation};
    entry->loop_ = loop;
    entry->mix_ = defaultMix_;
    for (const Mix& mix : mixes_)
        if (before && mix.from == before->Name() && mix.to == name) entry->mix_ = mix.seconds;
    return entry;
}

// If the outgoing entry had finished fading in, what came before it is dropped. If not, the chain
// stays and ApplyEntry blends all of it.
void SkeletonTracks::Start(int track, TrackEntryPtr entry) {
    if (track >= Count()) tracks_.resize(track + 1);
    entry->before_ = std::exchange(tracks_[track].current, entry);
    if (entry->before_ && entry->before_->FadedIn() >= 1) entry->before_->before_ = nullptr;
    changed_ = true;
}

// An unknown name or a negative track leaves the track and its queue as they were.
TrackEntryPtr SkeletonTracks::Set(int track, std::string_view animation, bool loop) {
    const TrackEntryPtr current = Current(track);
    TrackEntryPtr entry = track < 0 ? nullptr : Make(animation, loop, current.get());
    if (!entry) return nullptr;
    Start(track, entry);
    tracks_[track].queue.clear();
    return entry;
}

// The delay is compared with the track time of the entry before, so that one's time scale
// stretches or shortens the wait.
TrackEntryPtr SkeletonTracks::Queue(int track, std::string_view animation, bool loop, float delay) {
    TrackEntryPtr last = Current(track);
    if (last && !tracks_[track].queue.empty()) last = tracks_[track].queue.back();
    if (!last) {
        TrackEntryPtr entry = Set(track, animation, loop);
        if (entry) entry->delay_ = std::max(delay, 0.0f);
        return entry;
    }
    TrackEntryPtr entry = Make(animation, loop, last.get());
    if (!entry) return nullptr;
    entry->delay_ = delay;
    if (delay <= 0) {
        const double length = last->Length();
        // This finds the end of the loop that the entry before is in: with length 2 and 3 seconds
        // played, loops is 1 and the delay 4.
        const double loops = last->loop_ && length > 0 ? std::floor((last->time_ + Tolerance) / length) : 0;
        entry->delay_ = length * (loops + 1);
    }
    tracks_[track].queue.push_back(entry);
    return entry;
}

// The entry has no timelines and moves nothing itself, so ApplyEntry fades out what the entry
// before it moved.
TrackEntryPtr SkeletonTracks::SetEmpty(int track, float mixDuration) {
    static const auto nothing = std::make_shared<const SkeletonAnimation>();
    if (track < 0) return nullptr;
    auto entry = std::make_shared<TrackEntry>();
    entry->animation_ = nothing;
    entry->mix_ = mixDuration;
    Start(track, entry);
    tracks_[track].queue.clear();
    return entry;
}

// Taking the track out of applied_ keeps the next Apply from putting its parts back to the drawn
// pose.
void SkeletonTracks::Clear(int track) {
    if (track < 0 || track >= Count()) return;
    tracks_[track] = {};
    std::erase_if(applied_, [&](const Applied& applied) { return applied.track == track; });
}
void SkeletonTracks::Clear() {
    for (int i = 0; i < Count(); ++i) Clear(i);
}

TrackEntryPtr SkeletonTracks::Current(int track) const {
    return track < 0 || track >= Count() ? nullptr : tracks_[track].current;
}

void SkeletonTracks::SetMix(std::string_view from, std::string_view to, float seconds) {
    std::erase_if(mixes_, [&](const Mix& mix) { return mix.from == from && mix.to == to; });
    mixes_.push_back({std::string(from), std::string(to), seconds});
}

void SkeletonTracks::Advance(float seconds) {
    for (int i = 0; i < Count(); ++i) AdvanceTrack(i, static_cast<double>(seconds) * timeScale_);
}

// One step may run across several entries: a pass takes the current one as far as the next one's
// delay and hands the rest on.
void SkeletonTracks::AdvanceTrack(int track, double seconds) {
    while (const TrackEntryPtr entry = Current(track)) {
        if (entry->delay_ > 0) {
            entry->delay_ -= seconds;
            if (entry->delay_ > Tolerance) return;
            seconds = std::max(-entry->delay_, 0.0);
            entry->delay_ = 0;
        }
        const double step = seconds * entry->timeScale_;
        const TrackEntryPtr next = tracks_[track].queue.empty() ? nullptr : tracks_[track].queue.front();
        const bool gives = next && entry->time_ + step + Tolerance >= next->delay_;
        // What is left of this step belongs to the next one.
        const double own = gives ? std::clamp(next->delay_ - entry->time_, 0.0, std::max(step, 0.0)) : step;
        if (!Play(track, entry, own)) return;
        if (entry->before_ && entry->FadedIn() < 1) {
            // The fading entry runs on without Play, so its listeners hear nothing of this time.
            entry->before_->time_ += seconds * entry->before_->timeScale_;
            entry->mixed_ += static_cast<float>(seconds);
            changed_ = true;
        }
        if (entry->FadedIn() >= 1) entry->before_ = nullptr;
        // A listener may have changed the queue during Play; then next is no longer due.
        if (!gives || tracks_[track].queue.empty() || tracks_[track].queue.front() != next) return;
        // The rest goes back from the entry's time to plain seconds: at time scale 2, 0.25 seconds
        // make a step of 0.5, and after 0.1 of it 0.25 * 0.4 / 0.5 = 0.2 are left.
        seconds = step > 0 ? seconds * (step - own) / step : 0;
        // The entry before has met this delay. Left standing, it would be waited for again in the
        // next pass.
        next->delay_ = 0;
        tracks_[track].queue.erase(tracks_[track].queue.begin());
        Start(track, next);
    }
}

// Each of these answers whether the entry still plays on its track after the listeners have run.
bool SkeletonTracks::Tell(int track, const TrackEntryPtr& entry, Kind kind, const SkeletonEvent* event) {
    entry->SkeletonNotices::Tell(kind, *entry, event);
    SkeletonNotices::Tell(kind, *entry, event);
    return Current(track) == entry;
}

// Covers times after from up to and including to, so an event on the border of two steps is told
// once.
bool SkeletonTracks::TellEvents(int track, const TrackEntryPtr& entry, double from, double to) {
    for (const SkeletonEvent& event : entry->animation_->events)
        if (event.time > from + Tolerance && event.time <= to + Tolerance)
            if (!Tell(track, entry, Kind::Event, &event)) return false;
    return true;
}

// A pass of the loop tells one lap. With length 1, a looped entry going from 0.9 to 2.2 tells the
// events after 0.9 and Complete, then a whole lap and Complete, then the events up to 0.2.
bool SkeletonTracks::Play(int track, const TrackEntryPtr& entry, double seconds) {
    if (!std::exchange(entry->started_, true) && !Tell(track, entry, Kind::Start)) return false;
    entry->time_ += seconds;
    const double length = entry->Length();
    const bool loops = entry->loop_ && length > 0;
    for (;;) {
        const double place = entry->time_ - entry->lap_ * length;
        const double from = std::exchange(entry->told_, std::min(place, length));
        if (!TellEvents(track, entry, from, entry->told_)) return false;
        if (place + Tolerance < length || entry->completed_) return true;
        entry->completed_ = !loops;
        if (loops) {
            ++entry->lap_;
            entry->told_ = TrackEntry::Untold;
        }
        if (!Tell(track, entry, Kind::Complete)) return false;
        if (!loops) return true;
    }
}

bool SkeletonTracks::Apply(Skeleton& skeleton) {
    bool changed = std::exchange(changed_, false);
    // Joined with |= and not ||, so the flag is taken from the skeleton even if a change is
    // already known.
    changed |= skeleton.TakeChanged();
    for (const Track& track : tracks_) {
        if (!track.current || track.current->delay_ > 0) continue;
        const float time = track.current->AnimationTime();
        changed |= std::exchange(track.current->shown_, time) != time;
    }
    if (!changed) return false;

    static const Skeleton::Pose asDrawn;
    // What was applied last time goes back to the drawn state first. ApplyEntry blends from the
    // pose it finds, so without this a fade would build on its own last result.
    for (const Applied& applied : applied_)
        for (const SkeletonTimeline& line : applied.animation->timelines) {
            Skeleton::Pose& pose = skeleton.Change(line.part);
            const SkeletonPart& part = skeleton.Data().Parts()[line.part];
            switch (line.kind) {
                case SkeletonTimeline::Turn:
                    pose.turn = asDrawn.turn;
                    break;
                case SkeletonTimeline::Move:
                    pose.move = asDrawn.move;
                    break;
                case SkeletonTimeline::Stretch:
                    pose.stretch = asDrawn.stretch;
                    break;
                case SkeletonTimeline::Tint:
                    pose.color = part.color;
                    break;
                case SkeletonTimeline::Shows:
                    pose.shows = part.shows;
                    break;
            }
        }
    applied_.clear();
    for (int i = 0; i < Count(); ++i)
        if (TrackEntry* entry = tracks_[i].current.get(); entry && entry->delay_ <= 0)
            ApplyEntry(skeleton, i, *entry, nullptr);
    // Drops the changes made here, so the next call sees just those that others make.
    skeleton.TakeChanged();
    return true;
}

// While an entry fades in, the one before it stays whole in what both move, and fades in what only it moves.
void SkeletonTracks::ApplyEntry(Skeleton& skeleton, int track, TrackEntry& entry, const TrackEntry* after) {
    if (entry.before_ && entry.FadedIn() < 1) ApplyEntry(skeleton, track, *entry.before_, &entry);
    const float time = entry.AnimationTime();
    for (const SkeletonTimeline& line : entry.animation_->timelines) {
        float share = entry.FadedIn();
        // With the fade at 0.25, a part that goes from 10 to 20 stands at 12.5, while one that the
        // later entry doesn't move still gets a share of 0.75 over the drawn pose.
        if (after && !after->animation_->Moves(line.kind, line.part)) share *= 1 - after->FadedIn();
        const Vector4 value = line.At(time);
        Skeleton::Pose& pose = skeleton.Change(line.part);
        switch (line.kind) {
            case SkeletonTimeline::Turn:
                pose.turn += (value.x - pose.turn) * share;
                break;
            case SkeletonTimeline::Move:
                pose.move += (Vector2(value) - pose.move) * share;
                break;
            case SkeletonTimeline::Stretch:
                pose.stretch += (Vector2(value) - pose.stretch) * share;
                break;
            case SkeletonTimeline::Tint: {
                const Vector4 color(pose.color.r, pose.color.g, pose.color.b, pose.color.a);
                const Vector4 mixed = color + (value - color) * share;
                pose.color = {mixed.r, mixed.g, mixed.b, mixed.a};
                break;
            }
            case SkeletonTimeline::Shows:
                // A whole number can't be blended, so it switches at half the share.
                if (share >= 0.5f) pose.shows = static_cast<int>(value.x);
                break;
        }
    }
    // Listed for the undoing in the next Apply; the shared pointer keeps the timelines alive if
    // the entry is gone by then.
    applied_.push_back({track, entry.animation_});
}

}  // namespace engine
