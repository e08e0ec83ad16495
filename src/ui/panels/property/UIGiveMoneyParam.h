// Money that passes from one player to another.
#pragma once
#include <functional>
#include <string>

#include "engine/core/Vectors.h"
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UIGiveMoneyParam : PanelParam {
    std::string title;
    std::string startTips;  // until the money moves; empty shows the amount at once
    std::string endTips;    // when it reaches the receiver
    engine::Color endTipsColor;
    int Count = 0;
    std::shared_ptr<PlayerData> GiveRole, GetRole;
    std::shared_ptr<PlayerData> AngryVoiceRole;  // who complains; none means the giver
    Action OnClose;                              // when the giver did not go broke
    Action OnGoBroke;                            // before the giver's bankruptcy starts
    Action OnShow;
    std::function<void(int amount)> OnPaySuccessWithAmount;  // as soon as the money has moved

    void Complete() override { Run(OnClose); }
};

}  // namespace Zantor
