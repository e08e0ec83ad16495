// Bots have no pieces: the board shows where they stand.
//
// A square with a bot on it shows the colours of all who stand there, people too, and that of the square's
// own effect, one after the other with a dark beat between. A square in which the current player would find a
// treasure runs through the colours of the rainbow.
//
// Only what changes is sent, and it is sent past the memory of colours: a square that needs these lights no
// longer gets back what is remembered. While somebody else has the board, nothing here touches it, and a
// square that a card lights is left to that.
#pragma once
#include <map>
#include <memory>
#include <set>
#include <vector>

#include "game/GameTypes.h"
#include "led/engine/LedEffect.h"

namespace Zantor {

struct PlayerData;

class BotPositionLights {
public:
    using Player = std::shared_ptr<PlayerData>;
    using Players = std::vector<Player>;

    // In every frame of a game. A player who is on his way stands nowhere, and the light of his move has the
    // moving square to itself.
    void Tick(bool visible, const Players& players, const Player& movingPlayer = nullptr,
              int movingSquare = -1);
    void Clear();

    static RGBColor BackgroundColor(int led);  // of the square without these lights

private:
    struct Square {
        int square = 0, led = 0;
        bool isTreasure = false;
        std::vector<RGBColor> colors;  // of those who share it
    };

    void StandAside();
    void AdvanceClocks();
    void ReleaseTreasureActors(const Player& turnPlayer, int movingSquare);
    void StopTreasureActors();
    Square Look(int square, const Players& players, const Player& movingPlayer, const Player& turnPlayer);
    void LogSharing(int square, const Player& bot, int people, int roles, bool hasEffect);
    void Show(const Square& square);
    bool StartTreasureFill(const Square& square);
    void Restore(int led);

    std::map<int, LedEffect> treasureActors;  // by square
    std::set<int> displayed, desired;         // lights: those that show this now, and those that should
    std::map<int, RGBColor> lastColors;       // what was sent last, by light
    std::map<int, int> sharedRoles;           // who shares a square, as it was logged last

    // In unscaled seconds, since the board's own effects don't stand still either.
    double nextFrame = 0, nextTreasureFrame = 0, nextTreasureRetry = 0;
    int phase = -1, treasurePhase = -1;
    bool beatIsDue = false, treasureIsDue = false, retryIsDue = false;
};

}  // namespace Zantor
