// A missile flies to a player.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UIDaoDanAnimParam : ClosingParam {
    std::shared_ptr<PlayerData> target;
    int sourceSquare = 0;
    bool clockwise = true;
    Action onReady;  // the presentation has started

    void Complete() override {
        Run(onReady);
        Run(onClose);
    }
};

}  // namespace Zantor
