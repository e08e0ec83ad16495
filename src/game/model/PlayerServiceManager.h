// Makes and owns the three services of each player.
#pragma once
#include <map>
#include <memory>
#include <vector>

#include "foundation/Singleton.h"

namespace Zantor {

struct PlayerData;
struct PlayerServices;
class PlayerCardService;
class PlayerFinanceService;
class PlayerMovementService;

class PlayerServiceManager : public Singleton<PlayerServiceManager> {
public:
    using Players = std::vector<std::shared_ptr<PlayerData>>;

    PlayerServiceManager();
    ~PlayerServiceManager();

    // For a game that begins or goes on: new services for every player, and everything that follows from the
    // squares' owners and the players' positions is brought in line.
    void Initialize(const Players& playerList);

    void AddPlayer(const std::shared_ptr<PlayerData>& player);
    void RemovePlayer(int roleId);  // his services are no longer found; the seat is PlayerMgr's to remove

private:
    friend struct PlayerData;
    std::shared_ptr<PlayerServices> Make(const std::shared_ptr<PlayerData>& player);
    PlayerServices* Find(int roleId, const char* service) const;

    std::map<int, std::shared_ptr<PlayerServices>> byRole_;
    // All that were made for this game and the one before. A callback of a move that was under way may still
    // come back to the service that it left.
    std::vector<std::shared_ptr<PlayerServices>> made_, madeBefore_;

public:
    // --- Uncalled: nothing in the game calls these.
    // None, and a warning, for a role that nobody plays.
    PlayerFinanceService* GetFinanceService(int roleId) const;
    PlayerCardService* GetCardService(int roleId) const;
    PlayerMovementService* GetMovementService(int roleId) const;
    PlayerFinanceService* GetFinanceServiceByIndex(int index) const;
    PlayerCardService* GetCardServiceByIndex(int index) const;
    PlayerMovementService* GetMovementServiceByIndex(int index) const;
    std::vector<PlayerFinanceService*> GetAllFinanceServices() const;
    std::vector<PlayerCardService*> GetAllCardServices() const;
    std::vector<PlayerMovementService*> GetAllMovementServices() const;

private:
    PlayerServices* FindByIndex(int index, const char* service) const;
};

}  // namespace Zantor
