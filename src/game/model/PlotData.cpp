#include "game/model/PlotData.h"

#include "engine/core/Lists.h"
#include "foundation/config/ConfigMgr.h"
#include "game/model/PetBarrierService.h"

namespace Zantor {

const PlotItem* PlotData::Config() const {
    return ConfigMgr::Instance()->GetPlotItem(id);
}

void PlotData::EnterPlot(int roleId) {
    engine::AddOnce(playerRoles, roleId);
}
void PlotData::LeavePlot(int roleId) {
    std::erase(playerRoles, roleId);
}

void PlotData::CleanTrap() {
    PlotData clean(id);
    clean.owner = owner;
    clean.level = level;
    clean.isRecovered = isRecovered;
    clean.playerRoles = std::move(playerRoles);
    *this = std::move(clean);
}

void PlotData::ClearBombDuckSpecialTrap() {
    bombDuckDileiOwnerRoleId = 0;
    bombDuckZhaYaoBaoOwnerRoleId = 0;
}

bool PlotData::CanUpOrDownType() const {
    const PlotItem* config = Config();
    if (!config) return false;
    switch (config->type) {
        case PlotType::City:
        case PlotType::ReturnStation:
        case PlotType::Hotel:
        case PlotType::PropFactory:
        case PlotType::ShoppingPlaza:
            return true;
        default:
            return false;
    }
}

bool PlotData::HasTeamEffect() const {
    return teamMineRound >= 1 || teamFogRound >= 1 || teamGuidedBombTargetRoleId >= 1 ||
           teamGuidedFogTargetRoleId >= 1 || isHasTeamDrunkFogBomb;
}

bool PlotData::IsHasNonBombDuckPlaceTrap() const {
    return isHasDilei || isHasLuZhang || isHasBanDao || isHasZhaDanMaiRu || isHasZhaYaoBao || HasTeamEffect();
}
bool PlotData::IsHasPlaceTrap() const {
    return IsHasNonBombDuckPlaceTrap() || IsHasBombDuckDiLei();
}
bool PlotData::IsHasTrap() const {
    return IsHasPlaceTrap() || tourismSeasonRound >= 1 || tourismOffSeasonRound >= 1 || xieYeRound >= 1 ||
           streetDoubleRound >= 1;
}
bool PlotData::HasPetBarrier() const {
    return PetBarrierService::HasPetAt(id);
}
bool PlotData::HasBoardEffect() const {
    return IsHasTrap() || HasPetBarrier();
}

}  // namespace Zantor
