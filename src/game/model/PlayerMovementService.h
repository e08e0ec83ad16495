// How a player's piece moves and what comes of it.
#pragma once
#include <memory>

namespace Zantor {

struct PlayerData;

class PlayerMovementService {
public:
    explicit PlayerMovementService(std::shared_ptr<PlayerData> player) : _player(std::move(player)) {}
    PlayerMovementService(const PlayerMovementService&) = delete;

    const std::shared_ptr<PlayerData>& Player() const { return _player; }

    void ChangeToWaitMovePieceAfterPassCardShop();

private:
    std::shared_ptr<PlayerData> _player;
};

}  // namespace Zantor
