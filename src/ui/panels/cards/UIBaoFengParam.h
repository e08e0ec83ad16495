// Hail falls on squares, one after the other.
#pragma once
#include <vector>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UIBaoFengParam : ClosingParam {
    std::shared_ptr<PlayerData> player;
    std::vector<int> squares;                  // in the order of being hit
    std::function<bool(int square)> onImpact;  // settles it; whether a player was hit

    void Complete() override {
        if (onImpact)
            for (int square : std::vector(squares)) onImpact(square);
        Run(onClose);
    }
};

}  // namespace Zantor
