/*
 * Fills the two panels of the new week with a bar per player and lets them close without input.
 * The investment panel pays the gains while it opens and closes after a fixed delay. The ranking
 * panel waits in a routine until its bars have grown, and hands out the cards only when it is
 * answered, so the opener's callback has to pass through the rewards.
 */
#include "ui/panels/property/NewWeekPanels.h"

#include "engine/animation/UiTweens.h"
#include "engine/ui/Image.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/PlayerMgr.h"
#include "ui/panels/property/NewWeekRules.h"
#include "ui/widgets/PlayerBar.h"

namespace Zantor {

ZANTOR_CLASS(UIInvestSettment, "UIInvestSettment");
ZANTOR_CLASS(UIAssetRank, "UIAssetRank");

namespace {

// One bar for each player, in the order of their seats.
template <class Item, class Init>
void ShowBars(const std::vector<engine::Ref<Item>>& items, Init init) {
    const auto& players = GameControlMgr::Instance()->PlayerMgr().PlayerDatas();
    for (std::size_t i = 0; i < items.size(); ++i) {
        // Bars beyond the number of players are hidden, and players beyond the number of bars get
        // none.
        items[i]->Object().SetActive(i < players.size());
        if (i < players.size()) init(*items[i], players[i]);
    }
}

}  // namespace

void UIInvestSettment::Bind(engine::Binder& bind) {
    bind("investItems", investItems);
}

void UIInvestSettment::Show() {
    // This changes the players' money, so it must come before the bars read it, and once per
    // showing. All bars get the same highest gain.
    const int topInvest = NewWeekRules::PrepareInvestSettlementData();
    SoundMgr::Instance()->PlaySystemVoice(SystemVoice::InvestSettlement);
    PlayState(AnimationState);
    ShowBars(investItems, [=](auto& item, auto& player) { item.Init(player, topInvest); });
    CloseWithDelay(CloseDelay);
}

void UIAssetRank::Bind(engine::Binder& bind) {
    bind("bg", bg);
    bind("rays", rays);
    bind("rankItems", rankItems);
    bind("showRewardsDelayAfterAssetSpine", showRewardsDelayAfterAssetSpine);
}

void UIAssetRank::Show() {
    if (const auto current = GameControlMgr::Instance()->CurPlayerData())
        GameUtil::ApplyPlotBackgroundStyle(bg.Get(), GameUtil::GetPlotBgPathById(current->curPos));
    SoundMgr::Instance()->PlaySystemVoice(SystemVoice::AssetRank);
    PlayState(AnimationState);
    StartRoutine(ShowAsset());
}

engine::Routine UIAssetRank::ShowAsset() {
    // Reset for every showing, or bars left over from an earlier one would distort the wait.
    growing = 0;
    const NewWeekRules::Ranking ranking = NewWeekRules::PrepareAssetRankData();
    ShowBars(rankItems, [&](auto& item, auto& player) {
        // Counted before Init, so a bar that reports back at once still leaves the count balanced.
        ++growing;
        item.Init(player, ranking.topAsset, ranking.lastAsset, [this] { --growing; });
    });
    // Goes on when the last bar has reported. With no bars shown the count is 0 and there is
    // nothing to wait for.
    co_await engine::Until([this] { return growing < 1; });
    engine::Fade(*rays, 1, 0.3);
    co_await engine::Seconds(showRewardsDelayAfterAssetSpine);
    CloseSelf();
}

// Passes the callback on instead of calling it here. The ranking is worked out afresh there, not
// taken from ShowAsset.
void UIAssetRank::Answer(ClosingParam& last) {
    NewWeekRules::RewardRanks(last.onClose);
}

}  // namespace Zantor
