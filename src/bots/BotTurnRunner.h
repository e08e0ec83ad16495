// Plays the turns of the bots: it waits as a person would, uses their cards, throws for them, moves their
// pieces and presses the buttons of the panels that ask them.
#pragma once

namespace Zantor {

class BotTurnRunner {
public:
    // True only in a running game whose current player is a bot.
    static bool IsBotTurn();
    // The menu, the developers' settings or the notice of a lost board is open, a battery must be charged, or
    // time stands still: bots wait.
    static bool IsPaused();
};

}  // namespace Zantor
