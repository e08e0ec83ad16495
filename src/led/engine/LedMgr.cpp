#include "led/engine/LedMgr.h"

#include "game/model/GameEvents.h"
#include "game/model/PlotData.h"

namespace Zantor {

ZANTOR_CLASS(LedMgr, "Common.LedMgr");

void BoardLedController::SetPlotTrapColor(const std::shared_ptr<PlotData>& plot) {
    if (plot) GameEventMgr::BroadcastNow(PlotInfoChange(plot->id));
}

}  // namespace Zantor
