// Shows a player's figure and plays its moods. It stands beside a Skeleton, and fetches the figure of the
// player's role by itself:
//
//     <Skeleton.RoleSpinePlayer name="role" at="1309 352" size="427 493"/>
//
//     role->SetPlayerData(player);                                      // idle
//     role->SetPlayerData(player, RoleSpineAnimation::Happy2);
//     role->Play(RoleSpineAnimation::Sad);
//     role->Play("eyes_wide", true, 1, 1);                              // another face, laid over the mood
//
// Every face is an animation of its own: eyes_plead, _wide, _cross, _glad, _shut, _closed, _dizzy, _sad;
// mouth_wave, _gasp, _grit; tear; and arms_hold, which hold on to something, without hands.
//
// A role that can't be loaded leaves the figure as it was. An animation that the figure lacks is played as
// "idle".
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/animation/SkeletonTracks.h"
#include "engine/assets/AssetHandle.h"
#include "engine/scene/Component.h"
#include "ui/widgets/RoleSpineAnimation.h"

namespace engine {
class SkeletonData;
class SkeletonGraphic;
}  // namespace engine

namespace Zantor {

struct PlayerData;

class RoleSpinePlayer : public engine::Component {
public:
    using Entry = engine::TrackEntryPtr;
    static constexpr const char* AssetPathFormat = "Assets/Arts/Animation/Spine/Role/{0}/spineAnim.asset";

    RoleSpineAnimation defaultAnimation = RoleSpineAnimation::Idle;
    bool playDefaultOnBind = true;

    // False when there is no such player, or his figure can't be shown; then everything stays as it was.
    bool SetPlayerData(std::shared_ptr<PlayerData> player) {
        return SetPlayerData(std::move(player), defaultAnimation, playDefaultOnBind);
    }
    bool SetPlayerData(std::shared_ptr<PlayerData> player, RoleSpineAnimation initial, bool play = true);
    const std::shared_ptr<Zantor::PlayerData>& PlayerData() const { return player_; }

    // From the drawn pose, also when the figure was hidden. Without a loop flag the mood decides.
    Entry Play(RoleSpineAnimation animation, float timeScale = 1, int track = 0);
    Entry Play(RoleSpineAnimation animation, bool loop, float timeScale = 1, int track = 0);
    Entry Play(const std::string& animation, bool loop, float timeScale = 1, int track = 0);
    // Behind the current one.
    Entry Queue(RoleSpineAnimation animation, bool loop, float delay = 0, int track = 0);
    Entry Queue(const std::string& animation, bool loop, float delay = 0, int track = 0);

    void Stop(int track = 0);
    void StopAll();
    void Pause() { Resume(0); }
    void Resume(float timeScale = 1);

    bool IsLoaded() const;
    bool HasAnimation(RoleSpineAnimation animation) const;
    bool HasAnimation(const std::string& animation) const;
    std::vector<std::string> GetAnimationNames() const;
    std::string CurrentAnimationName() const;  // on track 0; empty for none
    engine::SkeletonGraphic* View() const { return view_.Get(); }

    // Empty without a role or an icon.
    static std::string GetAssetPath(const Zantor::PlayerData& player);
    static std::string GetAssetPath(const std::string& roleIcon);
    static std::string GetAnimationName(RoleSpineAnimation animation);
    static bool IsLoopAnimation(RoleSpineAnimation animation);
    // What makes all four look equally tall side by side.
    static float EvenScale(int roleId);

    void Bind(engine::Binder& bind) override;
    void OnCreated() override;
    void OnDestroyed() override { ReleaseAsset(); }

private:
    bool LoadRoleAsset(const std::string& icon);
    void ReleaseAsset();
    std::string TryResolveAnimation(const std::string& name) const;  // empty: nothing can be played
    void ShowDrawnPose();

    engine::Ref<engine::SkeletonGraphic> view_;
    engine::AssetHandle<engine::SkeletonData> _assetHandle;
    std::string _loadedRoleIcon;
    std::shared_ptr<Zantor::PlayerData> player_;
};

}  // namespace Zantor
