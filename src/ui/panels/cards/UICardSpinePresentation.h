// Shows what a card does: its figure plays, with its sounds, and the card's effect goes on when all of it has
// ended. Who plays what stands in the card's record; without one, or without its figure, the effect goes on
// at once.
//
// The wish card has a panel object of its own, so that the card it brings can show itself over it.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/animation/SkeletonTracks.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/PanelFrame.h"
#include "led/sequences/AdventureBoardLights.h"
#include "ui/panels/cards/CardPresentation.h"
#include "ui/panels/cards/PresentationSound.h"
#include "ui/panels/cards/UICardSpinePresentationParam.h"

namespace engine {
class SkeletonGraphic;
}

namespace Zantor {

class UICardSpinePresentation : public PanelAbout<UICardSpinePresentationParam> {
public:
    static constexpr const char* WishPanel = "UIWishCardPresentation";

    using Presentation = CardPresentation;
    using EventSound = CardEventSound;

    static void Show(CardType cardType, Action onClose);
    static void ShowRoadblockTrigger(Action onClose);
    // Whether the card has a presentation, and so needs no other.
    static bool Supports(CardType cardType);

    // What is shown often is prepared while the game loads. The owner keeps it.
    struct PrewarmEntry {
        CardType Card;
        std::string SkeletonPath, SoundPath;
        PrewarmEntry(CardType card, const std::string& skeleton, const std::string& sound);
    };
    static const std::vector<PrewarmEntry>& PrewarmEntries();
    static engine::Routine Prewarm(engine::Ref<engine::SceneObject> owner, CardPresentationCache* cache);

    // Empty for roles that don't exist, or the same twice.
    static std::string GetChaseRoleName(int roleId);
    static std::string GetChaseAnimationName(int chasingRoleId, int chasedRoleId);
    // Into the middle of the panel, as large as it goes.
    static void FitSpineToPanel(engine::SkeletonGraphic* spine, const engine::Transform& panel);

    void StopTeleportLights() { teleportLights.Stop(); }

    void Bind(engine::Binder& bind) override;
    void OnBack() override {}
    void OnRectChanged() override { layoutDirty = true; }
    void OnLateUpdate() override;

protected:
    void Show() override;
    void Hide() override;

private:
    using Record = std::shared_ptr<const Presentation>;
    using Data = std::shared_ptr<engine::SkeletonData>;

    engine::Routine LoadPresentation();
    engine::Routine PreparePresentation(Record record);
    engine::Routine PlayPresentation(Record record);
    engine::Routine RevealTeleportCandidates(std::vector<int> squares);

    std::string AnimationOf(const Presentation& record) const;
    bool SetUp(const Presentation& record, const Data& skeleton);  // whether the figure had to be built anew
    void Start(const Presentation& record, const std::string& animation);
    void PlayNext(const std::string& animation);
    void Listen(const engine::TrackEntryPtr& entry);
    engine::Vector3 MiddleOfDice() const;  // in the world
    void FitToPanel();

    void HandleSpineSound(const engine::TrackEntry& entry, const engine::SkeletonEvent& event);
    const EventSound* ResolveEventSound(const std::string& animation, const engine::SkeletonEvent& event);
    bool RecycleFinishedEventSounds();  // whether any is left

    engine::Ref<engine::SkeletonGraphic> spine;
    engine::Ref<engine::SceneObject> still;  // the empty stage, until the show begins
    std::vector<Presentation> presentations;
    engine::TrackEntryPtr track;  // of the animation that was started last
    PresentationSound presentationSound;
    Record activePresentation;
    std::map<std::string, int> eventSoundOccurrences;
    std::vector<PresentationSound::Source> eventSoundSources;
    bool chained = false;  // all animations run over each other already
    bool layoutDirty = false;
    AdventureBoardLights teleportLights;
};

}  // namespace Zantor
