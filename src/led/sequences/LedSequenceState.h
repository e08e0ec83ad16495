// What the light sequences have started and not stopped yet. Whether something runs is asked of this, not of
// the board: that may have been away, and then everything here is started anew.
#pragma once
#include <functional>
#include <map>
#include <set>

#include "engine/scene/Routine.h"
#include "game/GameTypes.h"
#include "led/engine/LedAddressing.h"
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
    bool Contains(int square) const {
        return *this &&
               LedAddressing::StepSquare(0, Clockwise ? square - Start : Start - square, true) < Count;
    }
};

struct LedSequenceState {
    SquareEffect _activeEnterRoundBlink, _activeEnterRoundBreath, _activeArriveDestinationBreath;
    SquareEffect _lastTurnStartBreath;  // stopped, and stopped once more before others get the board

    SquareEffect _activeGotoDestinationStartBlink;
    LedEffect _activeGotoDestinationdActorId;  // the sweep over the path below
    LitPath _activeGotoDestinationPath;
    double _activeGotoDestinationExpandStartedAt = -1;  // game seconds
    float _activeGotoDestinationExpandCycleSeconds = 0;
    int _activeGotoDestinationWhiteSquare = -1;  // of the move under way
    LedEffect _gotoDestinationBlinkActor;
    RGBColor _gotoDestinationColor;  // the mover's

    // Each taker has a number of his own.
    std::map<int, std::vector<int>> TakenSquares, SquaresWithoutAmbientLights;

    engine::RoutineHandle _activePickUpPieceCoroutine;
    LitPath _activePickUpPiecePath;  // dimmed

    SquareEffect _activeSelectPlotBlink;
    std::map<int, RGBColor> ChoiceColors;          // of the squares that somebody may still choose
    std::function<void()> _showChoice, _showToll;  // once more, when the board has been away
    std::function<void()> _resumePositionBreath;   // once a presentation has ended
    bool _selectUiPausedEnterRoundBreath = false, _selectUiPausedArriveDestinationBreath = false;
    LedEffect _activeSpecialStreetExpenseBlinkActorId;
    LedEffect _activeTaxiSelectionActorId;

    std::set<int> SuspendedDuckMineSquares;         // not shown while somebody else has the squares
    std::map<int, LedEffect> ZhaYaoBaoArmedActors;  // by square
    std::map<int, engine::RoutineHandle> _chaFengBreathCoroutines;  // by role
};

}  // namespace Zantor
