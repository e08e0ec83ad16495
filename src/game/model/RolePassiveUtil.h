// The passive skills of the roles.
#pragma once
#include <memory>

namespace Zantor {

struct PlayerData;
struct PlotData;

class RolePassiveUtil {
public:
    // After the octopus bought or raised a square.
    static bool TryTriggerCrazyOctopusPassive(const std::shared_ptr<PlayerData>& player,
                                              const std::shared_ptr<PlotData>& plot, bool playLedEffect,
                                              bool showPassivePanel);
};

}  // namespace Zantor
