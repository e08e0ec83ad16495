// The duck's mines, and what they cost. Until cards have their effects, they cost nothing.

#include "cards/PlayerCardService.h"
#include "game/model/PlotData.h"

namespace Zantor {

bool PlayerCardService::ActiveBombDuckDilei(const Plot& plot, Action onClose, bool showTips) {
    const bool mined = std::exchange(plot->bombDuckDileiOwnerRoleId, 0) >= 1;
    if (onClose) onClose();
    return mined;
}

std::vector<int> PlayerCardService::GetBombDuckLineSquares(int square) {
    const int before = ((square - 1) % 36 + 36) % 36;
    std::vector<int> line;
    for (int i = 1; i <= 8; ++i) line.push_back(before / 9 * 9 + i);
    return line;
}

void PlayerCardService::GetBombDuckTrapFeeRange(int skillUseCount, int& minimum, int& maximum) {
    minimum = 40;
    maximum = 80;
}

}  // namespace Zantor
