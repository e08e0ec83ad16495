// Explosions on a square. Until cards have their effects, nobody is hurt.
#include "cards/PlayerCardService.h"
#include "game/model/PlotData.h"

namespace Zantor {

void PlayerCardService::ActiveDilei(const Plot& plot, Players& damaged, Players& shielded) {
    ActiveDilei(plot, damaged, shielded, damaged, shielded);
}

void PlayerCardService::ActiveDilei(const Plot& plot, Players& damaged, Players& shielded,
                                    Players& detonationDamaged, Players& detonationShielded) {
    plot->isHasDilei = false;
    plot->bombDuckDileiOwnerRoleId = 0;
}

void PlayerCardService::ActiveZhaYaoBao(const Plot& plot, Players& damaged, Players& shielded) {
    ActiveZhaYaoBao(plot, damaged, shielded, damaged, shielded);
}

void PlayerCardService::ActiveZhaYaoBao(const Plot& plot, Players& damaged, Players& shielded,
                                        Players& detonationDamaged, Players& detonationShielded) {
    plot->isHasZhaYaoBao = false;
    plot->bombDuckZhaYaoBaoOwnerRoleId = 0;
}

}  // namespace Zantor
