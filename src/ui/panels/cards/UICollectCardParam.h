// One player collects cards from others.
#pragma once
#include <string>
#include <vector>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UICollectCardTarget {
    std::shared_ptr<PlayerData> GiveRole;
    int CardId = 0;
};

struct UICollectCardParam : PanelParam {
    std::string title;  // empty means the panel's own
    std::vector<UICollectCardTarget> targets;
    std::shared_ptr<PlayerData> GetRole;
    Action OnClose;

    void Complete() override { Run(OnClose); }
};

}  // namespace Zantor
