// Two players exchange a card.
#pragma once
#include <string>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UIExchangeCardParam : PanelParam {
    std::string title, endTips;    // empty means the panel's own
    int cardId1 = 0, cardId2 = 0;  // what each of them gives
    std::shared_ptr<PlayerData> player1, player2;
    Action OnClose;

    void Complete() override { Run(OnClose); }
};

}  // namespace Zantor
