// The passive skills of the roles. Each fires by chance at one moment of play, more likely after every miss;
// never in the first turn of a game.
#pragma once
#include <memory>

namespace Zantor {

struct PlayerData;
struct PlotData;

class RolePassiveUtil {
public:
    using Player = std::shared_ptr<PlayerData>;
    using Plot = std::shared_ptr<PlotData>;

    // The frog may shift its move, which is the caller's business.
    static bool TryTriggerJumpFrogPassive(const Player& player);
    // The duck buries a mine where it landed.
    static bool TryPlaceBombDuckDilei(const Player& player, const Plot& plot);
    // The octopus raises the city that it just bought or raised once more.
    static bool TryTriggerCrazyOctopusPassive(const Player& player, const Plot& plot, bool playLedEffect,
                                              bool showPassivePanel);
    static void ShowCrazyOctopusPassivePanel(const Player& player, int plotId);
    // The rabbit draws a card for the one it used.
    static bool TryGrantHackerRabbitRandomCard(const Player& player, bool fromLuckyCard);
};

}  // namespace Zantor
