/*
 * Turns what players do into charge, and a full charge into the role's skill card. AddCharge lets
 * through the one role a source belongs to, while AddChargePercent goes straight to Gain for any
 * role. Gain raises the progress kept in PlayerData, announces and saves it, and tries the
 * conversion at once if that player is current and still waiting to use a card or throw. Otherwise
 * a full charge stays until TryConvertPendingChargeForCurrentPlayer is called.
 */
#include "game/model/RoleChargeUtil.h"

#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerFinanceService.h"

namespace Zantor {
namespace {

// Added to the limit, not multiplied: a limit of 10 becomes 15.
constexpr int DoubleLinePenalty = 5;

int RoleThatGainsBy(RoleChargeSource source) {
    switch (source) {
        case RoleChargeSource::Move:
            return RoleId::JumpFrog;
        case RoleChargeSource::UseCard:
            return RoleId::HackerRabbit;
        case RoleChargeSource::BuyOrUpgrade:
            return RoleId::CrazyOctopus;
        case RoleChargeSource::RentTransaction:
        case RoleChargeSource::BombDuckSpecialTrapTrigger:
        case RoleChargeSource::ForcedPurchase:
            return RoleId::BombDuck;
    }
    return 0;
}

std::shared_ptr<PlayerData> CurrentPlayer() {
    return GameControlMgr::haveInstance() ? GameControlMgr::Instance()->CurPlayerData() : nullptr;
}

PlayGameProcedure CurrentState() {
    return GameControlMgr::haveInstance() ? GameControlMgr::Instance()->GetCurrentState()
                                          : PlayGameProcedure::None;
}

int StartPlayerCount() {
    auto data = GameControlMgr::haveInstance() ? GameControlMgr::Instance()->GameControlData() : nullptr;
    return data ? data->startPlayerCount : 0;
}

void Changed(const PlayerData& player) {
    GameEventMgr::BroadcastNow(UpdateRoleChargeEvent(player.roleId));
    GameSaveMgr::TrySaveGameData();
}

}  // namespace

// A point for a step: 6 steps forward bring 6, a move backwards nothing.
void RoleChargeUtil::AddMoveCharge(const Player& player, int moveStep, bool isForward) {
    if (isForward) AddCharge(player, RoleChargeSource::Move, moveStep);
}

void RoleChargeUtil::AddUseCardCharge(const Player& player, int cardId) {
    // Skill cards are left out, so using the ultimate card does not pay towards the next one.
    if (!IsRoleSkillCard(cardId)) AddCharge(player, RoleChargeSource::UseCard, 1);
}

void RoleChargeUtil::AddBuyOrUpgradeCharge(const Player& player) {
    auto current = CurrentPlayer();
    if (player && current && player->roleId == current->roleId)
        AddCharge(player, RoleChargeSource::BuyOrUpgrade, 1);
}

void RoleChargeUtil::AddCashTransactionCharge(const Player& player) {
    // AddCharge would turn other roles away as well; testing here keeps the log line to the duck.
    if (!player || player->roleId != RoleId::BombDuck) return;
    engine::LogInfo("[RoleCharge] BombDuck cash transaction charge. roleId={0}", player->roleId);
    AddCharge(player, RoleChargeSource::RentTransaction, 1);
}

void RoleChargeUtil::AddForcedPurchaseCharge(const Player& buyer, const Player& seller) {
    // Both sides are offered the point, and the role filter in AddCharge picks the duck on
    // whichever side it is. With equal ids on both sides the duck would gain 2.
    if (!buyer || !seller || buyer->roleId == seller->roleId) return;
    AddCharge(buyer, RoleChargeSource::ForcedPurchase, 1);
    AddCharge(seller, RoleChargeSource::ForcedPurchase, 1);
}

void RoleChargeUtil::AddBombDuckSpecialTrapTriggerCharge(int ownerRoleId) {
    if (!GameControlMgr::haveInstance()) return;
    AddCharge(GameControlMgr::Instance()->GetPlayerDataByRoleIdIncludingGoBroke(ownerRoleId),
              RoleChargeSource::BombDuckSpecialTrapTrigger, 1);
}

void RoleChargeUtil::AddChargePercent(const Player& player, float percent) {
    // The negated comparison turns NaN away too.
    if (!player || !(percent > 0)) return;
    // Rounded up: 0.2 of a limit of 7 is 1.4 and gives 2. A limit of 0 gives 0, which Gain
    // ignores.
    Gain(player, engine::ClampToInt(static_cast<std::int64_t>(
                     std::ceil(static_cast<float>(GetChargeLimit(player)) * percent))));
}

void RoleChargeUtil::AddCharge(const Player& player, RoleChargeSource source, int amount) {
    if (player && player->roleId == RoleThatGainsBy(source) && GetChargeLimit(player) > 0)
        Gain(player, amount);
}

void RoleChargeUtil::Gain(const Player& player, int amount) {
    if (amount <= 0) return;
    // Summed in 64 bits so that it cannot wrap. The progress is not capped at the limit; what is
    // over counts towards the next card.
    player->roleChargeProgress = engine::ClampToInt(std::int64_t{player->roleChargeProgress} + amount);
    Changed(*player);
    if (player == CurrentPlayer() && CurrentState() == PlayGameProcedure::WaitUsePropOrThrowDice)
        TryConvert(player);
}

int RoleChargeUtil::GetChargeLimit(const Player& player) {
    const RoleItem* role = player ? player->RoleConfig() : nullptr;
    if (!role) return 0;
    const int limit = role->GetChargeLimit(std::max(0, player->roleSkillUseCount), StartPlayerCount());
    const bool raised = player->roleId == RoleId::BombDuck && player->bombDuckNextChargeDoubleLinePenalty;
    // A limit of 0 is not raised, since 0 means that no charge can be earned.
    return raised && limit > 0 ? engine::ClampToInt(std::int64_t{limit} + DoubleLinePenalty) : limit;
}

bool RoleChargeUtil::IsChargeReady(const Player& player) {
    const int limit = GetChargeLimit(player);
    return limit > 0 && player->roleChargeProgress >= limit;
}

bool RoleChargeUtil::TryConvertPendingChargeForCurrentPlayer() {
    return TryConvert(CurrentPlayer());
}

bool RoleChargeUtil::TryConvert(const Player& player) {
    // A resting player keeps his full charge and gets no card for now.
    if (!player || player->TotalRestRound(false) > 0 || CurrentState() == PlayGameProcedure::RestRound)
        return false;
    if (!IsChargeReady(player)) return false;
    const int cardId = player->RoleConfig()->skillCard;
    if (cardId <= 0) return false;
    // While he still holds the card the charge is kept, not spent, and a later attempt can convert
    // it.
    if (player->FinanceService().HasCard(cardId)) {
        engine::LogInfo("[RoleCharge] Skill card already exists. roleId={0}, cardId={1}", player->roleId,
                        cardId);
        return false;
    }
    // Must come before the next steps, because GetChargeLimit reads both the penalty flag and the
    // use count. With a limit of 10 raised to 15, a progress of 17 leaves 2; with the flag cleared
    // first it would leave 7.
    player->roleChargeProgress -= GetChargeLimit(player);
    player->bombDuckNextChargeDoubleLinePenalty = false;
    player->FinanceService().EnsureRoleSkillCardWithAnimation(cardId);
    player->roleSkillUseCount = std::max(0, player->roleSkillUseCount) + 1;
    engine::LogInfo("[RoleCharge] Convert charge to skill card. roleId={0}, cardId={1}", player->roleId,
                    cardId);
    Changed(*player);
    return true;
}

bool RoleChargeUtil::IsRoleSkillCard(int cardId) {
    const CardItem* card = ConfigMgr::haveInstance() ? ConfigMgr::Instance()->GetCardItem(cardId) : nullptr;
    // Level 0 marks a skill card. An unknown id, or no ConfigMgr, counts as an ordinary card.
    return card && card->level == 0;
}

bool RoleChargeUtil::IsOwnRoleSkillCard(const Player& player, int cardId) {
    const RoleItem* role = player ? player->RoleConfig() : nullptr;
    return role && role->skillCard == cardId;
}

bool RoleChargeUtil::CanPlayerOwnRoleSkillCard(const Player& player, int cardId) {
    return !IsRoleSkillCard(cardId) || IsOwnRoleSkillCard(player, cardId);
}

std::vector<HasCardData> RoleChargeUtil::GetCardsThatCanLeave(const Player& player) {
    // Works on a copy, so the player's own cards stay as they are. The player must not be null.
    std::vector<HasCardData> cards = player->cards;
    std::erase_if(cards, [&](auto& held) { return held.count < 1 || !CanCardLeavePlayer(player, held.id); });
    return cards;
}

}  // namespace Zantor
