#include "ui/widgets/RewardItem.h"

#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/Localization.h"
#include "foundation/sound/SoundMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/PlayerData.h"
#include "ui/effects/UIHackerRabbitCardEffect.h"
#include "ui/effects/UIUltimateCardSpine.h"
#include "ui/widgets/ItemAppearance.h"

namespace Zantor {
namespace {

ZANTOR_CLASS(RewardItem, "RewardItem");

void Show(const engine::Ref<engine::SceneObject>& object, bool shown) {
    if (object) object->SetActive(shown);
}

}  // namespace

void RewardItem::Bind(engine::Binder& bind) {
    bind.Optional("roleIcon", roleIcon);
    bind.Optional("cardIcon", cardIcon);
    bind.Optional("cashGo", cashGo);
    bind.Optional("investTips", investTips);
    bind.Optional("cashCount", cashCount);
    bind.Optional("name", name);
    bind.Optional("cardFullGo", cardFullGo);
}

void RewardItem::Init(const RewardData& data) {
    _rewardData = data;
    _appearanceSoundPlayed = false;
    GetTransform().SetLocalScale({0, 0, 0});
    StopAnim();

    const bool isCard = data.rewardId != 0;
    const RoleItem* role = data.player && !data.isLose ? data.player->RoleConfig() : nullptr;
    if (roleIcon) {
        if (role)
            ResourceMgr::Instance()->SetSpriteSync("Assets/Arts/UI/common/role_" + role->icon + "_peek.png",
                                                   roleIcon, &Object());
        roleIcon->Object().SetActive(role != nullptr);
    }
    if (cardIcon) cardIcon->Object().SetActive(isCard);
    Show(cashGo, !isCard);
    Show(investTips, !isCard && data.passStartInvest);
    Show(cardFullGo, isCard && data.cardFull);
    if (isCard) return ShowCard(data.rewardId);
    if (cashCount) cashCount->SetText(std::to_string(data.count));
    if (name)
        name->SetText(data.cashTips.empty() ? Localization::GetText("RewardItem.text01") : data.cashTips);
}

void RewardItem::ShowCard(int cardId) {
    const CardItem* card = ConfigMgr::Instance()->GetCardItem(cardId);
    if (name) name->SetText(card ? card->LocalizedName() : "");
    if (!cardIcon) return;
    ResourceMgr::Instance()->SetSpriteSync(GameUtil::GetCardIconPathById(cardId), cardIcon, &Object());
    UIHackerRabbitCardEffect::Sync(cardIcon.Get());
    UIUltimateCardSpine::Sync(cardIcon.Get());
}

void RewardItem::PlayAnim(bool playGetCardForEveryReward) {
    if (!std::exchange(_appearanceSoundPlayed, true)) PlaySound(playGetCardForEveryReward);
    if (!ItemAppearance::Play(*this, AnimationState)) GetTransform().SetLocalScale({1, 1, 1});
}

void RewardItem::PlaySound(bool playGetCardForEveryReward) {
    auto& sounds = *SoundMgr::Instance();
    const bool isCard = _rewardData.rewardId != 0 && !_rewardData.isLose;
    if (playGetCardForEveryReward || (isCard && !_rewardData.cardFull))
        sounds.PlayShortSound(ShortSound::GetCard);
    if (isCard && _rewardData.cardFull) sounds.PlaySystemVoice(SystemVoice::CardFill);
}

void RewardItem::StopAnim() {
    ItemAppearance::Stop(Object());
}
bool RewardItem::IsAnimationPlaying() const {
    return ItemAppearance::IsPlaying(Object(), AnimationState);
}

}  // namespace Zantor
