// Hail falls on squares, one after the other.
#pragma once
#include <vector>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UIBaoFengParam : ClosingParam {
    static constexpr std::size_t MostSquares = 20;

    std::shared_ptr<PlayerData> player;        // his own square is spared
    std::vector<int> squares;                  // in the order of being hit
    std::function<bool(int square)> onImpact;  // settles it; whether a player was hit

    // The hail has reached a square, which is settled once.
    bool Land(int square);
    // Also settles where nobody has seen it land.
    void Complete() override;

private:
    std::vector<int> landed_;
};

}  // namespace Zantor
