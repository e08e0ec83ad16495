// Money that comes or goes, as the main screen shows it.
#pragma once
#include <memory>

namespace Zantor {

struct PlayerData;

struct UICashChangeData {
    std::shared_ptr<PlayerData> playerData;
    int change = 0;
    bool isInvest = false;  // of the investment, not of the cash
};

}  // namespace Zantor
