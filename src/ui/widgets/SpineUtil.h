// Short forms for what one often wants of a figure. Each does nothing, or gives nothing, without one.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/animation/SkeletonTracks.h"

namespace engine {
class SkeletonGraphic;
}

namespace Zantor {

// Static calls only, with no state of their own. They take the part of the figure they work on:
// the view to play or listen, the skeleton to change the look, the data to ask about animations.
class SpineUtil {
public:
    using Entry = engine::TrackEntryPtr;
    using View = engine::SkeletonGraphic;

    // Null when the view can't make its figure or gives no entry for the name; onComplete is then
    // never called.
    static Entry PlayOnce(View* view, const std::string& animName, std::function<void()> onComplete = {},
                          float timeScale = 1);
    static Entry PlayLoop(View* view, const std::string& animName, float timeScale = 1);
    static void PlaySequence(View* view, const std::vector<std::string>& animNames);  // the last one loops
    static void SetMix(View* view, const std::string& from, const std::string& to, float duration);
    static void SetDefaultMix(View* view, float duration);

    static void FlipX(engine::Skeleton* skeleton, bool flip);
    static void FlipY(engine::Skeleton* skeleton, bool flip);
    static engine::Vector2 GetBoneWorldPosition(engine::Skeleton* skeleton, const std::string& boneName);
    // The alpha is held between 0 and 1.
    static void SetSlotAlpha(engine::Skeleton* skeleton, const std::string& slotName, float alpha);
    // Replaces the whole colour, alpha included, so it overrides an earlier SetSlotAlpha.
    static void SetSlotColor(engine::Skeleton* skeleton, const std::string& slotName,
                             const engine::Color& color);
    static void SetSlotAttachment(engine::Skeleton* skeleton, const std::string& slotName,
                                  const std::string& attachmentName);
    static void SetSkin(engine::Skeleton* skeleton, const std::string& skinName);
    // Doesn't remember which skin is on: the caller says so each time through useFirst.
    static void ToggleSkin(engine::Skeleton* skeleton, const std::string& first, const std::string& second,
                           bool useFirst) {
        SetSkin(skeleton, useFirst ? first : second);
    }

    // Each call adds one more listener and hands back no id, so binding the same action twice runs
    // it twice for each event.
    static void BindEvent(View* view, const std::string& eventName, std::function<void()> action);
    // Called for completions on any track; the entry tells which animation it was.
    static void BindComplete(View* view, std::function<void(engine::TrackEntry&)> action);

    // In seconds at normal speed, whatever time scale it is played with.
    static float GetAnimationDuration(const engine::SkeletonData* data, const std::string& animName);
    static bool HasAnimation(const engine::SkeletonData* data, const std::string& animName);
    static std::vector<std::string> GetAnimationNames(const engine::SkeletonData* data);
};

}  // namespace Zantor
