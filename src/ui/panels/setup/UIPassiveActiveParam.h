// A role's passive skill worked.
#pragma once
#include <string>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UIPassiveActiveParam : PanelParam {
    std::shared_ptr<PlayerData> player;
    int roleId = 0;
    std::string acquiredCardName;  // empty when it gave no card
    bool playVoice = true;
};

}  // namespace Zantor
