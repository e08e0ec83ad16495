// What the states of a turn share.
#pragma once
#include <functional>
#include <memory>

#include "game/flow/GameStateMachine.h"
#include "game/model/PlayerData.h"

namespace Zantor {

class GameControlMgr;
class PlayerMovementService;

GameControlMgr& Control();
std::shared_ptr<PlayerData> CurrentPlayer();  // a turn always has one
PlayerMovementService& CurrentMovement();

// Goes on when a voice has been heard. One that is dropped without a word must not hold the turn for ever, so
// the turn goes on after a while in any case; and it does so only while the same state is current.
void AfterVoice(const std::function<void(std::function<void()> heard)>& say, std::function<void()> goOn);

class FirstAlloctAssetState : public MarkerState {
public:
    FirstAlloctAssetState() : MarkerState("FirstAlloctAssetState", "", "退出首次分配资产状态") {}

    // --- Nothing in the game calls this.
    void OnFirstAlloctAssetDone();
};

}  // namespace Zantor
