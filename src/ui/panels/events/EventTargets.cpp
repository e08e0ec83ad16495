#include "ui/panels/events/EventTargets.h"

#include "foundation/config/ConfigRecords.h"

namespace Zantor {

bool EventTargets::CanRise(const PlotData& plot) {
    return plot.CanUpOrDownType() && plot.level < PlotData::MaxLevel;
}

bool EventTargets::CanFall(const PlotData& plot) {
    return plot.owner > 0 && plot.CanUpOrDownType() && plot.level > 0;
}

bool EventTargets::CanBeGivenAway(const PlotData& plot) {
    return plot.owner == 0 && plot.CanUpOrDownType();
}

bool EventTargets::IsCityOfStreet(const PlotData& plot, const PlayerData& player) {
    const PlotItem *here = player.CurPosPlotConfig(), *config = plot.Config();
    return here && config && config->contry == here->contry && config->type == PlotType::City;
}

bool EventTargets::IsSpecialDestination(const PlotData& plot) {
    const PlotItem* config = plot.Config();
    return config && (config->type == PlotType::ShoppingPlaza || config->type == PlotType::Hotel ||
                      config->type == PlotType::ReturnStation || config->type == PlotType::PropFactory);
}

bool EventTargets::CanBearRoadblock(const PlotData& plot) {
    return plot.playerRoles.empty() && plot.CanPlaceTrapOverBombDuckSpecial(CardType::LuZhang);
}

}  // namespace Zantor
