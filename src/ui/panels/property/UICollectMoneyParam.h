// One player collects money from others.
#pragma once
#include <string>
#include <vector>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UICollectMoneyTarget {
    std::shared_ptr<PlayerData> GiveRole;
    int Count = 0;
};

struct UICollectMoneyParam : PanelParam {
    std::string title;  // empty means the panel's own
    std::vector<UICollectMoneyTarget> targets;
    std::shared_ptr<PlayerData> GetRole;
    bool CashOnly = false;  // never touches investments
    Action OnClose;         // when nobody went broke

    void Complete() override { Run(OnClose); }
};

}  // namespace Zantor
