// The saved game: the whole state of the game in one record. The managers work on its lists in place, so
// replacing the record replaces the state.
#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "game/model/GameControlData.h"
#include "game/model/PlayerData.h"
#include "game/model/PlotData.h"

namespace Zantor {

struct GameSave {
    std::optional<std::string> appVersion;
    int appBuild = -1;
    int saveCompatibilityVersion = 1;
    std::int64_t lastSavedUtcSeconds = 0;
    std::optional<std::string> boardId;
    std::shared_ptr<GameControlData> gameControlData = std::make_shared<GameControlData>();
    std::vector<std::shared_ptr<PlotData>> plotDatas;
    std::vector<std::shared_ptr<PlayerData>> playerDatas;
};

}  // namespace Zantor
