// The bank of the first square pays whoever passes it: his salary, what he had invested, and cards.
#pragma once
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/property/UIPassStartParams.h"

namespace Zantor {

class RewardItem;

class UIPassStart : public PanelAbout<UIPassStartParams> {
public:
    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Hide() override;
    void Replaced(UIPassStartParams& earlier) override { Answer(earlier); }
    std::shared_ptr<UIPassStartParams> Otherwise() override;

private:
    void UpdateText();
    engine::Routine PlayRewardItemAnimations();
    std::vector<RewardItem*> Shown() const;

    float rewardItemStartDelay = 0.25f, rewardItemAnimationInterval = 0.2f;
    engine::Ref<RewardItem> cashReward, cardReward, cardReward2;
};

}  // namespace Zantor
