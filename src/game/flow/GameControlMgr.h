// The game controller: where the app and the turn are, whose turn it is, and the managers of the running
// game. Whoever may run without a game asks haveInstance() first.
#pragma once
#include <memory>

#include "foundation/SingletonMono.h"
#include "game/GameTypes.h"

namespace Zantor {

struct GameControlData;
struct GameSave;
struct PlayerData;
class PlayerMgr;
class PlayerMovementService;
class PlotMgr;

class GameControlMgr : public SingletonMono<GameControlMgr> {
public:
    GameControlMgr();
    ~GameControlMgr() override;

    GameMainProcedure MainProcedure() const { return mainProcedure_; }
    void SetMainProcedure(GameMainProcedure procedure) { mainProcedure_ = procedure; }
    PlayGameProcedure GetCurrentState() const;

    // The record that the saved-game manager holds now, and its parts. None before there is one.
    std::shared_ptr<Zantor::GameSave> GameSave() const;
    std::shared_ptr<Zantor::GameControlData> GameControlData() const;
    std::shared_ptr<PlayerData> CurPlayerData() const;
    PlayerMovementService* CurMovementService() const;
    std::shared_ptr<PlayerData> GetPlayerDataByRoleIdIncludingGoBroke(int roleId) const;

    Zantor::PlayerMgr& PlayerMgr() { return *playerMgr_; }
    Zantor::PlotMgr& PlotMgr() { return *plotMgr_; }

    // Rises with every change of the turn's state: work that resumes later compares it.
    int BotStateVersion() const { return botStateVersion_; }
    bool IsReturningToGameSelection() const { return isReturningToGameSelection_; }
    bool IsPreparingResume() const { return isPreparingResume_; }
    bool IsChargingInputBlocked() const { return false; }

    bool IsAfterTwoPlayersEliminated() const;
    bool HasAtLeastUnownedProperties(int minimumCount) const;

    // Tests of what happens within a turn replace these.
    virtual void ChangeGameState(PlayGameProcedure state);
    virtual void NextPlayer();
    virtual void BeginBankruptcy(const std::shared_ptr<PlayerData>& player);
    void GoBroke(const std::shared_ptr<PlayerData>& player);

private:
    GameMainProcedure mainProcedure_ = GameMainProcedure::EnterGame;
    std::unique_ptr<Zantor::PlayerMgr> playerMgr_;
    std::unique_ptr<Zantor::PlotMgr> plotMgr_;
    int botStateVersion_ = 0;
    bool isReturningToGameSelection_ = false;
    bool isPreparingResume_ = false;
};

}  // namespace Zantor
