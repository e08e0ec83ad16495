#include "ui/panels/property/UIReward.h"

#include <algorithm>

#include "engine/animation/Tween.h"
#include "engine/ui/Text.h"
#include "foundation/sound/SoundMgr.h"
#include "ui/panels/property/RewardRules.h"
#include "ui/widgets/RewardItem.h"

namespace Zantor {

ZANTOR_CLASS(UIReward, "UIReward");

namespace {

bool IsBlank(const std::string& text) {
    return text.find_first_not_of(" \t\r\n") == std::string::npos;
}

}  // namespace

void UIReward::Bind(engine::Binder& bind) {
    bind("rewardItemStartDelay", rewardItemStartDelay);
    bind("rewardItemAnimationInterval", rewardItemAnimationInterval);
    bind("rewardItemPrefab", rewardItemPrefab);
    bind("together", together);
    bind("apart", apart);
    bind("widest", widest);
    bind("box", box);
    bind("gridParent", gridParent);
    bind("title", title);
}

void UIReward::OnCreated() {
    rewardItemPrefab->SetActive(false);
}

void UIReward::Show() {
    const std::vector<RewardData> rewards = RewardRules::GetShownRewards(param->rewardDatas);
    if (rewards.empty()) return CloseSelf();
    InitView(rewards);
    StartRoutine(PlayRewardItemAnimations(rewards.size()));
}

void UIReward::InitView(const std::vector<RewardData>& rewards) {
    if (!IsBlank(param->title)) title->SetText(param->title);
    while (rewardItems.size() < rewards.size())
        rewardItems.push_back(
            Object().GetScene().Clone(*rewardItemPrefab, gridParent.Get()).Get<RewardItem>());
    for (std::size_t i = 0; i < rewardItems.size(); ++i) {
        rewardItems[i]->Object().SetActive(i < rewards.size());
        if (i < rewards.size()) rewardItems[i]->Init(rewards[i]);
    }
    Arrange(rewards);
}

// One row, in which lies together what one player gets.
void UIReward::Arrange(const std::vector<RewardData>& rewards) {
    const float width = rewardItems[0]->GetTransform().Size().x;
    std::vector<float> places{0};
    for (std::size_t i = 1; i < rewards.size(); ++i)
        places.push_back(places.back() + width +
                         (rewards[i].player == rewards[i - 1].player ? together : apart));
    for (std::size_t i = 0; i < rewards.size(); ++i) {
        engine::Transform& place = rewardItems[i]->GetTransform();
        place.SetAnchoredPosition({places[i] - places.back() / 2, place.AnchoredPosition().y});
    }
    gridParent->GetTransform().SetLocalScale(
        engine::Vector3(std::min(1.f, widest / (places.back() + width))));
}

// In real time, so that it also ends while the game stands still.
engine::Routine UIReward::PlayRewardItemAnimations(std::size_t count) {
    const auto voice = StartRoutine(VoiceEnd(LongestVoice, [](Action heard) {
        SoundMgr::Instance()->PlaySystemVoice(SystemVoice::Success, std::move(heard));
    }));
    co_await engine::RealSeconds(rewardItemStartDelay);
    for (std::size_t i = 0; i < count; ++i) {
        if (i > 0) co_await engine::RealSeconds(rewardItemAnimationInterval);
        rewardItems[i]->PlayAnim();
        FlyOutOfTheBox(*rewardItems[i]);
    }
    co_await StateEnd("UIReward");
    co_await engine::Until([this] { return !IsAnyPlaying(); });
    co_await voice;
    co_await engine::RealSeconds(param->displayDurationSeconds < 0 ? 1 : param->displayDurationSeconds);
    CloseSelf();
}

void UIReward::FlyOutOfTheBox(RewardItem& item) {
    engine::Transform& place = item.GetTransform();
    const engine::Vector3 target = place.Position();
    place.SetPosition(box->GetTransform().Position());
    engine::Tween::Move(place, target, 0.4).SetEase(engine::Ease::OutBack).SetUnscaled();
}

bool UIReward::IsAnyPlaying() const {
    return std::ranges::any_of(rewardItems, [](auto& item) { return item->IsAnimationPlaying(); });
}

void UIReward::Hide() {
    for (auto& item : rewardItems) item->StopAnim();
}

}  // namespace Zantor
