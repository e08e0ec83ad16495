// The cards that a player has just lost: they fly off, and he looks after them. They are gone from his hand
// already.
#include "engine/ui/LayoutGroup.h"
#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/SoundMgr.h"
#include "ui/panels/property/UIReardParam.h"
#include "ui/widgets/RewardItem.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

// Two routines run side by side: ShowItems brings in the cards one by one, and CloseAfterTheVoice
// alone decides when the panel ends. The items are kept in loseItems from one showing to the next.
class UILoseCard : public PanelAbout<UIReardParam> {
public:
    static constexpr double LongestVoice = 6;

    void OnBack() override {}
    void Bind(engine::Binder& bind) override {
        bind("roleSpinePlayer", roleSpinePlayer);
        bind("loseItemPrefab", loseItemPrefab);
        bind("gridParent", gridParent);
        bind("rewardItemAnimationInterval", rewardItemAnimationInterval);
        bind("scales", scales);
        bind("distances", distances);
        bind("tilts", tilts);
    }
    // The prefab serves only as a pattern for clones and as the measure of their width, so it
    // stays hidden itself.
    void OnCreated() override { loseItemPrefab->SetActive(false); }

protected:
    void Show() override {
        const auto& loseDatas = param->rewardDatas;
        // An empty loss must end here: front() needs an element, and the subtractions of 1 from
        // the count further down would wrap round at zero.
        if (loseDatas.empty()) return CloseSelf();
        roleSpinePlayer->SetPlayerData(loseDatas.front().player);
        Arrange(loseDatas.size());
        for (std::size_t i = 0; i < loseDatas.size(); ++i) loseItems[i]->Init(loseDatas[i]);
        StartRoutine(ShowItems());
        StartRoutine(CloseAfterTheVoice());
    }
    void Hide() override {
        for (auto& item : loseItems) item->StopAnim();
    }

private:
    // The more cards, the smaller. Those that are not needed wait for a larger loss.
    void Arrange(std::size_t count) {
        // Clones are made only for what is lacking, and each keeps the tilt of its place. The
        // tilts repeat: with three of them, the fourth card takes the first again. The list must
        // not be empty.
        while (loseItems.size() < count) {
            engine::SceneObject& made = Object().GetScene().Clone(*loseItemPrefab, &gridParent->Object());
            made.FindBelow("hangs")->GetTransform().SetLocalAngle(tilts[loseItems.size() % tilts.size()]);
            loseItems.push_back(&made.GetOrAdd<RewardItem>());
        }
        for (std::size_t i = 0; i < loseItems.size(); ++i) loseItems[i]->Object().SetActive(i < count);
        // Picks the entry for this number of cards, and the last one for any larger number: with 3
        // scales, 1 card uses index 0 and 5 cards use index 2. It needs at least one scale, and a
        // distance for each scale.
        const std::size_t look = std::min(count, scales.size()) - 1;
        gridParent->GetTransform().SetLocalScale(engine::Vector3(scales[look]));
        const float width = loseItemPrefab->GetTransform().Size().x;
        // The distance is meant from card to card after scaling, while the spacing is the gap
        // before scaling. For distance 200, scale 0.5 and width 300 the gap is 400 - 300 = 100,
        // and (300 + 100) * 0.5 gives 200 again. A negative gap makes the cards overlap.
        gridParent->SetSpacing(distances[look] / scales[look] - width);
    }

    engine::Routine ShowItems() {
        for (std::size_t i = 0; i < param->rewardDatas.size(); ++i) {
            // The first card comes at once. An interval of zero or less brings in all of them
            // without a pause.
            if (i > 0 && rewardItemAnimationInterval > 0)
                co_await engine::Seconds(rewardItemAnimationInterval);
            loseItems[i]->PlayAnim();
        }
    }
    engine::Routine CloseAfterTheVoice() {
        co_await VoiceEnd(LongestVoice, [](Action heard) {
            SoundMgr::Instance()->PlaySystemVoice(SystemVoice::Failed, std::move(heard));
        });
        // After the voice there is a further second, plus one interval for each card after the
        // first: 4 cards at 0.15 give 1.45 seconds.
        co_await engine::Seconds(1 + rewardItemAnimationInterval * (param->rewardDatas.size() - 1));
        CloseSelf();
    }

    engine::Ref<RoleSpinePlayer> roleSpinePlayer;
    engine::Ref<engine::SceneObject> loseItemPrefab;
    engine::Ref<engine::HorizontalLayoutGroup> gridParent;
    float rewardItemAnimationInterval = 0.15f;
    std::vector<float> scales, distances, tilts;  // by the number of cards; of one card after the other
    std::vector<engine::Ref<RewardItem>> loseItems;
};
ZANTOR_CLASS(UILoseCard, "UILoseCard");

}  // namespace Zantor
