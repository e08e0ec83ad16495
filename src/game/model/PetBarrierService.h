// A pet stands guard on the square behind its owner. Others who would pass it stop there, and it vanishes
// when they do. Where it stands is kept in its owner's PlayerData.
#pragma once
#include <memory>
#include <vector>

namespace Zantor {

struct PlayerData;

class PetBarrierService {
public:
    using Player = std::shared_ptr<PlayerData>;

    // Always the square before in board order, whichever way the owner goes.
    static int GetBehindSquare(int position, bool counterClockwise);

    // Whose pet stands there; the mover's own never counts. Any pet counts without a mover.
    static Player FindOwner(const std::vector<Player>& players, int square, const Player& mover);
    static Player GetBlockingOwner(const Player& mover, int square);
    static bool HasPetAt(int square) { return GetBlockingOwner(nullptr, square) != nullptr; }

    // How far the mover gets.
    static int ClampMoveSteps(const Player& mover, int moveSteps, bool clockwise);

    // Both remove pets and tell whether there were any.
    static bool ConsumeAt(const Player& mover, int square);
    static bool ClearAt(int square);
};

}  // namespace Zantor
