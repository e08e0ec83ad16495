/*
 * Wraps common calls on a figure's view, skeleton and data, with the checks for null done here.
 * The play calls first have the view make its figure, then work on track 0, so a new one replaces
 * what an earlier one put there. Changes to the look go straight to the skeleton, and questions
 * about animations need only the data. Nothing is stored here between calls.
 */
#include "ui/widgets/SpineUtil.h"

#include <algorithm>

#include "engine/animation/SkeletonGraphic.h"

namespace Zantor {

SpineUtil::Entry SpineUtil::PlayOnce(View* view, const std::string& animName,
                                     std::function<void()> onComplete, float timeScale) {
    if (!view || !view->Initialize()) return nullptr;
    Entry entry = view->Tracks().Set(0, animName, false);
    if (!entry) return nullptr;
    entry->SetTimeScale(timeScale);
    // Hangs on this entry alone, so it isn't called for other animations, unlike an action given
    // to BindComplete.
    if (onComplete) entry->OnComplete([onComplete = std::move(onComplete)](auto&) { onComplete(); });
    return entry;
}

SpineUtil::Entry SpineUtil::PlayLoop(View* view, const std::string& animName, float timeScale) {
    if (!view || !view->Initialize()) return nullptr;
    const Entry entry = view->Tracks().Set(0, animName, true);
    if (entry) entry->SetTimeScale(timeScale);
    return entry;
}

// For three names the first is set, the second queued and the third queued as a loop. A single
// name is set as a loop at once, and an empty list leaves the track as it is.
void SpineUtil::PlaySequence(View* view, const std::vector<std::string>& animNames) {
    if (!view || !view->Initialize()) return;
    for (std::size_t i = 0; i < animNames.size(); ++i) {
        const bool loops = i + 1 == animNames.size();
        i == 0 ? view->Tracks().Set(0, animNames[i], loops) : view->Tracks().Queue(0, animNames[i], loops);
    }
}

void SpineUtil::SetMix(View* view, const std::string& from, const std::string& to, float duration) {
    if (view) view->Tracks().SetMix(from, to, duration);
}
void SpineUtil::SetDefaultMix(View* view, float duration) {
    if (view) view->Tracks().SetDefaultMix(duration);
}

// Sets the direction rather than toggling it: true twice is still flipped. The other axis keeps
// its value.
void SpineUtil::FlipX(engine::Skeleton* skeleton, bool flip) {
    if (skeleton) skeleton->SetFlip({flip ? -1 : 1, skeleton->Flip().y});
}
void SpineUtil::FlipY(engine::Skeleton* skeleton, bool flip) {
    if (skeleton) skeleton->SetFlip({skeleton->Flip().x, flip ? -1 : 1});
}

// Gives (0, 0) for an unknown bone as well, which a caller can't tell from a bone that is really
// there.
engine::Vector2 SpineUtil::GetBoneWorldPosition(engine::Skeleton* skeleton, const std::string& boneName) {
    const int part = skeleton ? skeleton->Data().FindPart(boneName) : -1;
    return part < 0 ? engine::Vector2(0, 0) : skeleton->PlaceOf(part);
}

// Changes only the alpha and leaves the rest of the colour; 1.5 becomes 1. An unknown slot is
// passed over.
void SpineUtil::SetSlotAlpha(engine::Skeleton* skeleton, const std::string& slotName, float alpha) {
    const int part = skeleton ? skeleton->Data().FindPart(slotName) : -1;
    if (part >= 0) skeleton->Change(part).color.a = std::clamp(alpha, 0.0f, 1.0f);
}
void SpineUtil::SetSlotColor(engine::Skeleton* skeleton, const std::string& slotName,
                             const engine::Color& color) {
    if (skeleton) skeleton->SetColor(slotName, color);
}
void SpineUtil::SetSlotAttachment(engine::Skeleton* skeleton, const std::string& slotName,
                                  const std::string& attachmentName) {
    if (skeleton) skeleton->SetPicture(slotName, attachmentName);
}
void SpineUtil::SetSkin(engine::Skeleton* skeleton, const std::string& skinName) {
    // The pictures are reset only if the skin was accepted. This puts back what SetSlotAttachment
    // chose, so call that after SetSkin.
    if (skeleton && skeleton->SetSkin(skinName)) skeleton->SetPicturesToSetup();
}

void SpineUtil::BindEvent(View* view, const std::string& eventName, std::function<void()> action) {
    if (!view || !action) return;
    // The listener outlives this call, so it holds copies of the name and the action. It hears the
    // events of every track and picks them by name, not by text as SpineAnimTimeline does.
    view->Tracks().OnEvent(
        [eventName, action = std::move(action)](auto&, const engine::SkeletonEvent& event) {
            if (event.name == eventName) action();
        });
}
void SpineUtil::BindComplete(View* view, std::function<void(engine::TrackEntry&)> action) {
    if (view && action) view->Tracks().OnComplete(std::move(action));
}

// 0 may also mean that the data or the animation is missing; HasAnimation tells the difference.
float SpineUtil::GetAnimationDuration(const engine::SkeletonData* data, const std::string& animName) {
    const auto* animation = data ? data->FindAnimation(animName) : nullptr;
    return animation ? animation->seconds : 0;
}
bool SpineUtil::HasAnimation(const engine::SkeletonData* data, const std::string& animName) {
    return data && data->FindAnimation(animName);
}
std::vector<std::string> SpineUtil::GetAnimationNames(const engine::SkeletonData* data) {
    std::vector<std::string> names;
    if (data)
        for (auto& animation : data->Animations()) names.push_back(animation.name);
    return names;
}

}  // namespace Zantor
