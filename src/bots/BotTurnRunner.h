// Plays the turns of the bots: it waits as a person would, uses their cards, throws for them, moves their
// pieces and answers the panels that ask them something (UIPanelBase::BotStep).
//
// It looks at the game once a frame and listens to nobody. What to do is BotStrategy's business, how long to
// wait BotStrategySettings'.
//
// What always holds:
// - At most one thing is done in a pass, and passes have a pause between them.
// - Whatever takes time remembers the state of the turn for which it began, and does nothing when that has
//   moved on.
#pragma once
#include <memory>
#include <set>

#include "bots/BotPositionLights.h"
#include "engine/scene/Component.h"
#include "foundation/panels/UIPanelMgr.h"
#include "game/GameTypes.h"
#include "ui/widgets/InputBlocker.h"

namespace Zantor {

struct BotStrategySettings;
struct PlayerData;
class UIMainUI;
class UIPanelBase;

class BotTurnRunner : public engine::Component {
public:
    // Once, when the app starts. Without it bots sit and wait.
    static void Install();

    // True only in a running game whose current player is a bot.
    static bool IsBotTurn();
    // The menu, the developers' settings or the notice of a lost board is open, a battery must be charged, or
    // time stands still: bots wait.
    static bool IsPaused();

    // Milliseconds for which the light of a move of so many squares stays on each of them.
    static int GetMoveExpandSpeedMs(int steps, const BotStrategySettings& settings);
    // The open panel that covers all others and may ask something; none when only the game's screen is open.
    static UIPanelBase* FindModalPanel();

    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnDisabled() override;

private:
    using Player = std::shared_ptr<PlayerData>;
    static constexpr int MaxNormalCardUsesPerTurn = 20;

    void Forget();
    void TakeOver(const Player& current, PlayGameProcedure state);
    void WatchForStandstill(PlayGameProcedure state);
    void AnswerPanel(UIPanelBase& panel);
    void UseCardOrThrow(UIMainUI& main);
    void ThrowDice();
    void StartMove();
    engine::Routine MoveBot(Player player, int version);

    Player actor;  // the bot whose turn is being played; none in people's turns
    int stateVersion = -1;
    double stateStarted = 0, nextDecision = 0;  // in game time
    double stoodFor = 0;                        // seconds in this state, without the pauses
    int finishedMoveVersion = -1;               // the state whose move has begun: there is one for each
    engine::RoutineHandle movementRoutine;

    engine::Ref<UIPanelBase> lastPanel;  // the one that is being answered, ...
    int panelVersion = 0;                // ... and its showing

    // Whoever taps on the screen doesn't answer for him. What people need in his turn, too, lies higher.
    InputBlocker questionShield{"Bot Question Shield", static_cast<int>(PanelDepth::Depth_2)};

    std::set<int> attemptedCards;  // not to be tried again in this turn
    int pendingCardId = 0;         // whose use has begun, ...
    int pendingCardCount = -1;     // ... and how many of them he had
    int normalCardUsesThisTurn = 0;

    BotPositionLights lights;
};

}  // namespace Zantor
