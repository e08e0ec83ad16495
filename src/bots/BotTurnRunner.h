// Plays the turns of the bots.
#pragma once
#include <memory>
#include <string>

namespace Zantor {

struct PlayerData;

class BotTurnRunner {
public:
    // True only in a running game whose current player is a bot.
    static bool IsBotTurn();
};

// What bots think, for whoever tunes them.
class BotLog {
public:
    static void Write(const PlayerData* player, const std::string& message);
};

}  // namespace Zantor
