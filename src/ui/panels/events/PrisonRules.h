// Which penalties the prison's wheels offer, and what the two dice mean. "UIPrison"
#pragma once
#include <memory>
#include <vector>

#include "foundation/config/ConfigRecords.h"

namespace Zantor {

struct PlayerData;

namespace PrisonRules {

inline constexpr int NoPunish = 0, Cash = 1, Cards = 2, Rest = 3;  // what a penalty's itemId means

using Player = std::shared_ptr<PlayerData>;

// For so many cells; where the tables have fewer, the last are empty.
std::vector<PrisonData> GetPenalties(std::size_t cells);
std::vector<int> GetCoefficients(std::size_t cells);

// A penalty times a coefficient.
struct Sentence {
    PrisonData penalty;
    int coefficient = 0;

    // So much cash, so many rounds.
    int GetPunishAmount(const Player& player) const;
    bool IsPunished(const Player& player) const;
};

// The cards that he would lose, any of those that may leave him.
std::vector<int> ChooseCards(const Player& player, int count);
// True when he had less cash than that.
bool GetPunish(const Sentence& sentence, const Player& player, const std::vector<int>& cards);
// The same, and the turn goes on, or his bankruptcy begins.
void Serve(const Sentence& sentence, const Player& player, const std::vector<int>& cards);

// Nothing in the game calls this: the dice choose. A penalty's place, drawn by weight, or -1 for an empty
// list.
int SelectLuckyWheelDataIndexByWeight(const std::vector<PrisonData>& penalties);

}  // namespace PrisonRules
}  // namespace Zantor
