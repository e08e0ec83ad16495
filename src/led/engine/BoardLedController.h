// The older layer of the squares' lights: for each square the colour to fall back to and the routine that
// animates it, and the twinkle over the whole board while dice and pieces are being bound.
#pragma once
#include <array>
#include <memory>
#include <set>

#include "engine/scene/Routine.h"
#include "game/GameTypes.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedEffect.h"

namespace Zantor {

struct PlotData;

class BoardLedController {
public:
    BoardLedController() = default;
    BoardLedController(const BoardLedController&) = delete;

    // The square shows its round effect, and the views hear of it.
    void SetPlotTrapColor(const std::shared_ptr<PlotData>& plot);
    static RGBColor GetTrapColor(const std::shared_ptr<PlotData>& plot);

    // One square, 0 to 35; any other is an error in the log.
    void SetLightColor(int square, RGBColor color, bool isPrevious);  // previous: to fall back to later
    void RecoveryPreviousColor(int square);
    void PlayPlotTwinkle(int square, RGBColor color1, RGBColor color2, float interval);
    void PlayPlotTwinkle_FourColor(int square, float interval);
    void StopPlotAnim(int square);

    // The whole board. It ends by itself when the binding does.
    static bool CanPlayBindingBoardTwinkle();
    void PlayBoardTwinkle_FourColor(float interval);
    void StopGlobalAnimation();
    void StopBoardTwinkleActor();

    void ResetRuntimeState();  // writes no light

    // Bookkeeping for effects that somebody else starts. The slots themselves are LedBoardEffectAdapter's.
    int GetFreeActorId();
    void ReleaseActorId(int actorId) { _usedActorIds.erase(actorId); }
    void MarkGridHardwareAnimating(int startSquare, int count, int actorId, bool clockwise);
    void ClearGridHardwareAnimating(int actorId);

private:
    struct BoardLedState {
        RGBColor PreviousColor;
        engine::RoutineHandle CurrentCoroutine;
        int HardwareActorId = -1;

        bool IsAnimating() const { return CurrentCoroutine.IsRunning(); }
    };

    BoardLedState* Find(int square);  // none, with an error in the log, for a square that isn't there
    void Play(int square, engine::Routine animation, const char* logText);
    engine::Routine WatchBoardTwinkle();

    std::array<BoardLedState, LedAddressing::BoardLightCount> _ledStates;
    engine::RoutineHandle _globalLedCoroutine;
    LedEffect _globalTwinkle;
    std::set<int> _usedActorIds;
};

}  // namespace Zantor
