// What the bots decide, line by line, for whoever tunes them.
#pragma once
#include <memory>
#include <string>

namespace Zantor {

struct PlayerData;

class BotLog {
public:
    static void Write(const PlayerData* player, const std::string& message);
    static void Write(const std::shared_ptr<PlayerData>& player, const std::string& message) {
        Write(player.get(), message);
    }

    // Whether he takes an offer, and what he has and wants to keep.
    static void Purchase(const std::shared_ptr<PlayerData>& player, const std::string& action, int cost,
                         bool buy);

    // How these lines name a role and a card.
    static std::string Role(const PlayerData* player);
    static std::string Card(int cardId);
};

}  // namespace Zantor
