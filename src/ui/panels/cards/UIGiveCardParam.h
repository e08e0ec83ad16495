// A card passes from one player to another.
#pragma once
#include <string>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UIGiveCardParam : PanelParam {
    std::string title, endTips;
    int cardId = 0;
    std::shared_ptr<PlayerData> GiveRole, GetRole;
    Action OnClose, OnShow;

    void Complete() override { Run(OnClose); }
};

}  // namespace Zantor
