// What players have just received: cards and cash shoot out of a box, one after the other.
#pragma once
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/property/UIReardParam.h"

namespace engine {
class Text;
}  // namespace engine

namespace Zantor {

class RewardItem;

class UIReward : public PanelAbout<UIReardParam> {
public:
    static constexpr double LongestVoice = 6;

    void Bind(engine::Binder& bind) override;
    void OnCreated() override;

protected:
    void Show() override;
    void Hide() override;
    void Replaced(UIReardParam& earlier) override { Answer(earlier); }

private:
    void InitView(const std::vector<RewardData>& rewards);
    void Arrange(const std::vector<RewardData>& rewards);
    engine::Routine PlayRewardItemAnimations(std::size_t count);
    void FlyOutOfTheBox(RewardItem& item);
    bool IsAnyPlaying() const;

    float rewardItemStartDelay = 0.25f, rewardItemAnimationInterval = 0.15f;
    float together = 0, apart = 0;  // between what one player gets, and from there to the next one's
    float widest = 0;
    engine::Ref<engine::SceneObject> rewardItemPrefab, box, gridParent;
    engine::Ref<engine::Text> title;
    std::vector<engine::Ref<RewardItem>> rewardItems;
};

}  // namespace Zantor
