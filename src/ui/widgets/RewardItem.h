// One line of what a player won or lost: a card, or cash. It stays hidden until its panel lets it appear:
//
//     item->Init(reward);
//     item->PlayAnim();
//
// The piece of the same name shows it as a card. Other templates may have an Animator with the state
// "RewardItem", which starts from scale 0.
#pragma once
#include "engine/scene/Component.h"
#include "game/model/PanelRecords.h"

namespace engine {
class Image;
class SceneObject;
class Text;
}  // namespace engine

namespace Zantor {

class RewardItem : public engine::Component {
public:
    static constexpr const char* AnimationState = "RewardItem";

    void Init(const RewardData& data);
    // The sound comes once for each Init. A panel may want the same for every line, whatever it is.
    void PlayAnim(bool playGetCardForEveryReward = false);
    void StopAnim();
    bool IsAnimationPlaying() const;

    void Bind(engine::Binder& bind) override;

private:
    void ShowCard(int cardId);
    void PlaySound(bool playGetCardForEveryReward);

    engine::Ref<engine::Image> roleIcon, cardIcon;
    engine::Ref<engine::SceneObject> cashGo, investTips, cardFullGo;
    engine::Ref<engine::Text> cashCount, name;
    RewardData _rewardData;
    bool _appearanceSoundPlayed = true;
};

}  // namespace Zantor
