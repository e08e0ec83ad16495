/*
 * Keeps a player's turn counters, rest turns and misfortune in step with the course of the game.
 * EnterRound counts down the effects that run by his turns, SkipRound spends a resting turn, and
 * TickMisfortuneOnTurnEnd counts at the other end of a turn. The rest methods share one table of
 * counters, so they agree on what makes a player rest. Where an effect shows on the board, the
 * lights are refreshed after the fields have changed.
 */
#include "game/model/PlayerData.h"

#include "engine/core/Lists.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "foundation/config/ConfigMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerServiceManager.h"
#include "game/model/PlayerServices.h"
#include "game/model/PlotMgr.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {
namespace {

constexpr int MisfortuneRounds = 4, DefaultMisfortunePercent = 30;

// Stops at 0, so an effect that is not running stays at 0 however many turns pass.
void CountDown(int& rounds) {
    if (rounds > 0) --rounds;
}

// Every counter that makes a player rest, in the order in which they are told, with how the log tells it.
struct RestCounter {
    int PlayerData::* rounds;
    const char* log;
};
// TotalRestRound, SkipRound and ClearRestRound all walk this table, so a new rest counter has to
// be entered here or none of them will see it. In the text, {0} is the player's name and {1} the
// count before this turn is taken off.
constexpr RestCounter RestCounters[] = {
    {&PlayerData::needStayPrisonRound, "{0}跳过回合  还需待在监狱的回合数：{1}"},
    {&PlayerData::needStayHotelRound, "{0}跳过回合  还需待在旅馆的回合数：{1}"},
    {&PlayerData::restRoundByDilei, "{0}跳过回合  还需地雷休息的回合数：{1}"},
    {&PlayerData::restRoundByDaoDan, "{0}跳过回合  还需导弹休息的回合数：{1}"},
    {&PlayerData::restRoundByEvent, "{0}跳过回合  还需流感修养回合数：{1}"},
    {&PlayerData::restRoundByYunShi, "{0}跳过回合  还需陨石攻击休息回合数：{1}"},
    {&PlayerData::restRoundByZhaDan, "{0}跳过回合  还需投掷炸弹休息的回合数：{1}"},
    {&PlayerData::restRoundByDingShiZhaDan, "{0}跳过回合 还需定时炸弹休息回合数 {1}"},
    {&PlayerData::restRoundZhaYaoBao, "{0}跳过回合 还需炸药包休息回合数 {1}"},
    {&PlayerData::restRoundByFreeze, "{0}跳过回合 还需冻结回合数 {1}"},
};

}  // namespace

void PlayerData::Init(int seatIndex) {
    // Starts from the default values and copies over what must survive, so a field not named below
    // is reset. A new field that should outlive a new seat needs its own line here.
    PlayerData fresh;
    fresh.fixedIndex = fresh.index = seatIndex;
    fresh.cash = ConfigMgr::Instance()->GetStartCash(4);

    fresh.isBot = isBot;
    fresh.occurredRandomEventIds = std::move(occurredRandomEventIds);
    fresh.dice1 = dice1;
    fresh.dice2 = dice2;
    fresh.nextPos = nextPos;
    fresh.IsPassedStart = IsPassedStart;
    fresh.IsPassedCardShop = IsPassedCardShop;

    // The services stay tied to this record, so those already made are found again instead of
    // being made anew. Assigning over the object does not disturb shared_from_this.
    fresh.services_ = services_;
    fresh.crazyOctopusPassiveVersion = crazyOctopusPassiveVersion;
    fresh.crazyOctopusPassivePresentation = crazyOctopusPassivePresentation;
    *this = std::move(fresh);
}

PlayerServices& PlayerData::Services() {
    if (auto services = services_.lock()) return *services;
    // Needs a player held by a shared_ptr, as shared_from_this throws otherwise.
    return *PlayerServiceManager::Instance().Make(shared_from_this());
}

PlayerFinanceService& PlayerData::FinanceService() {
    return Services().finance;
}
PlayerCardService& PlayerData::CardService() {
    return Services().card;
}
PlayerMovementService& PlayerData::MovementService() {
    return Services().movement;
}

const RoleItem* PlayerData::RoleConfig() const {
    return roleId < 1 ? nullptr : ConfigMgr::Instance()->GetRoleItem(roleId);
}
std::string PlayerData::LogName() const {
    const RoleItem* role = RoleConfig();
    return role ? role->name : "";
}
const PlotItem* PlayerData::CurPosPlotConfig() const {
    return ConfigMgr::Instance()->GetPlotItem(curPos);
}
const PlotItem* PlayerData::NextPosPlotConfig() const {
    return ConfigMgr::Instance()->GetPlotItem(nextPos);
}

// Ids for which no plot is found are left out, so the result can be shorter than plots; without a
// game it is empty.
std::vector<std::shared_ptr<PlotData>> PlayerData::PlotDatas() const {
    std::vector<std::shared_ptr<PlotData>> owned;
    if (!GameControlMgr::haveInstance()) return owned;
    for (int id : plots)
        if (auto plot = GameControlMgr::Instance()->PlotMgr().GetPlotData(id)) owned.push_back(plot);
    return owned;
}

bool PlayerData::IsHasMoveFuff() const {
    return WuGuiRound > 0 || BananaRound > 0 || ReturnWallRound > 0 || StayRound > 0 ||
           ChooseDistinationRound > 0 || GuanXingRound > 0 || DoubleStepRound > 0 || nextDiceAddStep > 0;
}

bool PlayerData::IsMoveCardBlocked() const {
    return IsHasMoveFuff() || UsedMoveCardThisRound || ForceMoveCardBlockedThisRound;
}

// Takes the largest counter, not the sum: prison 2 and freeze 3 give 3, because SkipRound lowers
// both in the same turn.
int PlayerData::TotalRestRound(bool includePrison) const {
    int most = 0;
    for (auto& counter : RestCounters)
        if (includePrison || counter.rounds != &PlayerData::needStayPrisonRound)
            most = std::max(most, this->*counter.rounds);
    return most;
}

void PlayerData::SkipRound() {
    // A resting player also loses any extra turn he had coming.
    extraRound = 0;
    isExtraRound = false;
    for (auto& counter : RestCounters) {
        int& rounds = this->*counter.rounds;
        if (rounds <= 0) continue;
        engine::LogInfo(counter.log, LogName(), rounds);
        --rounds;
    }
    LedSequenceRunner::RefreshRestRoundActor(*this);
}

void PlayerData::ClearRestRound() {
    for (auto& counter : RestCounters) this->*counter.rounds = 0;
    pendingOutPrisonAnim = false;
    LedSequenceRunner::RefreshRestRoundActor(*this);
}

// Counts at the start of the turn, so an effect set to 1 during his own turn lasts through the
// others' turns and is over when he plays again. The turtle, banana, return wall and stay counters
// are not lowered in this list.
void PlayerData::EnterRound() {
    FreePassRound = 0;
    UsedMoveCardThisRound = false;
    ForceMoveCardBlockedThisRound = false;
    // Read before the countdown, because afterwards a reversal that has just ended looks the same
    // as one that never ran, 0 in both cases. The seal below is handled likewise.
    const bool reversalEnds = FanZhuanRound == 1;
    for (int* rounds :
         {&BaoHuZhaoRound, &FanZhuanRound, &GuanXingRound, &DoubleStepRound, &ChooseDistinationRound})
        CountDown(*rounds);
    if (reversalEnds) LedSequenceRunner::RestorePathSquare(curPos);  // which has kept its colour
    const bool sealEnds = chaFengRound == 1;
    CountDown(chaFengRound);
    if (sealEnds) LedSequenceRunner::RefreshChaFengActors(*this);
    CountDown(plotAppreciationRound);
    CountDown(ownPlotStopRentRound);
    MovementService().BeginTurn();
}

// Wipes the roll, the destination and the passed-start and passed-shop marks, so whatever still
// depends on the move has to read them first.
void PlayerData::ResetTempData() {
    sameDiceCashRewardAmount = 0;
    isExtraRound = false;
    isSameDiceCashReward = false;
    extraRound = 0;
    ForceMoveCardBlockedThisRound = false;
    isTwiceSameDice = false;
    IsPassedStart = false;
    IsPassedCardShop = false;
    dice1 = dice2 = 0;
    nextPos = 0;
}

void PlayerData::RecordRandomEvent(int eventId) {
    engine::AddOnce(occurredRandomEventIds, eventId);
}

// A second misfortune does not add to the first but starts the count and the percentage over. A
// percent below 1 becomes 30.
void PlayerData::ApplyMisfortune(int percent) {
    misfortuneRemainRound = MisfortuneRounds;
    misfortuneSkipNextTurnEnd = true;
    misfortuneTollIncreasePercent = percent < 1 ? DefaultMisfortunePercent : percent;
}

int PlayerData::ApplyMisfortuneToToll(int amount) const {
    if (amount < 1 || misfortuneRemainRound < 1) return amount;
    const std::int64_t percent =
        misfortuneTollIncreasePercent < 1 ? DefaultMisfortunePercent : misfortuneTollIncreasePercent;
    // Rounds up to whole money: a toll of 101 at 30 percent is 131.3 and becomes 132, while 100
    // gives exactly 130. The 64-bit percent keeps the product from overflowing before the result
    // is clamped to int.
    return engine::ClampToInt((amount * (100 + percent) + 99) / 100);
}

// Moves what is left of the misfortune, and refuses if the receiver already has one, so that none
// is overwritten.
bool PlayerData::TryTransferMisfortuneTo(const std::shared_ptr<PlayerData>& receiver) {
    if (!receiver || receiver.get() == this) return false;
    if (misfortuneRemainRound <= 0 || receiver->misfortuneRemainRound >= 1) return false;
    receiver->misfortuneRemainRound = std::exchange(misfortuneRemainRound, 0);
    receiver->misfortuneTollIncreasePercent = std::exchange(misfortuneTollIncreasePercent, 0);
    receiver->misfortuneSkipNextTurnEnd = misfortuneSkipNextTurnEnd = false;
    // Handing it on costs one turn end at once: 3 left arrive as 2, and a last one ends here with
    // its percentage cleared, though the transfer still returns true.
    receiver->TickMisfortuneOnTurnEnd();
    return true;
}

void PlayerData::TickMisfortuneOnTurnEnd() {
    // The first turn end uses up the skip mark and leaves the count alone, so 4 stays 4 and then
    // falls to 0 over the next four. Without a misfortune the mark is not touched.
    if (misfortuneRemainRound <= 0 || std::exchange(misfortuneSkipNextTurnEnd, false)) return;
    if (--misfortuneRemainRound == 0) misfortuneTollIncreasePercent = 0;
}

}  // namespace Zantor
