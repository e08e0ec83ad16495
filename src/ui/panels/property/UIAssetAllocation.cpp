#include "ui/panels/property/UIAssetAllocation.h"

#include "bots/BotLog.h"
#include "bots/BotStrategy.h"
#include "engine/ui/Image.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/PlayerData.h"
#include "ui/panels/property/PassStartRules.h"
#include "ui/widgets/MoneyCounter.h"
#include "ui/widgets/PlayerWithCash.h"
#include "ui/widgets/UIBoardButtonFeedback.h"

namespace Zantor {

ZANTOR_CLASS(UIAssetAllocation, "UIAssetAllocation");

void UIAssetAllocation::Bind(engine::Binder& bind) {
    bind("banner", banner);
    bind("payer", payer);
    bind("leftCount", leftCount);
    bind("rightCount", rightCount);
    bind.Method("OnLeftBtnClick", [this] { OnLeftBtnClick(); });
    bind.Method("OnRightBtnClick", [this] { OnRightBtnClick(); });
}

void UIAssetAllocation::Show() {
    botInvests.reset();
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    if (!player) return CloseSelf();
    const int count =
        param->passStartRewardCount >= 1 ? param->passStartRewardCount : player->passStartRewardCount;
    currentInvestConfig = ConfigMgr::Instance()->GetPassStartInvestConfig(count);
    payer->Show(player);
    SetSpriteSync(GameUtil::GetRoleKitPath("banner", player->roleId), banner.Get());
    leftCount->Show(currentInvestConfig.cost);
    rightCount->Show(
        PassStartRules::CalculateInvestReward(currentInvestConfig.cost, currentInvestConfig.rewardRate));
    // With a callback it isn't tied to the panel on top, which may be a skill's news that is just going.
    SoundMgr::Instance()->PlaySystemVoice(
        SystemVoice::PleaseAssetAllocation, [] {},
        [self = engine::Ref<UIAssetAllocation>(this), version = BotShowVersion()] {
            return self && self->IsActiveAndEnabled() && self->BotShowVersion() == version;
        });
}

// Who can't afford it hears the button, and chooses again.
void UIAssetAllocation::OnLeftBtnClick() {
    SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonLeftRight);
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    if (!player || !PassStartRules::CanInvest(*player, currentInvestConfig)) return;
    PassStartRules::Invest(player, currentInvestConfig);
    CloseSelf();
}

void UIAssetAllocation::BotStep(const std::shared_ptr<PlayerData>& bot) {
    if (!botInvests) {
        botInvests = PassStartRules::CanInvest(*bot, currentInvestConfig) &&
                     BotStrategy::ShouldBuy(bot, currentInvestConfig.cost);
        BotLog::Write(bot, *botInvests ? engine::Format("投资：花费{0}", currentInvestConfig.cost)
                                       : "放弃投资：不满足条件或需保留现金");
    }
    UIBoardButtonFeedback::ClickBot(this, *botInvests ? "OnLeftBtnClick" : "OnRightBtnClick");
}

void UIAssetAllocation::OnRightBtnClick() {
    SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonLeftRight);
    CloseSelf();
}

}  // namespace Zantor
