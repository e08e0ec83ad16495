#include "ui/panels/property/UIPassStart.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "ui/panels/property/PassStartRules.h"
#include "ui/widgets/RewardItem.h"

namespace Zantor {

ZANTOR_CLASS(UIPassStart, "UIPassStart");

void UIPassStart::Bind(engine::Binder& bind) {
    bind("rewardItemStartDelay", rewardItemStartDelay);
    bind("rewardItemAnimationInterval", rewardItemAnimationInterval);
    bind("cashReward", cashReward);
    bind("cardReward", cardReward);
    bind("cardReward2", cardReward2);
}

std::shared_ptr<UIPassStartParams> UIPassStart::Otherwise() {
    auto first = std::make_shared<UIPassStartParams>();
    first->passStartRewardCount = 1;
    return first;
}

void UIPassStart::Show() {
    SoundMgr::Instance()->PlaySystemVoice(param->enableExtraStartReward ? SystemVoice::ReachStart
                                                                        : SystemVoice::PassStart);
    UpdateText();
    StartRoutine(PlayRewardItemAnimations());
}

// He has it all from the first moment. What is more than two cards has no place to be shown.
void UIPassStart::UpdateText() {
    for (auto& item : {cashReward, cardReward, cardReward2}) item->Object().SetActive(false);
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    if (!player) return;
    for (const RewardData& reward : PassStartRules::GiveReward(player, param->passStartRewardCount)) {
        RewardItem* item = nullptr;
        if (reward.rewardId == 0)
            item = cashReward.Get();
        else if (!cardReward->Object().IsActiveSelf())
            item = cardReward.Get();
        else if (!cardReward2->Object().IsActiveSelf())
            item = cardReward2.Get();
        if (!item) continue;
        item->Object().SetActive(true);
        item->Init(reward);
    }
}

std::vector<RewardItem*> UIPassStart::Shown() const {
    std::vector<RewardItem*> items;
    for (auto& item : {cashReward, cardReward, cardReward2})
        if (item->Object().IsActiveInHierarchy()) items.push_back(item.Get());
    return items;
}

engine::Routine UIPassStart::PlayRewardItemAnimations() {
    const double start = engine::Clock::UnscaledTime();
    co_await engine::RealSeconds(rewardItemStartDelay);
    for (RewardItem* item : Shown()) {
        item->PlayAnim(true);
        co_await engine::RealSeconds(rewardItemAnimationInterval);
    }
    co_await StateEnd("UIPassStart");
    co_await engine::Until([this] {
        return std::ranges::none_of(Shown(), [](auto* item) { return item->IsAnimationPlaying(); });
    });
    co_await engine::RealSeconds(std::max(1.0, 3 - (engine::Clock::UnscaledTime() - start)));
    CloseSelf();
}

void UIPassStart::Hide() {
    for (auto& item : {cashReward, cardReward, cardReward2}) item->StopAnim();
}

}  // namespace Zantor
