#include "ui/widgets/RoleSpinePlayer.h"

#include "engine/animation/SkeletonGraphic.h"
#include "engine/core/Format.h"
#include "engine/core/Log.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/config/ConfigRecords.h"
#include "game/model/PlayerData.h"

namespace Zantor {

ZANTOR_CLASS(RoleSpinePlayer, "RoleSpinePlayer");

namespace {

struct Mood {
    const char* name;
    bool loops;
};
constexpr Mood Moods[] = {{"idle", true}, {"move", true}, {"happy", false}, {"happy2", true}, {"sad", false}};

const Mood* MoodOf(RoleSpineAnimation animation) {
    const auto number = static_cast<std::size_t>(animation);
    return number < std::size(Moods) ? &Moods[number] : nullptr;
}

}  // namespace

std::string RoleSpinePlayer::GetAssetPath(const Zantor::PlayerData& player) {
    const RoleItem* role = player.RoleConfig();
    return role ? GetAssetPath(role->icon) : "";
}
std::string RoleSpinePlayer::GetAssetPath(const std::string& roleIcon) {
    return roleIcon.empty() ? "" : engine::Format(AssetPathFormat, roleIcon);
}
std::string RoleSpinePlayer::GetAnimationName(RoleSpineAnimation animation) {
    const Mood* mood = MoodOf(animation);
    return mood ? mood->name : "";
}
bool RoleSpinePlayer::IsLoopAnimation(RoleSpineAnimation animation) {
    const Mood* mood = MoodOf(animation);
    return mood && mood->loops;
}

bool RoleSpinePlayer::SetPlayerData(std::shared_ptr<Zantor::PlayerData> player, RoleSpineAnimation initial,
                                    bool play) {
    const RoleItem* role = player ? player->RoleConfig() : nullptr;
    if (!role) {
        engine::LogWarning("[RoleSpinePlayer] PlayerData or role config is missing.");
        return false;
    }
    if (!view_) view_ = Object().Get<engine::SkeletonGraphic>();
    if (!view_) {
        engine::LogError("[RoleSpinePlayer] {0} has no skeleton view.", Object().Name());
        return false;
    }
    if (role->icon.empty()) {
        engine::LogWarning("[RoleSpinePlayer] Role icon is empty.");
        return false;
    }
    if ((!IsLoaded() || _loadedRoleIcon != role->icon) && !LoadRoleAsset(role->icon)) return false;
    player_ = std::move(player);
    if (play) Play(initial);
    return true;
}

bool RoleSpinePlayer::LoadRoleAsset(const std::string& icon) {
    const std::string address = GetAssetPath(icon);
    auto handle = ResourceMgr::Instance()->LoadSync<engine::SkeletonData>(address);
    if (!handle.Succeeded()) {
        handle.Release();
        engine::LogError("[RoleSpinePlayer] Failed to load role Spine asset: {0}", address);
        return false;
    }
    ReleaseAsset();
    _assetHandle = handle;
    _loadedRoleIcon = icon;
    view_->SetData(handle.Result());
    if (view_->Initialize()) return true;
    engine::LogError("[RoleSpinePlayer] Failed to initialize role Spine asset: {0}", address);
    ReleaseAsset();
    return false;
}

void RoleSpinePlayer::ReleaseAsset() {
    _loadedRoleIcon.clear();
    std::exchange(_assetHandle, {}).Release();
}

std::string RoleSpinePlayer::TryResolveAnimation(const std::string& name) const {
    if (!IsLoaded()) {
        engine::LogWarning("[RoleSpinePlayer] Bind a PlayerData before playing.");
        return "";
    }
    if (HasAnimation(name)) return name;
    if (name != "idle" && HasAnimation("idle")) {
        engine::LogWarning("[RoleSpinePlayer] Animation '{0}' does not exist; playing 'idle'.", name);
        return "idle";
    }
    engine::LogWarning("[RoleSpinePlayer] Animation '{0}' does not exist.", name);
    return "";
}

RoleSpinePlayer::Entry RoleSpinePlayer::Play(RoleSpineAnimation animation, float timeScale, int track) {
    return Play(animation, IsLoopAnimation(animation), timeScale, track);
}
RoleSpinePlayer::Entry RoleSpinePlayer::Play(RoleSpineAnimation animation, bool loop, float timeScale,
                                             int track) {
    return MoodOf(animation) ? Play(GetAnimationName(animation), loop, timeScale, track) : nullptr;
}
RoleSpinePlayer::Entry RoleSpinePlayer::Play(const std::string& animation, bool loop, float timeScale,
                                             int track) {
    const std::string name = TryResolveAnimation(animation);
    if (name.empty()) return nullptr;
    view_->Object().SetActive(true);
    Stop(track);
    Entry entry = view_->Tracks().Set(track, name, loop);
    if (entry) entry->SetTimeScale(std::max(timeScale, 0.0f));
    return entry;
}

RoleSpinePlayer::Entry RoleSpinePlayer::Queue(RoleSpineAnimation animation, bool loop, float delay,
                                              int track) {
    return MoodOf(animation) ? Queue(GetAnimationName(animation), loop, delay, track) : nullptr;
}
RoleSpinePlayer::Entry RoleSpinePlayer::Queue(const std::string& animation, bool loop, float delay,
                                              int track) {
    const std::string name = TryResolveAnimation(animation);
    return name.empty() ? nullptr : view_->Tracks().Queue(track, name, loop, delay);
}

void RoleSpinePlayer::Stop(int track) {
    if (!IsLoaded()) return;
    view_->Tracks().Clear(track);
    ShowDrawnPose();
}
void RoleSpinePlayer::StopAll() {
    if (!IsLoaded()) return;
    view_->Tracks().Clear();
    ShowDrawnPose();
}
void RoleSpinePlayer::ShowDrawnPose() {
    view_->Figure()->SetToSetupPose();
    view_->Advance(0);
}
void RoleSpinePlayer::Resume(float timeScale) {
    if (IsLoaded()) view_->Tracks().SetTimeScale(std::max(timeScale, 0.0f));
}

bool RoleSpinePlayer::IsLoaded() const {
    return view_ && view_->Data() && view_->Figure();
}
bool RoleSpinePlayer::HasAnimation(RoleSpineAnimation animation) const {
    return HasAnimation(GetAnimationName(animation));
}
bool RoleSpinePlayer::HasAnimation(const std::string& animation) const {
    return IsLoaded() && !animation.empty() && view_->Data()->FindAnimation(animation);
}
std::vector<std::string> RoleSpinePlayer::GetAnimationNames() const {
    std::vector<std::string> names;
    if (IsLoaded())
        for (auto& animation : view_->Data()->Animations()) names.push_back(animation.name);
    return names;
}
std::string RoleSpinePlayer::CurrentAnimationName() const {
    const Entry entry = IsLoaded() ? view_->Tracks().Current(0) : nullptr;
    return entry ? entry->Animation().name : "";
}

void RoleSpinePlayer::OnCreated() {
    if (!view_) view_ = Object().Get<engine::SkeletonGraphic>();
}

void RoleSpinePlayer::Bind(engine::Binder& bind) {
    bind.Optional("view", view_);
    bind("defaultAnimation", defaultAnimation);
    bind("playDefaultOnBind", playDefaultOnBind);
}

float RoleSpinePlayer::EvenScale(int roleId) {
    return roleId == RoleId::JumpFrog ? 0.94f : roleId == RoleId::CrazyOctopus ? 0.87f : 1;
}

}  // namespace Zantor
