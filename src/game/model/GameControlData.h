// The running game as a whole, as the saved game holds it. Every field below is saved under its name and in
// this order.
#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "game/GameTypes.h"
#include "game/model/PlayerData.h"

namespace Zantor {

struct RandomEvent;

// Whether the current seat has had its turn: a resumed game either goes on behind it or gives it its turn.
enum class SeatTurnStage {
    Played = 0,
    Due = 1,
    DueAndCountedDown = 2,  // the countdowns of the turn's beginning have run
    Begun = 3               // and whatever lay under him has gone off: he may throw
};

struct GameControlData {
    static constexpr int AllBotSeatCount = 4;

    PlayGameProcedure playGameProcedure = PlayGameProcedure::None;  // current turn state
    int curPlayerIndex = 0;                                         // seat index of the current player
    int startPlayerCount = 0;                                       // players at the start of the game
    int robotCount = 3;                                             // bot seats asked for
    int bindOrderDiceTotal = 0;                                     // dice total thrown while binding
    int curRound = 0;                                               // current round
    int curRate = 0;                     // interest on PlayerData::invest in percent, which no game pays
    int priceIndex = 0;                  // price index in percent; scales every rent
    int housePriceBubbleRound = 0;       // rounds left of the house-price bubble (purchase prices halved)
    std::vector<int> soldLotterys;       // kept for the file's form
    int lotteryMissRound = 0;            // kept for the file's form
    int PropFactoryCollectCount = 0;     // kept for the file's form
    std::vector<std::uint32_t> diceIds;  // hardware ids of the two bound dice
    int lastPlayerRoundSound = -1;       // kept for the file's form
    RandomEventDegree lastRandomEventDegree = RandomEventDegree::None;  // kept for the file's form
    std::vector<int> occurredNoRepeatEventIds;  // ids of the no-repeat random events already met
    int devilCardTransferCount = 0;             // transfers of the devil card
    int bankruptBombDuckSkillUseCount = 0;      // highest bombDuckSkillUseCount of the players removed so far
    std::vector<int> publicTreasureSquares;     // squares of the public treasures
    std::vector<int> acquiredCardIds;           // every card anybody received: some come once a game
    std::vector<int> completedGuides;           // ids of the tutorial steps completed
    int curGuideId = 0;                         // tutorial step in progress
    SeatTurnStage seatTurnStage = SeatTurnStage::Played;
    std::vector<std::shared_ptr<PlayerData>> goBrokePlayers;  // eliminated, the first one first

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("playGameProcedure", playGameProcedure);
        visit("curPlayerIndex", curPlayerIndex);
        visit("startPlayerCount", startPlayerCount);
        visit("robotCount", robotCount);
        visit("bindOrderDiceTotal", bindOrderDiceTotal);
        visit("curRound", curRound);
        visit("curRate", curRate);
        visit("priceIndex", priceIndex);
        visit("housePriceBubbleRound", housePriceBubbleRound);
        visit("soldLotterys", soldLotterys);
        visit("lotteryMissRound", lotteryMissRound);
        visit("PropFactoryCollectCount", PropFactoryCollectCount);
        visit("diceIds", diceIds);
        visit("lastPlayerRoundSound", lastPlayerRoundSound);
        visit("lastRandomEventDegree", lastRandomEventDegree);
        visit("occurredNoRepeatEventIds", occurredNoRepeatEventIds);
        visit("devilCardTransferCount", devilCardTransferCount);
        visit("bankruptBombDuckSkillUseCount", bankruptBombDuckSkillUseCount);
        visit("publicTreasureSquares", publicTreasureSquares);
        visit("acquiredCardIds", acquiredCardIds);
        visit("completedGuides", completedGuides);
        visit("curGuideId", curGuideId);
        visit("seatTurnStage", seatTurnStage);
        visit("goBrokePlayers", goBrokePlayers);
    }

    void Reset();  // for a new game; the turn state and the dice stay
    bool IsAllBotMatch() const { return robotCount == AllBotSeatCount; }
    bool CanTriggerRandomEvent(const RandomEvent* event) const;
    void RecordNoRepeatEvent(const RandomEvent* event);
};

}  // namespace Zantor
