#include "foundation/config/GameConst.h"

#include "foundation/config/ConfigMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlotMgr.h"

namespace Zantor::GameConst {

engine::Color GetPlotColor(int pos) {
    auto& control = *GameControlMgr::Instance();
    const int owner = control.PlotMgr().GetPlotOwner(pos);
    if (owner > 0) return PlayerTexColors.at(static_cast<std::size_t>(owner) - 1);
    auto square = ConfigMgr::Instance()->GetPlotItem(pos);
    auto player = control.CurPlayerData();
    if (square && square->type == PlotType::Prison && player && player->needStayPrisonRound > 0)
        return {1, 0, 0, 1};
    return WhiteColor;
}

int CommonWaitTime() {
    return ConfigMgr::Instance()->GetMisconfigIntValue("commonWaitTime");
}

}  // namespace Zantor::GameConst
