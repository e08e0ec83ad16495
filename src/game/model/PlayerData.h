// One player of the running game, as the saved game holds him. Every field below is saved under its name and
// in this order. Players are known by role id everywhere; seats only order them.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Routine.h"
#include "game/GameTypes.h"

namespace Zantor {

class PlayerCardService;
class PlayerFinanceService;
class PlayerMovementService;
struct PlayerServices;
struct PlotData;
struct PlotItem;
struct RoleItem;

// A held card.
struct HasCardData {
    int id = 0;
    int count = 0;

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("id", id);
        visit("count", count);
    }
};

struct PlayerData : std::enable_shared_from_this<PlayerData> {
    std::vector<int> acquiredCardIds;  // every card ever received: some come once a player
    int fixedIndex = 0;                // seat index given when the record was initialised; never renumbered
    int index = 0;       // current seat index, 0-based; renumbered when a seat is removed or bots are seated
    int roleId = 0;      // role of the player; 0 = no role
    bool isBot = false;  // the seat is played by a bot
    bool hasPetBarrier = false;               // the player has a pet barrier on the board
    int petBarrierPos = -1;                   // square of that pet barrier; -1 = none
    std::vector<int> treasureSquares;         // squares where this player has buried treasure
    std::vector<int> occurredRandomEventIds;  // random events this player has met
    bool isFirstAssetAlloctDone = false;      // kept for the file's form
    int cash = 0;                             // money
    int invest = 0;                           // money on interest; only a saved game brings any
    int investAdd = 0;                        // its last gain; no game pays interest
    int totalInvestAdd = 0;                   // the sum of all investAdd
    int curPos = 0;                           // square where the player's piece stands
    int dice1 = 0;                            // first die of the current roll
    int dice2 = 0;                            // second die of the current roll
    int nextPos = 0;                          // destination square of the pending move
    int totalMoveStep = 0;                    // steps of all moves so far; only an undo takes any back
    int passStartMoveStep = 0;                // steps towards the pending pass of the start square
    int passStartRewardCount = 0;             // pass-start rewards collected; picks the reward's tier
    int pendingPassStartInvestReward = 0;     // what he invested at the start brings this at the next pass
    int passCardShopMoveStep = 0;             // steps towards the pending pass of the card shop
    int curMoveStep = 0;                      // steps of the current move
    int battery = 0;                          // battery level reported for the player's piece
    int roleChargeProgress = 0;               // role charge gathered
    int roleSkillUseCount = 0;                // times the charge was turned into the role-skill card
    int bombDuckSkillUseCount = 0;            // times BombDuck's line-mine skill was used

    // Only a saved game brings these three.
    bool bombDuckNextChargeDoubleLinePenalty = false;  // BombDuck's next charge limit is raised
    bool roleSkillNextMoveMine = false;        // the next move lays role-skill mines on the passed squares
    bool roleSkillNextRentAllPlayers = false;  // changes nothing; the next rent he collects clears it

    std::vector<HasCardData> cards;     // cards held
    std::vector<int> plots;             // squares owned; the squares' owners are what counts
    std::vector<int> lotterys;          // kept for the file's form
    bool IsPassedStart = false;         // the pending move passes the start square
    bool IsPassedCardShop = false;      // the pending move passes the card shop
    int extraRound = 0;                 // kept for the file's form
    bool isExtraRound = false;          // another turn after this one; only a saved game brings it
    bool isSameDiceCashReward = false;  // kept for the file's form
    int sameDiceCashRewardAmount = 0;   // kept for the file's form

    // Only a saved game brings these four.
    bool isTwiceSameDice = false;       // equal dice were thrown twice in a row
    int needStayPrisonRound = 0;        // turns still to be spent in prison
    bool pendingOutPrisonAnim = false;  // the leave-prison presentation is still to be shown
    int needStayHotelRound = 0;         // turns still to be spent in the hotel

    int restRoundByDaoDan = 0;         // turns to rest after a missile (DaoDan)
    int restRoundByFreeze = 0;         // turns to rest frozen (Freeze)
    int restRoundByDilei = 0;          // turns to rest after a mine (DiLei)
    int restRoundByZhaDan = 0;         // turns to rest after a thrown bomb (TouZhiZhaDan)
    int restRoundByDingShiZhaDan = 0;  // the same after a time bomb, which only a saved game brings
    int restRoundByEvent = 0;          // turns to rest ordered by an event, the prison wheel or a collision
    int restRoundByYunShi = 0;         // turns to rest after a meteor (YunShi)
    int plotAppreciationRound = 0;     // rounds during which the rent of the player's plots is raised by 30 %
    int ownPlotStopRentRound = 0;      // rounds during which the player collects no rent
    int restRoundZhaYaoBao = 0;        // turns to rest after an explosive pack (ZhaYaoBao)
    int DingShiZhaDanRemainStep = 0;   // turns left on his time bomb, which only a saved game brings
    int misfortuneRemainRound = 0;     // turn ends left under misfortune
    int misfortuneTollIncreasePercent = 0;    // toll increase of the misfortune, in percent
    bool misfortuneSkipNextTurnEnd = false;   // the next turn end does not count down the misfortune
    int WuGuiRound = 0;                       // rounds under the turtle card (WuGui)
    int BananaRound = 0;                      // rounds under the banana card
    int ReturnWallRound = 0;                  // rounds under the return wall
    int StayRound = 0;                        // rounds forced to stay (TingLiu)
    bool ForceCurrentPlotSettlement = false;  // the square the player stands on is settled again
    bool UsedMoveCardThisRound = false;       // the player used a move card this round
    // move cards are blocked for this round by a forced move card
    bool ForceMoveCardBlockedThisRound = false;
    int BuffActorId = -1;            // a light's slot, -1 = none; only a saved game brings one
    int BaoHuZhaoRound = 0;          // rounds of shield (BaoHuZhao) left
    int FreePassRound = 0;           // free pass (FreePass) for the current round
    int FanZhuanRound = 0;           // rounds of reversed direction (FanZhuan) left
    int GuanXingRound = 0;           // rounds of GuanXing left
    int DoubleStepRound = 0;         // rounds of doubled steps (StepDouble) left
    int ChooseDistinationRound = 0;  // rounds of free choice of destination left
    int chaFengRound = 0;            // rounds under seal (ChaFeng) left
    int nextDiceAddStep = 0;         // steps added to the next roll (Sprint)
    // rest turns that the next move inflicts on players it collides with (Collision)
    int nextMoveCollisionRestRound = 0;
    int nextRentIncreasePercent = 0;      // percent added to the next rent the player collects (RentIncrease)
    bool nextPassiveMustTrigger = false;  // the next passive roll succeeds
    int rolePassiveFailTimes = 0;         // failed passive rolls since the last success
    bool activeLuZhang = false;           // a roadblock (LuZhang) on the pending move's path is in effect
    bool activeZhaYaoBao = false;         // an explosive pack on the pending move's path is in effect
    bool activeBanDao = false;            // a trip wire (BanDao) on the pending move's path is in effect
    int SuperSkipRemainRound = 0;         // rounds left of the three-round skip role skill
    int SuperSkipStep = 0;                // steps recorded by that skill

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("acquiredCardIds", acquiredCardIds);
        visit("fixedIndex", fixedIndex);
        visit("index", index);
        visit("roleId", roleId);
        visit("isBot", isBot);
        visit("hasPetBarrier", hasPetBarrier);
        visit("petBarrierPos", petBarrierPos);
        visit("treasureSquares", treasureSquares);
        visit("occurredRandomEventIds", occurredRandomEventIds);
        visit("isFirstAssetAlloctDone", isFirstAssetAlloctDone);
        visit("cash", cash);
        visit("invest", invest);
        visit("investAdd", investAdd);
        visit("totalInvestAdd", totalInvestAdd);
        visit("curPos", curPos);
        visit("dice1", dice1);
        visit("dice2", dice2);
        visit("nextPos", nextPos);
        visit("totalMoveStep", totalMoveStep);
        visit("passStartMoveStep", passStartMoveStep);
        visit("passStartRewardCount", passStartRewardCount);
        visit("pendingPassStartInvestReward", pendingPassStartInvestReward);
        visit("passCardShopMoveStep", passCardShopMoveStep);
        visit("curMoveStep", curMoveStep);
        visit("battery", battery);
        visit("roleChargeProgress", roleChargeProgress);
        visit("roleSkillUseCount", roleSkillUseCount);
        visit("bombDuckSkillUseCount", bombDuckSkillUseCount);
        visit("bombDuckNextChargeDoubleLinePenalty", bombDuckNextChargeDoubleLinePenalty);
        visit("roleSkillNextMoveMine", roleSkillNextMoveMine);
        visit("roleSkillNextRentAllPlayers", roleSkillNextRentAllPlayers);
        visit("cards", cards);
        visit("plots", plots);
        visit("lotterys", lotterys);
        visit("IsPassedStart", IsPassedStart);
        visit("IsPassedCardShop", IsPassedCardShop);
        visit("extraRound", extraRound);
        visit("isExtraRound", isExtraRound);
        visit("isSameDiceCashReward", isSameDiceCashReward);
        visit("sameDiceCashRewardAmount", sameDiceCashRewardAmount);
        visit("isTwiceSameDice", isTwiceSameDice);
        visit("needStayPrisonRound", needStayPrisonRound);
        visit("pendingOutPrisonAnim", pendingOutPrisonAnim);
        visit("needStayHotelRound", needStayHotelRound);
        visit("restRoundByDaoDan", restRoundByDaoDan);
        visit("restRoundByFreeze", restRoundByFreeze);
        visit("restRoundByDilei", restRoundByDilei);
        visit("restRoundByZhaDan", restRoundByZhaDan);
        visit("restRoundByDingShiZhaDan", restRoundByDingShiZhaDan);
        visit("restRoundByEvent", restRoundByEvent);
        visit("restRoundByYunShi", restRoundByYunShi);
        visit("plotAppreciationRound", plotAppreciationRound);
        visit("ownPlotStopRentRound", ownPlotStopRentRound);
        visit("restRoundZhaYaoBao", restRoundZhaYaoBao);
        visit("DingShiZhaDanRemainStep", DingShiZhaDanRemainStep);
        visit("misfortuneRemainRound", misfortuneRemainRound);
        visit("misfortuneTollIncreasePercent", misfortuneTollIncreasePercent);
        visit("misfortuneSkipNextTurnEnd", misfortuneSkipNextTurnEnd);
        visit("WuGuiRound", WuGuiRound);
        visit("BananaRound", BananaRound);
        visit("ReturnWallRound", ReturnWallRound);
        visit("StayRound", StayRound);
        visit("ForceCurrentPlotSettlement", ForceCurrentPlotSettlement);
        visit("UsedMoveCardThisRound", UsedMoveCardThisRound);
        visit("ForceMoveCardBlockedThisRound", ForceMoveCardBlockedThisRound);
        visit("BuffActorId", BuffActorId);
        visit("BaoHuZhaoRound", BaoHuZhaoRound);
        visit("FreePassRound", FreePassRound);
        visit("FanZhuanRound", FanZhuanRound);
        visit("GuanXingRound", GuanXingRound);
        visit("DoubleStepRound", DoubleStepRound);
        visit("ChooseDistinationRound", ChooseDistinationRound);
        visit("chaFengRound", chaFengRound);
        visit("nextDiceAddStep", nextDiceAddStep);
        visit("nextMoveCollisionRestRound", nextMoveCollisionRestRound);
        visit("nextRentIncreasePercent", nextRentIncreasePercent);
        visit("nextPassiveMustTrigger", nextPassiveMustTrigger);
        visit("rolePassiveFailTimes", rolePassiveFailTimes);
        visit("activeLuZhang", activeLuZhang);
        visit("activeZhaYaoBao", activeZhaYaoBao);
        visit("activeBanDao", activeBanDao);
        visit("SuperSkipRemainRound", SuperSkipRemainRound);
        visit("SuperSkipStep", SuperSkipStep);
    }

    // Prepares the record for a new seat. What the seat is (a bot or not), the last dice and the events met
    // stay.
    void Init(int seatIndex);

    // The services through which this player acts. They belong to PlayerServiceManager, which makes them on
    // first use at the latest, and are not saved.
    PlayerFinanceService& FinanceService();
    PlayerCardService& CardService();
    PlayerMovementService& MovementService();

    const RoleItem* RoleConfig() const;  // none without a role
    std::string LogName() const;         // for the log only: Chinese in every language
    const PlotItem* CurPosPlotConfig() const;
    const PlotItem* NextPosPlotConfig() const;
    std::vector<std::shared_ptr<PlotData>> PlotDatas() const;  // the squares owned

    bool IsHasMoveFuff() const;  // a move card is in effect
    bool IsMoveCardBlocked() const;

    // The rest counters run side by side: the largest says how many turns are left.
    int TotalRestRound(bool includePrison) const;
    void SkipRound();  // spends one resting turn
    void ClearRestRound();

    void EnterRound();     // the player's turn begins
    void ResetTempData();  // clears what counts for one turn only
    void RecordRandomEvent(int eventId);

    // Misfortune raises the tolls that the player pays, for four turn ends after the turn in which it came.
    void ApplyMisfortune(int percent);
    int ApplyMisfortuneToToll(int amount) const;
    bool TryTransferMisfortuneTo(const std::shared_ptr<PlayerData>& receiver);
    void TickMisfortuneOnTurnEnd();

    // Not saved: makes a running presentation of the octopus's passive stale.
    int crazyOctopusPassiveVersion = 0;
    engine::RoutineHandle crazyOctopusPassivePresentation;

private:
    friend class PlayerServiceManager;
    PlayerServices& Services();
    std::weak_ptr<PlayerServices> services_;
};

}  // namespace Zantor
