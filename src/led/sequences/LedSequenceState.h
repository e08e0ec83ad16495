// What the light sequences have started and not stopped yet. Whether something runs is asked of this, not of
// the board: that may have been away, and then everything here is started anew.
#pragma once
#include <map>
#include <set>

#include "engine/scene/Routine.h"
#include "game/GameTypes.h"
#include "led/engine/LedEffect.h"

namespace Zantor {

struct SquareEffect {
    LedEffect Effect;
    int Square = -1;

    explicit operator bool() const { return static_cast<bool>(Effect); }
    bool IsOn(int square) const { return Effect && Square == square; }
};

struct LitPath {
    int Start = -1, Count = 0;
    bool Clockwise = true;

    explicit operator bool() const { return Start >= 0 && Count > 0; }
};

struct LedSequenceState {
    SquareEffect EnterRoundBlink, EnterRoundBreath, ArriveDestinationBreath;
    SquareEffect LastTurnStartBreath;  // stopped, and stopped once more before others get the board

    SquareEffect GotoDestinationStartBlink;
    LedEffect GotoDestinationExpand;
    LitPath GotoDestinationPath;
    double GotoDestinationExpandStartedAt = -1;  // game seconds
    float GotoDestinationExpandCycleSeconds = 0;
    int GotoDestinationSquare = -1;  // of the move under way
    LedEffect GotoDestinationBlink;
    RGBColor GotoDestinationColor;  // the mover's

    engine::RoutineHandle PickUpPiece;
    LitPath PickUpPiecePath;  // dimmed

    SquareEffect SelectPlotBlink;
    bool SelectUiPausedEnterRoundBreath = false, SelectUiPausedArriveDestinationBreath = false;
    LedEffect SpecialStreetExpenseBlink;
    LedEffect TaxiSelection;

    std::set<int> SuspendedDuckMineSquares;         // not shown while somebody else has the squares
    std::map<int, LedEffect> ZhaYaoBaoArmedActors;  // by square
    std::map<int, engine::RoutineHandle> ChaFengBreathCoroutines;  // by role
};

}  // namespace Zantor
