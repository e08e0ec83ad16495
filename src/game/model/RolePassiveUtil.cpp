/*
 * Decides whether a role's passive fires and carries out its effect. The methods test the role and
 * the situation first and call Roll last, because a roll has side effects: it changes the count of
 * misses and may use up the guarantee in nextPassiveMustTrigger. After a hit the method changes
 * the square or the cards, starts the lights where it has some, and shows the banner. The rabbit
 * can skip the roll when a lucky card brought the guarantee.
 */
#include "game/model/RolePassiveUtil.h"

#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Cards.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerServices.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "game/model/RoleChargeUtil.h"
#include "game/model/SpecialPlotExtraRewardUtil.h"
#include "led/engine/LedMgr.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/setup/UIPassiveActiveParam.h"

namespace Zantor {
namespace {

bool IsOpeningTurn() {
    const auto data = GameControlMgr::Instance()->GameControlData();
    // The first player of round 1 alone; the others may roll in that round.
    return data && data->curRound == 1 && data->curPlayerIndex == 0;
}

void ConsumeGuarantee(PlayerData& player) {
    player.nextPassiveMustTrigger = false;
    GameEventMgr::BroadcastNow(PlayerBuffChangedEvent(player.roleId));
    GameSaveMgr::TrySaveGameData();
}

// Only made when the passive could work: a roll not made is no miss.
bool Roll(PlayerData& player) {
    const RoleItem* role = player.RoleConfig();
    // The chance is in percent and grows out of the misses so far. Without a role config it is 0,
    // and the passive cannot fire.
    const int chance = role ? std::clamp(role->GetPassive(player.rolePassiveFailTimes), 0, 100) : 0;
    bool fires = false;
    // Tested before the guarantee, so a guarantee held in the opening turn is not used up.
    if (IsOpeningTurn()) {
        engine::LogInfo("[角色被动] 首个玩家首轮禁止触发 角色ID={0}，触发概率={1}%，失败次数={2}",
                        player.roleId, chance, player.rolePassiveFailTimes);
    } else if (chance > 0 && player.nextPassiveMustTrigger) {
        // This way out leaves the count of misses as it was; an ordinary hit sets it to 0.
        ConsumeGuarantee(player);
        engine::LogInfo("[角色被动] 幸运卡触发保底 角色ID={0}，触发概率={1}%", player.roleId, chance);
        return true;
    } else {
        const int value = engine::Random::Range(0, 100);
        // A chance of 30 fires on 0 to 29, and a chance of 0 on nothing.
        fires = value < chance;
        engine::LogInfo("[角色被动] 判定 角色ID={0}，触发概率={1}%，随机值={2}，是否触发={3}", player.roleId,
                        chance, value, fires);
    }
    // A miss counts when there was a chance at all, and that includes the opening turn: with 2
    // misses before, it leaves 3. At a chance of 0 the count stays.
    const int misses = fires ? 0 : player.rolePassiveFailTimes + (chance > 0 ? 1 : 0);
    // The exchange stores the new count and gives the old one, so the game is saved just when the
    // count has changed.
    if (std::exchange(player.rolePassiveFailTimes, misses) != misses) GameSaveMgr::TrySaveGameData();
    return fires;
}

void ShowBanner(const std::shared_ptr<PlayerData>& player, const std::string& cardName = "",
                bool playVoice = true) {
    auto param = std::make_shared<UIPassiveActiveParam>();
    param->player = player;
    param->roleId = player->roleId;
    param->acquiredCardName = cardName;
    param->playVoice = playVoice;
    GameUIMgr::Instance()->ShowPanel("UIPassiveActive", param);
}

// Squares of the special street and the special plots are cities the octopus does not raise.
bool IsOrdinaryCity(const PlotData& plot) {
    const PlotItem* config = plot.Config();
    return config && config->type == PlotType::City && config->contry != PlotMgr::SpecialStreetCountry &&
           !SpecialPlotExtraRewardUtil::IsSpecialPlotId(plot.id);
}

// The pointers are taken by value because the routine runs on after its caller has returned. The
// level is read after the blink, so the second effect shows the level at that moment.
engine::Routine ShowLevelGain(std::shared_ptr<PlayerData> player, std::shared_ptr<PlotData> plot) {
    co_await LedSequenceRunner::RolePassiveTriggerBlink(player->curPos, player->roleId);
    co_await LedSequenceRunner::PropertyBuyOrUpgrade(plot->id, plot->owner, plot->level, false);
}

}  // namespace

bool RolePassiveUtil::TryTriggerJumpFrogPassive(const Player& player) {
    // Any of these effects on the move stops the passive before the roll, so it costs neither a
    // miss nor the guarantee.
    if (!player || player->roleId != RoleId::JumpFrog || player->ForceMoveCardBlockedThisRound ||
        player->WuGuiRound > 0 || player->ReturnWallRound > 0 || player->BananaRound > 0 ||
        player->StayRound > 0 || player->GuanXingRound > 0 || player->ChooseDistinationRound > 0 ||
        !Roll(*player))
        return false;
    engine::LogInfo("[RolePassive] JumpFrog triggered. roleId={0}", player->roleId);
    ShowBanner(player);
    return true;
}

bool RolePassiveUtil::TryPlaceBombDuckDilei(const Player& player, const Plot& plot) {
    if (!player || !plot || player->roleId != RoleId::BombDuck || !plot->CanPlaceBombDuckSpecialTrap() ||
        !Roll(*player))
        return false;
    // Set before the trap colour is updated, as the controller is handed this same square.
    plot->bombDuckDileiOwnerRoleId = player->roleId;
    LedMgr::Instance()->BoardLedController().SetPlotTrapColor(plot);
    CoroutineCaller::Instance()->Call(LedSequenceRunner::BombDuckPassiveMineBury(plot->id));
    engine::LogInfo("[RolePassive] BombDuck dilei placed. roleId={0}, plotId={1}", player->roleId, plot->id);
    ShowBanner(player);
    return true;
}

bool RolePassiveUtil::TryTriggerCrazyOctopusPassive(const Player& player, const Plot& plot,
                                                    bool playLedEffect, bool showPassivePanel) {
    if (!player || !plot || player->roleId != RoleId::CrazyOctopus || !GameControlMgr::haveInstance())
        return false;
    const auto current = GameControlMgr::Instance()->CurPlayerData();
    // The level is tested before the roll, so the increment below cannot pass MaxLevel.
    if (!current || current->roleId != player->roleId || !IsOrdinaryCity(*plot) ||
        plot->owner != player->roleId || plot->level >= PlotData::MaxLevel || !Roll(*player))
        return false;
    // Keeps the old level for the log: a city of level 2 gives 2 here and stands at 3 afterwards.
    const int level = plot->level++;
    ++player->crazyOctopusPassiveVersion;
    // The extra level earns a point of charge, just as a purchase does.
    RoleChargeUtil::AddBuyOrUpgradeCharge(player);
    engine::LogInfo(
        "[RolePassive] CrazyOctopus plot upgrade triggered. roleId={0}, plotId={1}, level={2}->{3}",
        player->roleId, plot->id, level, plot->level);
    if (showPassivePanel) ShowCrazyOctopusPassivePanel(player, plot->id);
    if (playLedEffect)
        player->crazyOctopusPassivePresentation =
            CoroutineCaller::Instance()->Call(ShowLevelGain(player, plot));
    GameEventMgr::BroadcastNow(PlotInfoChange(plot->id));
    return true;
}

// A card that speaks already speaks for the passive, too.
void RolePassiveUtil::ShowCrazyOctopusPassivePanel(const Player& player, int plotId) {
    if (!player) return;
    const bool cardSpeaks = player->CardService().HasResolvingCardVoice();
    if (cardSpeaks)
        engine::LogInfo("[角色语音] 疯章鱼被动合并至本次用卡语音，不再排入被动语音。roleId={0}, plotId={1}",
                        player->roleId, plotId);
    ShowBanner(player, "", !cardSpeaks);
}

bool RolePassiveUtil::TryGrantHackerRabbitRandomCard(const Player& player, bool fromLuckyCard) {
    if (!player || player->roleId != RoleId::HackerRabbit) return false;
    // With the guarantee from a lucky card there is no roll, and the guarantee is used up further
    // down, once a card has really arrived. In other cases Roll deals with it.
    const bool forced = fromLuckyCard && player->nextPassiveMustTrigger;
    if (!forced && !Roll(*player)) return false;

    auto pool = GameUtil::GetCardPool(GetCardType::Haiketu);
    std::erase_if(pool, [](auto* card) { return card->id == static_cast<int>(CardType::Devil); });
    const CardItem* card = GameUtil::RandomGetOneCardForPlayerReward(
        GameUtil::FilterRandomCardPoolForPlayer(pool, player), player);
    if (!card) return false;
    auto& finance = player->FinanceService();
    const int held = finance.GetCardCount(card->id);
    finance.UpdateCard(card->id, 1, false);
    // The count before and after tells whether the card was taken in: 1 before and 1 after means
    // it was not, so there is no banner and a forced guarantee is kept for another time.
    if (finance.GetCardCount(card->id) <= held) return false;

    if (forced) ConsumeGuarantee(*player);
    GameSaveMgr::TrySaveGameData();  // the card that brought it may have ended, and been saved, before
    engine::LogInfo("[RolePassive] HackerRabbit triggered. roleId={0}, cardId={1}", player->roleId, card->id);
    ShowBanner(player, card->LocalizedName());
    CoroutineCaller::Instance()->Call(
        LedSequenceRunner::RolePassiveTriggerBlink(player->curPos, player->roleId));
    return true;
}

}  // namespace Zantor
