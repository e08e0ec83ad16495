// Explosions on a square. Until cards have their effects, nobody is hurt.
#include "cards/PlayerCardService.h"
#include "game/model/PlayerMovementService.h"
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

void PlayerCardService::ActiveDingShiZhaDan(const Plot& plot, Players& damaged, Players& shielded) {
    ActiveDingShiZhaDan(plot, damaged, shielded, damaged, shielded);
}

void PlayerCardService::ActiveDingShiZhaDan(const Plot& plot, Players& damaged, Players& shielded,
                                            Players& detonationDamaged, Players& detonationShielded) {
    plot->isHasZhaDanMaiRu = false;
}

void PlayerCardService::ApplyDamageOnPlot(CardType card, int square, Players& damaged, Players& shielded,
                                          Players* detonationDamaged, Players* detonationShielded,
                                          const std::string& damageSource) {}
void PlayerCardService::ApplyDetonationDamage(CardType card, const PlayerPtr& player, Players& damaged,
                                              const std::string& damageSource) {}
void PlayerCardService::CheckPlotDetonations(int square, Players& damaged, Players& shielded) {}
void PlayerCardService::CheckDetonated(CardType card, int square, Players& damaged, Players& shielded,
                                       int ignoredRoleId) {}
void PlayerCardService::ApplyExplosionOnCurrentPlot(CardType card, const Plot& plot, Players& damaged,
                                                    Players& shielded, Players& detonationDamaged,
                                                    Players& detonationShielded) {}
void PlayerCardService::ApplyAttachedDingShiZhaDanOnCurrentPlot(const Plot& plot, Players& damaged,
                                                                Players& shielded, Players& detonationDamaged,
                                                                Players& detonationShielded) {}

std::string PlayerCardService::GetCardDamageName(CardType card) {
    return {};
}
std::string PlayerCardService::GetExplosionRestTips(CardType card) {
    return {};
}

int PlayerCardService::NormalizePlotPos(int pos) {
    return PlayerMovementService::NormalizePlotPos(pos);
}

}  // namespace Zantor
