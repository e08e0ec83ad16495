// The board in the hands of one event's lights: everything else there is quiet, and afterwards it shows the
// game again, as that stands by then.
//
// A sequence makes one when nothing can refuse it any more, and keeps it in its frame, so the board comes
// back however the sequence ends. An owner has the board once: ask its flag first.
#pragma once
#include <string>

#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

class BoardTakeover {
public:
    using Runner = LedSequenceRunner;
    enum class Owner { ChargeConvergence, SkyDeed, FreezeHail, MysteryConsortium, AlienAbduction, Tornado };

    struct Terms {
        Owner owner = Owner::SkyDeed;
        std::string stage = {};        // as the log names it
        Runner::Squares squares = {};  // none: the whole board
        // Whoever takes no properties finds them in their present state.
        bool takesProperties = false;
        // Not while a result changes them: its own lights may still be at work there.
        bool restoresProperties = true;
        bool stopsSeals = true;
        std::string endLog = {};
    };

    BoardTakeover(Runner::Player who, Terms how);
    BoardTakeover(const BoardTakeover&) = delete;
    void GiveBack() { giveBack.Run(); }

    void Show(const LedColors& frame) const;  // nobody remembers these colours
    // Effects end with the show. The hail, the consortium and the abduction get none.
    void Play(const std::function<int()>& start);
    void StopEffects() { effects.Stop(); }

    static LedColors Board(RGBColor color);  // square by square
    static void AddProperties(LedColors& frame, RGBColor color);

private:
    void SetOwned(bool owned) const;
    void QuietBoard() const;
    void QuietSquares() const;
    void Restore();

    Runner::Player player;
    Terms terms;
    Runner::Players players;  // as they were at the start
    Runner::CurrentPositionBreathPauseState paused;
    LedEffects effects;
    engine::Finally giveBack{[this] { Restore(); }};  // the last member: it needs all others
};

}  // namespace Zantor
