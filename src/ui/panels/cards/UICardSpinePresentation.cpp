#include "ui/panels/cards/UICardSpinePresentation.h"

#include <algorithm>
#include <set>

#include "dice_view/views/MainUIDice3DView.h"
#include "engine/animation/SkeletonGraphic.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/Clock.h"
#include "engine/media/AudioSource.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/Localization.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "game/model/Ring.h"
#include "ui/panels/main_screen/UIMainUI.h"
#include "ui/widgets/SpineAnimTimeline.h"
#include "ui/widgets/UpDownAnim.h"

using engine::Clock;
using engine::Vector2;
using engine::Vector3;

namespace Zantor {

ZANTOR_CLASS(UICardSpinePresentation, "UICardSpinePresentation");

void UICardSpinePresentation::Show(CardType cardType, Action onClose) {
    auto param = std::make_shared<UICardSpinePresentationParam>();
    param->cardType = cardType;
    param->onClose = std::move(onClose);
    GameUIMgr::Instance()->ShowPanel(cardType == CardType::Wish ? WishPanel : "UICardSpinePresentation",
                                     param);
}

void UICardSpinePresentation::ShowRoadblockTrigger(Action onClose) {
    auto param = std::make_shared<UICardSpinePresentationParam>();
    param->cardType = CardType::LuZhang;
    param->isRoadblockTrigger = true;
    param->onClose = std::move(onClose);
    GameUIMgr::Instance()->ShowPanel("UICardSpinePresentation", param);
}

bool UICardSpinePresentation::Supports(CardType cardType) {
    static const std::set<int> supported{1,  2,  3,  4,  5,  6,  7,  8,  10, 12, 20, 24, 27,
                                         28, 30, 31, 33, 35, 37, 38, 39, 40, 43, 47, 50, 54};
    return supported.contains(static_cast<int>(cardType));
}

// What is prepared while the game loads.

UICardSpinePresentation::PrewarmEntry::PrewarmEntry(CardType card, const std::string& skeleton,
                                                    const std::string& sound)
    : Card(card),
      SkeletonPath("Assets/Arts/Animation/Spine/" + skeleton + "_SkeletonData.asset"),
      SoundPath("Assets/Sounds/short/" + sound + ".wav") {}

const std::vector<UICardSpinePresentation::PrewarmEntry>& UICardSpinePresentation::PrewarmEntries() {
    static const std::vector<PrewarmEntry> entries{
        {CardType::DaChe, "airdrop/airdrop", "airdrop"},
        {CardType::WuGui, "wugui/turtle_card", "turtle_card_sfx"},
        {CardType::PlotUp, "up/upgrade_card", "upgrade_card"},
        {CardType::StepDouble, "double/double_card", "double_card"},
        {CardType::RandomChuanSong, "teleport_card/teleport_card", "teleport_card"},
        {CardType::Sprint, "sprint/sprint_card", "sprint_card"},
        {CardType::Magic, "magic/magic", "magic"},
        {CardType::Banana, "banana/banana_card", "banana_card"},
        {CardType::Adventure, "compass/compass", "compass"},
        {CardType::Wish, "wish_card/wish_card", "wish_card"},
    };
    return entries;
}

engine::Routine UICardSpinePresentation::Prewarm(engine::Ref<engine::SceneObject> owner,
                                                 CardPresentationCache* cache) {
    const double began = Clock::RealTime();
    double figures = 0, sounds = 0;
    int ready = 0;
    for (const PrewarmEntry& entry : PrewarmEntries()) {
        const double start = Clock::RealTime();
        const bool cached = cache->contains(entry.Card);
        if (!cached)
            co_await ResourceMgr::Instance()->LoadAsync<engine::SkeletonData>(
                entry.SkeletonPath, owner, [&entry, cache](auto handle) {
                    if (auto data = handle.Result()) (*cache)[entry.Card] = data;
                });
        ready += cache->contains(entry.Card);
        const double loaded = Clock::RealTime();
        co_await SoundMgr::Instance()->PrewarmSound(entry.SoundPath);
        const double heard = Clock::RealTime();
        figures += loaded - start;
        sounds += heard - loaded;
        // A figure is ready as soon as it is loaded.
        engine::LogInfo(
            "[LoadingTiming.Card] cardId={0}, card={1}, asset={2:F3}s, skeleton={3:F3}s, sound={4:F3}s, "
            "skeletonCached={5}",
            static_cast<int>(entry.Card), entry.Card, loaded - start, 0.0, heard - loaded, cached);
    }
    engine::LogInfo(
        "[LoadingTiming.Card] selected={0}, ready={1}, assetTotal={2:F3}s, skeletonTotal={3:F3}s, "
        "soundTotal={4:F3}s, elapsed={5:F3}s",
        PrewarmEntries().size(), ready, figures, 0.0, sounds, Clock::RealTime() - began);
}

// One showing.

void UICardSpinePresentation::Bind(engine::Binder& bind) {
    bind("spine", spine);
    bind.Optional("still", still);
    bind.Optional("presentations", presentations);
}

void UICardSpinePresentation::Show() {
    if (!spine) spine = Object().GetInChildren<engine::SkeletonGraphic>(true);
    if (spine) spine->SetEnabled(false);
    StartRoutine(LoadPresentation());
}

void UICardSpinePresentation::Hide() {
    teleportLights.Stop();
    presentationSound.Stop();
    for (auto& source : std::exchange(eventSoundSources, {})) PresentationSound::GiveBack(source);
    eventSoundOccurrences.clear();
    activePresentation = nullptr;
    track = nullptr;
    if (!spine) return;
    spine->SetEnabled(false);
    spine->SetData(nullptr);
}

engine::Routine UICardSpinePresentation::LoadPresentation() {
    const double start = Clock::RealTime();
    const CardType card = param->cardType;
    const bool trigger = param->isRoadblockTrigger;
    Record record;
    const auto own = std::ranges::find(presentations, card, &Presentation::cardType);
    if (!trigger && own != presentations.end()) {
        record = std::make_shared<Presentation>(*own);
    } else {
        const auto loading = engine::Catalogue::LoadAsync<CardPresentationAsset>(
            CardPresentationAsset::Address(card, trigger));
        co_await loading.Done();
        if (const auto asset = loading.Result()) record = Record(asset, &asset->presentation);
        engine::LogInfo("[CardPresentation] card={0}, trigger={1}, assetLoad={2:F3}s", card, trigger,
                        Clock::RealTime() - start);
    }
    if (record)
        for (const EventSound& sound : record->eventSounds)
            co_await SoundMgr::Instance()->PrewarmSound(sound.clip);
    co_await PreparePresentation(record);
}

std::string UICardSpinePresentation::AnimationOf(const Presentation& record) const {
    return param->cardType == CardType::Follow
               ? GetChaseAnimationName(param->chasingRoleId, param->chasedRoleId)
               : record.GetAnimationName(Localization::Language());
}

engine::Routine UICardSpinePresentation::PreparePresentation(Record record) {
    const double start = Clock::RealTime();
    Data skeleton;
    if (record && !record->skeletonData.empty()) {
        const auto loading = engine::Catalogue::LoadAsync<engine::SkeletonData>(record->skeletonData);
        co_await loading.Done();
        skeleton = loading.Result();
    }
    const std::string animation = record ? AnimationOf(*record) : "";
    if (!skeleton || !skeleton->FindAnimation(animation) || !spine) {
        engine::LogError("[卡牌动画] 缺少 {0} 的展示，继续使用卡牌。", param->cardType);
        co_await PlayPresentation(nullptr);
        co_return;
    }

    const bool rebuilt = SetUp(*record, skeleton);
    activePresentation = record;
    eventSoundOccurrences.clear();
    Start(*record, animation);
    if (param->cardType == CardType::Follow)
        engine::LogInfo("[追赶卡] 使用者={0}，目标={1}，动画={2}", param->chasingRoleId, param->chasedRoleId,
                        animation);
    spine->Advance(0);
    FitToPanel();
    if (still) still->SetActive(false);
    engine::LogInfo("[CardPresentation] card={0}, setup={1:F3}s, rebuild={2}, duration={3:F3}s",
                    param->cardType, Clock::RealTime() - start, rebuilt,
                    skeleton->FindAnimation(animation)->seconds);
    if (!record->soundPath.empty())
        presentationSound.Play(record->soundPath, [this] { return track ? track->TrackTime() : 0; });
    co_await PlayPresentation(record);
}

bool UICardSpinePresentation::SetUp(const Presentation& record, const Data& skeleton) {
    const std::string& skin = record.GetSkinName(Localization::Language());
    const bool anew = spine->Data() != skeleton || !spine->Figure();
    spine->SetStartingAnimation("", false);
    spine->SetStartingSkin(skin);
    spine->SetData(skeleton);
    if (!anew && !skin.empty()) spine->Figure()->SetSkin(skin);

    spine->SetEnabled(true);
    spine->SetTimeScale(1);
    spine->SetUnscaled(false);
    spine->SetFrozen(false);
    spine->Tracks().SetTimeScale(1);
    spine->Tracks().Clear();
    spine->Figure()->SetToSetupPose();
    return anew;
}

void UICardSpinePresentation::Start(const Presentation& record, const std::string& animation) {
    if (!record.followingAnimationStartCues.empty()) {
        try {
            const auto entries =
                SpineAnimTimeline::Play(spine->Tracks(), *spine->Data(), animation,
                                        record.followingAnimations, record.followingAnimationStartCues);
            for (const auto& entry : entries) Listen(entry);
            track = entries.back();
            chained = true;
            return;
        } catch (const std::invalid_argument& error) {
            engine::LogWarning("[卡牌动画] 衔接配置无效，改为顺序播放：{0}", error.what());
        }
    }
    chained = false;
    track = spine->Tracks().Set(0, animation, false);
    Listen(track);
}

void UICardSpinePresentation::PlayNext(const std::string& animation) {
    spine->Tracks().Clear();
    spine->Figure()->SetToSetupPose();
    track = spine->Tracks().Set(0, animation, false);
    Listen(track);
    spine->Advance(0);
}

engine::Routine UICardSpinePresentation::PlayPresentation(Record record) {
    co_await engine::NextFrame();
    if (param->cardType == CardType::RandomChuanSong)
        co_await RevealTeleportCandidates(param->teleportCandidateSquares);

    if (track && !chained)
        for (const std::string& next : record->followingAnimations) {
            co_await engine::Until([this] { return track->IsComplete(); });
            if (spine->Data()->FindAnimation(next))
                PlayNext(next);
            else
                engine::LogError("[卡牌动画] 缺少 {0} 的后续动画 {1}。", param->cardType, next);
        }
    co_await engine::Until([this] {
        return !track ||
               (track->IsComplete() && !presentationSound.IsPlaying() && !RecycleFinishedEventSounds());
    });
    CloseSelf();
}

engine::Routine UICardSpinePresentation::RevealTeleportCandidates(std::vector<int> squares) {
    std::vector<int> targets;
    auto add = [](std::vector<int>& list, int square) {
        if (std::ranges::find(list, square) == list.end()) list.push_back(square);
    };
    for (int square : squares)
        if (square >= 0 && square < Ring::Count) add(targets, square);
    if (targets.empty()) co_return;

    auto& control = *GameControlMgr::Instance();
    const auto player = control.CurPlayerData();
    std::vector<int> candidates;
    for (const auto& plot : control.PlotMgr().PlotDatas()) {
        const PlotItem* square = plot->Config();
        if (!(player && plot->id == player->curPos) && !(square && square->type == PlotType::RandomEvent))
            candidates.push_back(plot->id);
    }
    for (int target : targets) add(candidates, target);
    co_await teleportLights.Play(candidates, targets.front(), targets);
}

// What is heard at the events of the animations.

void UICardSpinePresentation::Listen(const engine::TrackEntryPtr& entry) {
    entry->OnEvent([this](engine::TrackEntry& playing, const engine::SkeletonEvent& event) {
        HandleSpineSound(playing, event);
    });
}

void UICardSpinePresentation::HandleSpineSound(const engine::TrackEntry& entry,
                                               const engine::SkeletonEvent& event) {
    if (!activePresentation || activePresentation->eventSounds.empty() || event.name != "sfx") return;
    const EventSound* sound =
        ResolveEventSound(activePresentation->GetSoundAnimationName(entry.Name()), event);
    if (!sound || sound->clip.empty()) return;
    const auto clip = engine::Catalogue::Load<engine::AudioClip>(sound->clip).Result();
    SoundMgr::Instance()->PlayLoadedSound(clip, sound->volume,
                                          [this](const PresentationSound::Source& source) {
                                              source->SetPitch(1);
                                              eventSoundSources.push_back(source);
                                          });
}

const UICardSpinePresentation::EventSound* UICardSpinePresentation::ResolveEventSound(
    const std::string& animation, const engine::SkeletonEvent& event) {
    const int occurrence =
        eventSoundOccurrences[engine::Format("{0}|{1}|{2}", animation, event.text, event.number)]++;
    const auto found = std::ranges::find_if(activePresentation->eventSounds, [&](const EventSound& sound) {
        return sound.animationName == animation && sound.cue == event.text && sound.index == event.number &&
               sound.occurrence == occurrence;
    });
    return found == activePresentation->eventSounds.end() ? nullptr : &*found;
}

bool UICardSpinePresentation::RecycleFinishedEventSounds() {
    std::erase_if(eventSoundSources, [](const PresentationSound::Source& source) {
        if (source && source->IsPlaying()) return false;
        PresentationSound::GiveBack(source);
        return true;
    });
    return !eventSoundSources.empty();
}

void UICardSpinePresentation::OnLateUpdate() {
    RecycleFinishedEventSounds();
    if (layoutDirty && track) FitToPanel();
}

// Where the figure stands.

void UICardSpinePresentation::FitSpineToPanel(engine::SkeletonGraphic* spine,
                                              const engine::Transform& panel) {
    if (!spine || !spine->Figure()) return;
    const Vector2 room = panel.Size();
    const engine::Rect box = spine->Data()->Box();
    if (room.x <= 0 || room.y <= 0) return;
    spine->SetFits(false);
    engine::Transform& place = spine->GetTransform();
    place.SetPivot({0.5f, 0.5f});
    place.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    place.SetSizeDelta(box.Size());
    const float scale = std::min(room.x / box.width, room.y / box.height);
    place.SetLocalScale(Vector3(scale));
    place.SetAnchoredPosition(-scale * box.Center());
}

// Between the main screen's two dice.
Vector3 UICardSpinePresentation::MiddleOfDice() const {
    const auto* main = GameUIMgr::Instance()->GetPanel<UIMainUI>();
    if (!main || !main->state1_wenHao1 || !main->state1_wenHao2)
        return GetTransform().ToWorld(Vector3(804, -352, 0));  // where the figures expect them
    auto middle = [](engine::SceneObject& die) {
        return MainUIDice3DView::GetSlotCenter(die, die.Get<UpDownAnim>());
    };
    return (middle(*main->state1_wenHao1) + middle(*main->state1_wenHao2)) * 0.5f;
}

// Some shows are tied to the dice. Their figures are drawn so that they stand in the middle all the same.
void UICardSpinePresentation::FitToPanel() {
    layoutDirty = false;
    FitSpineToPanel(spine.Get(), GetTransform());
    const CardType card = param->cardType;
    const bool byPoint = card == CardType::StreetUp || card == CardType::Silence;
    if (!byPoint && card != CardType::PlotUp && card != CardType::QianFangUp &&
        card != CardType::DingShiZhaDan)
        return;
    const Vector3 dice = MiddleOfDice();
    engine::Transform& place = spine->GetTransform();
    Vector2 way;
    if (byPoint) {
        const Vector2 anchor = card == CardType::StreetUp ? Vector2(-1, 141) : Vector2(-220, 84);
        const engine::Transform& parent = place.Object().Parent()->GetTransform();
        way = Vector2(parent.ToLocal(dice) - parent.ToLocal(place.ToWorld(Vector3(anchor, 0))));
    } else {
        way = {GetTransform().ToLocal(dice).x - GetTransform().LocalRect().Center().x, 0};
    }
    place.SetAnchoredPosition(place.AnchoredPosition() + way);
}

std::string UICardSpinePresentation::GetChaseRoleName(int roleId) {
    constexpr const char* names[] = {"frog", "duck", "octopus", "rabbit"};
    return roleId >= 1 && roleId <= 4 ? names[roleId - 1] : "";
}

std::string UICardSpinePresentation::GetChaseAnimationName(int chasingRoleId, int chasedRoleId) {
    const std::string chasing = GetChaseRoleName(chasingRoleId), chased = GetChaseRoleName(chasedRoleId);
    return chasing.empty() || chased.empty() || chasing == chased ? "" : "chase_" + chasing + "_" + chased;
}

}  // namespace Zantor
