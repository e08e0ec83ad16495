// The seats of the running game, on the saved game's own list.
#pragma once
#include <memory>
#include <vector>

namespace Zantor {

struct CardItem;
struct GameSave;
struct PlayerData;
class GameControlMgr;

class PlayerMgr {
public:
    using Players = std::vector<std::shared_ptr<PlayerData>>;

    explicit PlayerMgr(GameControlMgr& gameControlMgr) : _gameControlMgr(gameControlMgr) {}

    const Players& PlayerDatas() const;  // the live list; empty without a saved game
    int PlayerCount() const;             // seats with a role

    // Each gives the first that fits, or none.
    std::shared_ptr<PlayerData> GetPlayerData(int index) const;
    std::shared_ptr<PlayerData> GetPlayerDataByRoleId(int roleId) const;
    Players GetPlayerListByPos(int pos) const;

    void ResetPlayerData();
    void AddPlayer();  // the seat being bound, unless it is there
    void RemovePlayer(int index);
    void FillEmptySeatsWithBots();

    std::vector<const CardItem*> GetDefaultCards(const std::shared_ptr<PlayerData>& player) const;
    void GiveDefaultCards();

private:
    GameControlMgr& _gameControlMgr;
};

}  // namespace Zantor
