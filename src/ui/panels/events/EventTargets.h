// Which squares random events can be about. The draw leaves out an event that would find none.
#pragma once
#include "game/model/PlayerData.h"
#include "game/model/PlotData.h"

namespace Zantor::EventTargets {

bool CanRise(const PlotData& plot);
bool CanFall(const PlotData& plot);  // only what somebody owns
bool CanBeGivenAway(const PlotData& plot);
bool IsCityOfStreet(const PlotData& plot,
                    const PlayerData& player);  // where he stands, and he may stand beside it
bool IsSpecialDestination(const PlotData& plot);
bool CanBearRoadblock(const PlotData& plot);

}  // namespace Zantor::EventTargets
