// How careful, how quick and how talkative the bots are.
#pragma once

namespace Zantor {

struct BotStrategySettings {
    float positionColorInterval = 0.75f;  // seconds for which each of the players on one square has its light
    bool enableLogs = true;
    bool logPositionLights = false;

    static const BotStrategySettings& Current() {
        static const BotStrategySettings settings;
        return settings;
    }
};

}  // namespace Zantor
