// Owns the saved game.
#pragma once
#include <memory>

#include "foundation/save/GameSave.h"
#include "foundation/SingletonMono.h"

namespace Zantor {

class GameSaveMgr : public SingletonMono<GameSaveMgr> {
public:
    std::shared_ptr<GameSave> gameSave;
};

}  // namespace Zantor
