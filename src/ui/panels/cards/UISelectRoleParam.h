// The current player chooses another one.
#pragma once
#include <string>
#include <vector>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct CardItem;
struct PlayerData;

struct UISelectRoleParam : ClosingParam {
    const CardItem* cardItem = nullptr;  // its tip is the title
    std::string titleOverride;
    int from = 0;                                         // 1 shows how many cards each one holds
    std::vector<std::shared_ptr<PlayerData>> playerList;  // never empty
    bool showCardCount = false;
    std::function<void(std::shared_ptr<PlayerData>)> OnChooseAction;  // after the close
    std::function<void(std::shared_ptr<PlayerData>)> OnSwitchAction;
    Action onShow;

    void Complete() override {
        Run(onClose);
        if (!playerList.empty()) Run(OnChooseAction, playerList.front());
    }
};

}  // namespace Zantor
