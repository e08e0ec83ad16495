// Plays animations of the Skeleton on the same object and tells when they start and end. In a loop each end
// counts.
#pragma once
#include <functional>
#include <string>

#include "engine/animation/SkeletonTracks.h"
#include "engine/scene/Component.h"
#include "ui/widgets/SpineAnimConfig.h"

namespace engine {
class SkeletonGraphic;
}

namespace Zantor {

class SpineAnimPlayer : public engine::Component {
public:
    using AnimCallback = std::function<void(const std::string& animName)>;
    AnimCallback OnAnimStart, OnAnimComplete;

    bool IsPlaying() const { return isPlaying_; }
    const std::string& CurrentAnimName() const { return currentAnimName_; }

    // In place of all others. 0 when it plays, -1 when it can't.
    int Play(const std::string& animName, bool loop = false, float timeScale = 1, float delay = 0);
    int Play(const SpineAnimConfig& config);

    // Beside what plays on other tracks. The track, or -1 without a figure.
    int PlayOnTrack(int track, const std::string& animName, bool loop = false, float timeScale = 1);
    engine::TrackEntryPtr AddAnimation(int track, const std::string& animName, bool loop = false,
                                       float delay = 0);
    engine::TrackEntryPtr SetEmptyAnimation(int track, float mixDuration);

    void StopTrack(int track);
    void StopAll();
    void FastStop();
    void Pause();
    void Resume(float timeScale = 1);
    // For a panel that is about to go: nothing is heard of this player any more, and its figure is hidden.
    void PreCleanup();

    float GetAnimationDuration(const std::string& animName) const;  // 0 for one that the figure lacks
    engine::TrackEntryPtr GetCurrentTrackEntry(int track) const;

    void OnCreated() override;
    void OnDisabled() override { FastStop(); }
    void OnDestroyed() override { StopListening(); }

private:
    bool HasFigure() const;
    void StopListening();

    engine::Ref<engine::SkeletonGraphic> view_;
    int starts_ = 0, completions_ = 0;  // the listeners
    std::string currentAnimName_;
    bool isPlaying_ = false;
};

}  // namespace Zantor
