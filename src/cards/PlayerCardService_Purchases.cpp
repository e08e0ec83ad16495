// Squares that change hands by force.
#include <algorithm>

#include "cards/PlayerCardService.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"

namespace Zantor {

int PlayerCardService::CalculateQiangMaiPrice(int totalExpense) {
    const std::int64_t expense = std::max(0, totalExpense);
    return static_cast<int>(std::min<std::int64_t>(500, (3 * expense + 1) / 2));
}

bool PlayerCardService::TryGetCurrentQiangMaiPrice(int& price) const {
    price = 0;
    auto& control = *GameControlMgr::Instance();
    const Plot plot = control.PlotMgr().GetPlotData(_player->curPos);
    if (!plot || !plot->CanUpOrDownType() || plot->owner <= 0 || plot->owner == _player->roleId) return false;
    const auto owner = control.PlayerMgr().GetPlayerDataByRoleId(plot->owner);
    if (!owner || std::find(owner->plots.begin(), owner->plots.end(), plot->id) == owner->plots.end())
        return false;
    price = CalculateQiangMaiPrice(control.PlotMgr().GetPlotTotalExpense(plot->id));
    return true;
}

}  // namespace Zantor
