#include "game/model/RolePassiveUtil.h"

namespace Zantor {

bool RolePassiveUtil::TryTriggerCrazyOctopusPassive(const std::shared_ptr<PlayerData>& player,
                                                    const std::shared_ptr<PlotData>& plot, bool playLedEffect,
                                                    bool showPassivePanel) {
    return false;
}

}  // namespace Zantor
