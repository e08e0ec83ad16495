// The turn as a sequence of states. There is one object for each state, made with the machine and used again
// at every entry; what an entry leaves behind (a routine, a callback) guards itself with a counter.
//
// Changes nest: a state may ask for another from within OnEnter, and goes on when that change is complete.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "game/GameTypes.h"

namespace Zantor {

class GameStateMachine;

class IGameState : public std::enable_shared_from_this<IGameState> {
public:
    virtual ~IGameState() = default;
    virtual std::string Name() const;  // of its class, for the log
    virtual void OnEnter() {}
    virtual void OnExit() {}

    GameStateMachine* StateMachine = nullptr;
};

class GameStateMachine {
public:
    virtual ~GameStateMachine() = default;

    // The first object of a key stays.
    void RegisterState(PlayGameProcedure stateType, std::shared_ptr<IGameState> state);

    // Leaves the current state and enters the new one, also when they are the same; only waiting for cards or
    // dice is not begun anew while it goes on.
    void ChangeState(PlayGameProcedure newStateType);

    PlayGameProcedure GetCurrentStateType() const { return _currentType; }
    const std::shared_ptr<IGameState>& CurrentState() const { return _currentState; }
    const std::shared_ptr<IGameState>& PreviousState() const { return _previousState; }

private:
    std::map<PlayGameProcedure, std::shared_ptr<IGameState>> _states;
    std::shared_ptr<IGameState> _currentState, _previousState;
    PlayGameProcedure _currentType = PlayGameProcedure::None;
};

// The game's own machine, with its 40 states.
class ZantorGameStateMachine : public GameStateMachine {
public:
    ZantorGameStateMachine();

private:
    void RegisterRoundStates();
    void RegisterDiceStates();
    void RegisterArrivalStates();
};

// A state that only marks what the turn is busy with. Empty texts are not logged.
class MarkerState : public IGameState {
public:
    MarkerState(std::string name, std::string entering, std::string leaving,
                std::function<void()> enter = nullptr)
        : name_(std::move(name)),
          entering_(std::move(entering)),
          leaving_(std::move(leaving)),
          enter_(std::move(enter)) {}
    std::string Name() const override { return name_; }
    void OnEnter() override;
    void OnExit() override;

private:
    std::string name_, entering_, leaving_;
    std::function<void()> enter_;
};

}  // namespace Zantor
