#include "game/flow/GameStateMachine.h"

#include "engine/core/Log.h"
#include "engine/core/TypeName.h"

namespace Zantor {

std::string IGameState::Name() const {
    return engine::TypeName(typeid(*this));
}

void GameStateMachine::RegisterState(PlayGameProcedure stateType, std::shared_ptr<IGameState> state) {
    const auto [entry, added] = _states.emplace(stateType, std::move(state));
    if (added) entry->second->StateMachine = this;
}

void GameStateMachine::ChangeState(PlayGameProcedure newStateType) {
    if (newStateType == PlayGameProcedure::WaitUsePropOrThrowDice && _currentType == newStateType) return;
    const auto found = _states.find(newStateType);
    if (found == _states.end()) {
        engine::LogWarning("未注册的状态: {0}", newStateType);
        return;
    }
    std::string ended;
    if (const auto state = _currentState) {
        ended = state->Name();
        state->OnExit();
        _previousState = state;
    }
    const auto state = found->second;
    engine::LogInfo("状态切换: {0} -> {1}", ended, state->Name());
    _currentState = state;
    _currentType = newStateType;
    state->OnEnter();
}

ZantorGameStateMachine::ZantorGameStateMachine() {
    RegisterRoundStates();
    RegisterDiceStates();
    RegisterArrivalStates();
}

void MarkerState::OnEnter() {
    if (!entering_.empty()) engine::LogInfo(entering_);
    if (enter_) enter_();
}

void MarkerState::OnExit() {
    if (!leaving_.empty()) engine::LogInfo(leaving_);
}

}  // namespace Zantor
