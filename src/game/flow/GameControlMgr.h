// The game controller: the app's main procedure, the turn's state and whose turn it is.
#pragma once
#include "foundation/SingletonMono.h"
#include "game/GameTypes.h"

namespace Zantor {

class GameControlMgr : public SingletonMono<GameControlMgr> {
public:
    GameMainProcedure MainProcedure() const { return mainProcedure_; }

private:
    GameMainProcedure mainProcedure_ = GameMainProcedure::EnterGame;
};

}  // namespace Zantor
