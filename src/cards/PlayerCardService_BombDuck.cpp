// The duck's mines, and what they cost. Until cards have their effects, they cost nothing.

#include "cards/PlayerCardService.h"
#include "game/model/PlotData.h"

namespace Zantor {

bool PlayerCardService::ActiveBombDuckDilei(const Plot& plot, Action onClose, bool showTips) {
    const bool mined = std::exchange(plot->bombDuckDileiOwnerRoleId, 0) >= 1;
    if (onClose) onClose();
    return mined;
}

int PlayerCardService::ApplyBombDuckTrapFee(int ownerRoleId, CardType trapType, int& requiredFee,
                                            bool& goBroke) {
    requiredFee = 0;
    goBroke = false;
    return 0;
}
int PlayerCardService::CalculateBombDuckTrapFee(int skillUseCount) {
    return 0;
}
int PlayerCardService::TransferBombDuckTrapFee(const PlayerPtr& payer, const PlayerPtr& owner, int fee) {
    return 0;
}

void PlayerCardService::GetBombDuckTrapBaseFeeRange(int& minimum, int& maximum) {
    minimum = 40;
    maximum = 80;
}
void PlayerCardService::GetBombDuckTrapFeeRange(int skillUseCount, int& minimum, int& maximum) {
    GetBombDuckTrapBaseFeeRange(minimum, maximum);
}

}  // namespace Zantor
