// Treasures under the squares. Private ones are buried by a card and found only by their owner; public ones
// come with an event and belong to whoever stops there first. Both are kept in the saved game.
#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "engine/scene/Routine.h"

namespace Zantor {

struct PlayerData;
struct PlotData;

class TreasureCardService {
public:
    using Action = std::function<void()>;
    using Player = std::shared_ptr<PlayerData>;
    using Plots = std::vector<std::shared_ptr<PlotData>>;

    static constexpr int CashReward = 1000, CardRewardCount = 2;
    static constexpr int HintSquareCount = 1;  // squares ahead of a treasure that hint at it, its own first

    static std::vector<int> GetBurialCandidates(const Player& owner);
    static bool TryBury(const Player& owner);
    static engine::Routine BuryAndReveal(Player owner, Action onComplete);

    static bool CanClaim(const Player& player, int square);
    // A public treasure first; the player's own one stays for another time then. False when there is none,
    // and nothing is called.
    static bool TryClaim(const Player& player, int square, Action onComplete);

    static Plots GetPublicTreasureCandidates();
    static Plots PlacePublicTreasures();  // two or none

    static int GetHintOffset(const Player& turnPlayer, int square);  // -1 for no hint
};

}  // namespace Zantor
