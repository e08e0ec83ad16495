// The light sequences of the board, each a routine that the caller starts on the shared host or waits for;
// what returns no routine acts at once. One class, and one LedSequenceRunner_TOPIC.cpp for each section
// below.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/scene/Ref.h"
#include "engine/scene/Routine.h"
#include "game/GameTypes.h"
#include "led/engine/LedBoardOwners.h"
#include "led/engine/LedColorPalette.h"
#include "led/engine/LedTargets.h"
#include "led/sequences/LedSequenceState.h"

namespace Zantor {

struct PlayerData;
struct PlotData;
class UITouZhiZhaDan;

class LedSequenceRunner : public LedBoardOwners {
public:
    using Player = std::shared_ptr<PlayerData>;
    using Players = std::vector<Player>;
    using Plot = std::shared_ptr<PlotData>;
    using Plots = std::vector<Plot>;
    using Squares = std::vector<int>;
    using Leds = std::vector<int>;
    using Action = std::function<void()>;
    using Test = std::function<bool()>;
    using EffectAction = std::function<void(LedEffect)>;
    using Routine = engine::Routine;

    // --- Frame: what every sequence is made of. Names are those that the log shows.
    // An endless blink runs on after the routine's end.
    static Routine SquareBlink(std::string name, int square, RGBColor onColor, RGBColor offColor,
                               int intervalMs, int dutyPct, int repeat, bool restoreKnownColors);
    static LedEffect PathExpand(const std::string& name, int startSquare, int pathCount, bool clockwise,
                                RGBColor color, int speedMs, int repeat, bool retain, int minBrightness);
    static void StopActorEffect(int actorId, bool restoreKnownColors);  // for those who hold a bare slot
    static int NormalizeRepeat(int repeat);
    static std::string FormatRepeat(int repeat);
    static int GetMovePathCount(int fromSquare, int targetSquare, bool clockwise, int actualMoveStep);

    // How long the board takes, with a little to spare. Nobody waits for a report of it.
    static float EstimateBlinkSeconds(int intervalMs, int repeat);
    static float EstimateExpandSeconds(int pathCount, int speedMs, int repeat);
    static float EstimateExpandCycleSeconds(int pathCount, int speedMs);
    static float EstimateMarqueeSeconds(int pathCount, int lightWidth, int speedMs, int accelMs);

    // For a new game: everything under way ends, and nothing is remembered. The lights are the caller's.
    static void ResetRuntimeState();
    // For a board that has been away, once it shows the game: a running choice, the way of a move, a toll.
    static void ShowAgain();

    // --- Movement: the four sequences of a turn
    static Routine EnterRound(int targetSquare);
    static Routine GotoDestination(int fromSquare, int targetSquare, bool clockwise, int repeatCount,
                                   int actualMoveStep);
    static engine::RoutineHandle PickUpPiece(int fromSquare, int targetSquare, bool clockwise,
                                             int actualMoveStep);
    static Routine ArriveDestination(int fromSquare, int targetSquare, bool clockwise, int actualMoveStep);
    static void CancelPickUpPiece(bool clearPath, bool stopGotoExpand);
    static void ClearActivePickUpPiecePathMetadata();  // the dimmed path is forgotten, and stays as it is
    static void StopActiveEnterRoundBlink(bool restoreKnownColors);
    // Unless it is kept, a breath that was still to come doesn't come any more.
    static void StopActiveEnterRoundBreath(bool restoreKnownColors, bool cancelPendingBreath = true);
    static void StopActiveArriveDestinationBreath(bool restoreKnownColors, bool cancelPendingBreath = true);
    static void ForceStopTurnStartBreath();  // before somebody else gets the board
    // What happens on a square comes first: as long as this is kept, the lights that lead a piece there, or
    // greet it, wait. A piece that arrives ends whatever showed its way.
    static engine::Finally TakeSquares(const Squares& squares);
    static bool IsSquareTaken(int square);
    // As long as this is kept, the lights that show where bots, pets and the duck's mines are give way there.
    // No piece waits.
    static engine::Finally HideAmbientLights(const Squares& squares);
    static bool AreAmbientLightsHidden(int square);  // also where a square is taken
    static int GetGotoDestinationExpandSpeedMs(int pathCount);
    static float GetActiveMovePathExpandRemainingSeconds();
    static void LogMovementState(const std::string& stage, const std::string& details) {}

    // --- PositionBreath: under the current player's piece, and the pets and duck mines of the squares
    static LedEffect StartCurrentPositionBreath(const std::string& stage, int square,
                                                const Plot& plotOverride = nullptr);
    static LedEffect SquareBreath(const std::string& name, int square, RGBColor color, int periodMs,
                                  int minBrightness, bool retain);
    static std::optional<RGBColor> TryGetPlayerBuffBreathColor(const Player& player);
    static RGBColor GetCurrentPositionBreathColorForPlayer(const Player& player);
    static void RefreshActiveCurrentPositionBreath(const Plot& plot);
    static void RefreshActiveCurrentPositionBreath(int square, const Plot& plot);
    static void RefreshCurrentPlayerPositionBreath(const Player& player);  // none: whoever it is
    static void YieldPositionBreathToBot(int square);

    // A presentation that needs the current player's square pauses the breath there and hands what it got to
    // the other, at every end.
    struct CurrentPositionBreathPauseState {
        int Square = -1;
        bool EnterRoundBreathWasActive = false, ArriveBreathWasActive = false;
        bool WasActive() const { return EnterRoundBreathWasActive || ArriveBreathWasActive; }
    };
    static CurrentPositionBreathPauseState PauseCurrentPositionBreathForEffect(int square);
    static void CompleteCurrentPositionEffect(const Player& player,
                                              const CurrentPositionBreathPauseState& pauseState,
                                              LedEffect effectEndActor, const std::string& stage);
    static void PauseCurrentPlayerPositionBreathForSelection();
    static void ResumeCurrentPlayerPositionBreathAfterSelection();
    static void StopPersistentBuffActor(PlayerData& player, bool restoreKnownColors);

    static bool AmbientPositionLightsSuppressed();  // by a move, or by others who have the squares
    static bool OthersHaveSquares();                // a presentation, or a panel in which somebody chooses
    static void RefreshAmbientPositionLights();
    static bool TryApplyStopTrapPriority(int square);
    static bool ShouldCurrentPositionBreathYieldToTrap(const Plot& plot);

    static Player TryGetCurrentPlayer();  // none without a game
    static Plot GetPlotDataBySquare(int square);

    // --- Selection: lists of squares, and those that a player chooses from
    static int GetPathCount(int fromSquare, int targetSquare, bool clockwise);  // both ends counted: 1 to 36
    static Squares GetPathSquares(int startSquare, int targetSquare, bool clockwise);
    static Squares CreateShortestPath(int fromSquare, int toSquare);  // clockwise when both are as long
    static bool IsPathClockwise(const Squares& path);
    static Squares GetPlotSquares(const Plots& plots);
    static Squares GetCandidatePlayerSquares(const Players& players);
    static Squares GetUniqueSquares(const Squares& squares);

    // Off stands for the resting colour of each square, here and in every path write.
    static void SetPathSquares(const Squares& squares, RGBColor color);
    static void AddRestoredPathColor(LedColors& colors, int square);
    static void ClearPathExcept(const Squares& squares, int squareToKeep);
    static void ClearPathSquares(const Squares& squares);  // with their properties
    static void ClearPathSquaresExcept(const Squares& squares, int squareToLeave);

    static void SetSelectPlotCandidateColors(const Squares& candidates, int selectedSquare);  // -1: none
    static void SetSelectPlotCandidateState(const Squares& candidateTargets, int selectedTarget);
    static void StopSelectPlotCandidateBlink(bool restoreKnownColors);  // the choice has ended
    static void ShowChoice(const Squares& squares, RGBColor color);     // of squares that go together
    static bool IsSelectPlotStopTrap(const Plot& plot);
    static void SetSelectRoleCandidateState(const Players& candidates, const Player& selected);
    static void RestoreSelectRoleCandidateState(const Players& candidates);

    // --- BoardState: what the squares show at rest, and how everything goes back to it
    static RGBColor GetPlotRoundEffectColor(const Plot& plot);
    static RGBColor GetTrapHintOrFallbackColor(int square, RGBColor fallback);
    static RGBColor GetRestoredMovementPathColor(int square, RGBColor idleColor);
    static void RefreshPlotRoundEffect(const Plot& plot);
    static void RefreshPlotRoundEffects(const Plots& plots);
    static void RefreshPlotAndPropertyState(const Plot& plot);
    static void RefreshPlotAndPropertyStates(const Plots& plots);
    static void AddPlotAndPropertyState(LedColors& colors, const Plot& plot);
    static void AddPropertyState(LedColors& colors, const Plot& plot);
    static void AddRestoredPlotAndPropertyColors(LedColors& colors, int square);
    static void RestorePlotAndPropertyStateBySquare(int square);
    static void RestorePlotAndPropertyStatesBySquares(const Squares& squares);
    static void RestorePlotAndPropertyStatesByPath(int startSquare, int count, bool clockwise);
    static void RestoreTrapPlotStatesByPath(int startSquare, int count, bool clockwise);
    static void RestorePathSquare(int square);
    static void RestoreEventBoardStateTogether(const Squares& squares = {});  // none given: all
    static void RefreshEventPropertyStatesTogether(const Plots& plots);
    static void SetPlotPathColors(const Plots& plots, RGBColor color);

    static Routine FlashPathLed(int square, RGBColor color, int repeat, float onSeconds, float offSeconds);
    static Plots GetValidRoundEffectPlots(const Plots& plots);
    static Routine PlayRoundEffectUse(Plots plots, RGBColor activeColor, RGBColor idleColor,
                                      RGBColor flashColor);
    static Routine PlayRoundEffectTrigger(Plots plots, RGBColor activeColor, RGBColor idleColor,
                                          RGBColor flashColor);

    // --- PropertyState: the owner strip and the four stars of a square. Levels count from 0 to 4.
    static int ClampPropertyLevel(int level);
    static RGBColor GetPropertyStateColor(const Plot& plot, int level);
    static LedColors CreatePropertyState(int square, int level, RGBColor playerColor);
    static LedColors CreateWholePropertyChargeState(int square, int level, RGBColor color);
    static LedColors CreateRevenueBaseState(int square, int level, RGBColor playerColor);
    static LedColors CreateRevenueBaseState(const std::vector<PropertyLightTarget>& targets,
                                            RGBColor playerColor);
    static void AddPropertyLevelLedColors(LedColors& colors, int square, RGBColor color, int level);
    static Leds GetActivePropertyLeds(int square, int level);       // the owner strip, then the lit stars
    static Leds GetActivePropertyLevelLeds(int square, int level);  // the lit stars
    static void SetPropertyState(int square, int level, RGBColor playerColor);
    static void SetWholePropertyChargeColor(int square, int level, RGBColor color);
    static void SetInactivePropertyLevelLeds(int square, int activeLevel);
    static void SetPropertyLeds(const Leds& leds, RGBColor color);
    static Routine BlinkPropertyLeds(Leds leds, RGBColor color1, RGBColor color2, int repeat, float onSeconds,
                                     float offSeconds);
    static void RefreshPropertyState(const Plot& plot);
    static void RefreshPropertyStates(const Plots& plots);
    // What the game says; the fallback is for a square that it doesn't know.
    static void RefreshCurrentPropertyState(int square, int fallbackLevel, RGBColor fallbackColor);

    // --- PropertyChange: bought, raised, lowered, a street made whole
    static Routine PropertyBuyOrUpgrade(int square, int ownerRoleId, int targetLevel, bool quickReveal);
    static Routine PropertyUpgradeLevelsTogether(int square, int ownerRoleId, int previousLevel,
                                                 int targetLevel);
    static Routine PropertyDowngrade(int square, int ownerRoleId, int currentLevel);
    // Without levels the squares show those that they have.
    static Routine PropertyStreetTerritory(int ownerRoleId, Squares squares, std::vector<int> levels = {});
    static Routine PropertyStreetTerritory(Plots plots);

    // --- StreetLevel: a whole street rises or falls
    // Raises the levels by the action in its middle; without a plot to raise it ends at once, without the
    // call.
    static Routine PropertyStreetUpgrade(Plots plots, Action applyLevelChanges, bool keepStreetPathFlashing);
    static Routine PropertyStreetDowngrade(Plots plots);

    using LevelSnapshot = std::map<int, int>;  // level by plot, taken before the change
    static Plots NormalizeStreetLevelPlots(const Plots& plots, bool upgrade);
    static LevelSnapshot CaptureStreetLevelSnapshot(const Plots& plots);
    static int GetStreetEffectLevel(const Plot& plot, const LevelSnapshot& snapshot, bool changedLevel,
                                    bool upgrade);
    static LedColors CreateStreetLevelState(const Plots& plots, const LevelSnapshot& snapshot, bool nextLevel,
                                            bool upgrade, float brightness);
    static LedColors CreateStreetUpgradePulseState(const Plots& plots, const LevelSnapshot& snapshot,
                                                   RGBColor newStarColor);
    static void SetStreetChangedStars(const Plots& plots, const LevelSnapshot& snapshot, bool upgrade,
                                      RGBColor color);
    static void SetStreetUpgradeStarsLerp(const Plots& plots, const LevelSnapshot& snapshot, RGBColor from,
                                          float t);
    static void RefreshStreetFinalState(const Plots& plots);
    static LedEffects StartStreetPathBreath(const Plots& plots, RGBColor color, int periodMs,
                                            int minBrightness);
    static LedEffects StartStreetPathOwnerBreath(const Plots& plots, int periodMs, int minBrightness);
    static LedEffects StartStreetPathBreathForSquares(const Squares& squares, RGBColor color, int periodMs,
                                                      int minBrightness);
    static Routine FlashStreetPathLed(int square, RGBColor color);
    static Routine PlayStreetPathOutro(Plots plots, RGBColor color);
    static void SetStreetPathLedColors(const Squares& squares, RGBColor color, bool restore);

    // --- Revenue: tolls
    static Routine PropertySingleRevenue(int square, int ownerRoleId, int level);
    static Routine PropertyStreetRevenue(int ownerRoleId, std::vector<PropertyLightTarget> targets);
    static void SetSpecialStreetExpenseLights(const Plots& plots);
    static void StopSpecialStreetExpenseLights(const Plots& plots);
    static void StopPathSquareActors(int square, bool restoreKnownColors);  // whatever runs there

    // --- Takeovers: cards that change properties
    static Routine QiangMaiUseCard(int square, int oldOwnerRoleId, int newOwnerRoleId, int currentLevel);
    static Routine CrazyOctopusTentacles(std::vector<CrazyOctopusTentacleLedTarget> targets,
                                         int startStreetCountry,
                                         std::function<void(const CrazyOctopusTentacleLedTarget&)> onTarget);
    static Routine CrazyOctopusTentaclePropertyEffect(CrazyOctopusTentacleLedTarget target);
    static std::vector<CrazyOctopusTentacleLedTarget> NormalizeCrazyOctopusTentacleTargets(
        std::vector<CrazyOctopusTentacleLedTarget> targets);
    static int GetClockwiseStreetOffset(int startStreetCountry, int streetCountry);  // how many streets on

    // --- Meteor: a street is destroyed
    // The animation that shows it, on whose clock the lights follow. Times are seconds of it.
    struct MeteorAnimation {
        virtual ~MeteorAnimation() = default;
        virtual bool IsPlaying() const = 0;  // false as soon as its panel has closed
        virtual float PresentationTime() const = 0;
        float SpawnTime = 1.02f, ImpactTime = 2.18f, FadeTime = 3.92f, PresentationDuration = 0;
    };
    // Runs on the panel of the animation, so that it never outlives it.
    static Routine MeteorCard(const MeteorAnimation* animation, int casterSquare, Plots street,
                              bool clockwise);
    static Plots NormalizeStreetDestroyPlots(const Plots& plots);  // in board order, each square once

    // --- Events: presentations that own the board
    // Each ends at once while its owner has the board already, or without what it is to show, and then calls
    // nothing. onHighlighted is called once the lights stand; they are held until resultComplete answers yes.
    static Routine FullBoardEventColor(Player player, RGBColor color, float duration, std::string eventName,
                                       Action onHighlighted, Test resultComplete, bool includePropertyLights);
    static Routine SkillSurgeBlue(Player player, float duration);
    static Routine EndgameDevelopmentPink(Player player, float duration, Action onHighlighted,
                                          Test resultComplete);
    static Routine EventMovePath(Player player, float duration, RGBColor color);
    static Routine ForcedConsumptionSelection(Player player, Squares squares, int targetSquare,
                                              float duration);
    static Routine SkillChargeConvergence(Player player);
    static Routine StreetRevivalSelection(Player player, Plots upgraded, Action onSelected,
                                          Test resultComplete);
    static Routine HardToMoveSelection(Player player, Squares squares);
    static Routine CityCardSelection(Player player, Plots plots, Action onSelected, Test resultComplete);
    static Routine SkyDeedHighlight(Player player, Plots plots, Action onSelected, Test resultComplete);
    static Routine FreezeHail(Player caster, Squares squares, std::function<bool(int square)> onImpact,
                              float duration);
    static Routine AlienAbduction(Player player, int targetSquare);
    static Routine EstateCensusHighlight(Player player, Plots plots, Action onHighlighted,
                                         Test resultComplete);
    static Routine ConstructionBoomHighlight(Player player, Plots plots, Action onHighlighted,
                                             Test resultComplete);
    // Takes the board; the action gives it back, at the latest when its last copy goes.
    static Action StartMysteryConsortium(Player player, bool keepPropertyLights);
    static Routine MysteryConsortiumSelection(
        Plots candidates, Plots targets, RGBColor selectionColor = LedColorPalette::Path::BuildGoldWhite);

    // --- CardSteps: what many cards have in common. At their normal end the squares are given back, but for
    // the running light's last two and all that the moving one lit, which the card's next step takes. Whoever
    // can be stopped in between guards the squares himself. A pulse is FlashPathLed.
    // On the current player's square the breath stands aside as long as this is kept.
    static engine::Finally BorrowSquare(int square, std::string stage);
    static engine::Finally BorrowPlayersSquare(const Squares& squares, std::string stage);  // if among them
    static Routine TurnBreath(int square, RGBColor color = LedColorPalette::Path::White);
    static Routine RunningLight(Squares path, RGBColor head, RGBColor tail, float stepSeconds);
    static void ShowRunningStep(const Squares& path, std::size_t step, RGBColor head, RGBColor tail);
    static Routine LockSquare(int square, RGBColor main, RGBColor side, RGBColor highlight,
                              float highlightSeconds, float restSeconds);
    static Routine MoveLight(std::string name, int startSquare, int targetSquare, bool clockwise);
    static Squares GetNeighbours(int square);  // the one before and the one behind it
    static std::string JoinSquares(const Squares& squares, const char* separator = ", ");

    // --- Buffs: lasting effects on players
    static void RefreshPersistentBuffActor(PlayerData& player);
    static void RefreshRestRoundActor(PlayerData& player);
    static void RefreshWuGuiActor(PlayerData& player);
    static void RefreshAllWuGuiActors(const Players& players);
    static void RefreshChaFengActors(PlayerData& target);
    static void RefreshAllChaFengActors(const Players& players);
    static void StartChaFengBreath(const PlayerData& target);
    static void StopChaFengBreath(const PlayerData& player);
    static Leds GetAllPropertyLeds(const PlayerData& player);
    static Routine ChaFengUseCard(Player caster, Player target);
    static Routine ChaFengTrigger(int square);
    static Routine RolePassiveTriggerBlink(int square, int roleId);

    // --- Shield
    static Routine UseBaoHuZhaoCard(Player player);
    static LedEffect StartBaoHuZhaoBreath(int square);
    static void ClearBaoHuZhaoEdgeSquares(int square);

    // --- Traps: pets, roadblocks and trip wires
    static void RefreshPetBarrierSquare(int square);
    static Routine PetBarrierHit(int square);
    static Routine PetBarrierFollow(int fromSquare, int targetSquare, bool clockwise, int ownerMoveSteps);
    static Routine UseLuZhangCard(Player player);
    static Routine LuZhangCard(int square);
    static Routine LuZhangTrigger(int startSquare, int square, bool clockwise, Action onComplete);
    // The path stays lit, for its caller to clear.
    static Routine PlayTrapApproach(std::string effectName, int startSquare, int approachSquare,
                                    int pathCount, bool clockwise);

    // --- Mines
    static Routine DileiBury(int mineSquare);
    static Routine DileiTrigger(int mineSquare);
    static Routine BombDuckPassiveMineBury(int mineSquare);
    static Routine BombDuckLineMineBury(int currentSquare, Plots minePlots);

    // --- ExplosivePack
    static Routine DeployZhaYaoBao(int square);
    static void StopZhaYaoBaoArmedBreath(int square);
    static Routine TriggerZhaYaoBao(int explosiveSquare, int startSquare, int targetSquare, bool clockwise,
                                    Action onComplete);
    static Routine TriggerZhaYaoBaoPath(int explosiveSquare, int startSquare, int targetSquare,
                                        bool clockwise, Action onComplete);
    // Opens the panel of the explosion, which completes it when it closes.
    static Routine TriggerZhaYaoBaoExplosion(int explosiveSquare, Action onComplete);

    // --- Sweep
    // No snapshot: the plots tell where the traps lie; an empty one: there are none.
    static Routine SaoZhangUseCard(int casterSquare, Plots forwardPlots, bool clockwise,
                                   std::optional<Squares> trapSquaresSnapshot);
    static Routine SaoZhangClearTrapFromCaster(int casterSquare, int obstacleSquare, bool clockwise);

    // --- RoundEffects: what lies on streets for some rounds
    static Routine XieYeUseCard(Plots plots);
    static Routine XieYeTrigger(int square);
    static Routine StreetDoubleUseCard(Plots plots);
    static Routine StreetDoubleTrigger(Plots plots);
    static Routine TourismSeasonUse(Plots plots);
    static Routine TourismSeasonTrigger(Plots plots);
    static Routine TourismOffSeasonUse(Plots plots);
    static Routine TourismOffSeasonTrigger(Plots plots);

    // --- Choices: whom or what to take
    static Routine ForwardRoleTargetConfirmRole(int cardId, int casterSquare, Plots forwardPlots,
                                                Players candidates, Player selected, bool clockwise);
    static void RestoreForwardRoleTargetState(int casterSquare, const Plots& forwardPlots,
                                              const Players& candidates);
    static Routine ForwardDowngradeSelectTarget(int casterSquare, int targetSquare, bool clockwise);
    static Routine ForwardDowngradeConfirmTarget(int casterSquare, int targetSquare, bool clockwise);

    // --- Destinations: where to go. A confirmation plays beside the move that it begins.
    static void TaxiSelectDestination(const Plots& targetPlots, int selectedIndex);
    static void CancelTaxiSelection(int startSquare, const Plots& targetPlots);
    static void ChuanSongSelectTarget(Squares candidates, int selectedSquare);
    static Routine ChuanSongConfirmTarget(int startSquare, Squares candidates, int finalSquare);
    static Routine SuiXinConfirmTarget(int startSquare, Squares candidateTargets, int finalTarget,
                                       bool clockwise);
    static int GetFarthestCandidate(int startSquare, const Squares& candidates, bool clockwise);  // not none
    static Squares GetGuanXingCandidates(const Squares& given, int diceTarget, bool clockwise);
    static Squares GetJumpFrogCandidates(int diceTarget, bool clockwise);
    // Without candidates these are the dice target and the two squares behind it.
    static void GuanXingSelectTarget(int diceTarget, Squares candidateTargets, int selectedTarget,
                                     bool clockwise);
    static Routine GuanXingConfirmTarget(int startSquare, int diceTarget, Squares candidateTargets,
                                         int finalTarget, bool clockwise);
    static void JumpFrogSelectTarget(int diceTarget, int selectedTarget, bool clockwise);
    static Routine JumpFrogConfirmTarget(int startSquare, int diceTarget, int finalTarget, bool clockwise);

    // --- CardEffects
    static Routine UseFanZhuanCard(Player caster, Player target);
    static Routine PingFenCard(int currentSquare, Players players, int bankSquare);
    static Routine DevilTransfer(Player caster, Player target, Test shouldContinue);
    static Routine TreasureReveal(Player caster, int targetSquare, float duration);
    static Routine PlotUpgradeUseCard(int square, int ownerRoleId, int currentLevel);
    static Routine PlotDowngradeUseCard(int square, int ownerRoleId, int currentLevel);

    // --- Flights: lights in step with a panel's animation
    static Routine MissileCard(int fromSquare, int targetSquare, bool clockwise, int lightWidth,
                               int flySpeedMs, int flyAccelMs);
    static Routine ThrownBombPresentation(engine::Ref<UITouZhiZhaDan> panel, int casterSquare,
                                          int targetSquare, bool clockwise);

    // Runs along with an animation, whose event names it is given; gives the board back when it is disposed
    // or destroyed. The slingshot and the tornado have source files of their own.
    class LightPresentation {
    public:
        virtual ~LightPresentation() = default;
        virtual void OnAnimationEvent(const std::string& name) = 0;
        virtual void Dispose() = 0;
    };
    using SlingshotLightPresentation = LightPresentation;
    using TornadoLightPresentation = LightPresentation;
    static std::unique_ptr<SlingshotLightPresentation> StartSlingshotPresentation(Player caster,
                                                                                  int targetSquare);
    static std::unique_ptr<TornadoLightPresentation> StartTornadoPresentation(Player caster,
                                                                              float playbackSpeed);

    // --- Colours that several sequences share. The palette has the others.
    static constexpr RGBColor TrapHintRed = {255, 0, 0};
    static constexpr RGBColor TrapHintOrangeRed = {255, 55, 0};
    static constexpr RGBColor BombDuckSpecialDileiColor = {255, 55, 0};
    static constexpr RGBColor PickUpPiecePathColor = {50, 50, 50};
    static constexpr RGBColor SelectPlotSelectedGreen = {0, 255, 0};
    static constexpr RGBColor SelectPlotCandidateHigh = {0, 255, 0};
    static constexpr RGBColor SelectPlotCandidateLow = LedColorPalette::Path::MoveConfirm;
    // Lasting states are darker than the show that brings them.
    static constexpr RGBColor XieYeIdleColor = {33, 66, 86};
    static constexpr RGBColor StreetDoubleIdleColor = {140, 97, 0};
    static constexpr RGBColor TourismSeasonIdleColor = {122, 41, 16};
    static constexpr RGBColor TourismOffSeasonIdleColor = {46, 92, 115};
    static constexpr RGBColor FreezeBreathColor = {36, 71, 89};
    static constexpr RGBColor RestRoundBreathColor = {41, 42, 140};
    static constexpr RGBColor BaoHuZhaoIdleColor = {86, 107, 107};
    static constexpr RGBColor SaoZhangClearCyan = {128, 255, 255};

protected:
    // Tests look at what is held.
    static inline LedSequenceState _state;

private:
    static constexpr int SquareBlinkIntervalMs = 340, SquareBlinkDutyPct = 53, SquareBlinkRepeat = 2;

    // A sequence keeps its family's token and ends at its next step once that has moved on. They only rise.
    static inline int _pickUpPieceSequenceToken = 0, _activeEnterRoundBreathToken = 0;
    static inline int _activeArriveDestinationBreathToken = 0, _taxiSelectionSequenceToken = 0;
    static inline int _lastTakenSquareNumber = 0;

    static inline std::set<int> PendingPetLightRestores;  // squares to restore once nothing animates them
    static const bool _resetWithApp;

    static RGBColor PlayerColor(int roleId);  // dark for a role that has none
    static void StopMissileFlySound();

    static void RecordActiveEnterRoundBreath(LedEffect effect, int square);
    static void StartArriveDestinationBreath(const std::string& stage, int square);
    static void EnsureGotoDestinationBlink();
    static void StopGotoDestinationBlink();
    static void StopActiveGotoDestinationStartBlink();
    static void StartDestinationSweep(LitPath path, int repeat);
    static void StopActiveMovePathExpandActor(bool clearPath);
    static Routine PickUpPieceRoutine(int fromSquare, int targetSquare, bool clockwise, int actualMoveStep,
                                      int token);
    static void CompletePickUpPieceCoroutine(int token, bool clearPathRecord);
    static Routine PlayPickUpPathSweep(LitPath path, int token);
    static Routine PlayArrivePickUpTailSweep(LitPath path);

    static void ReleasePetPath(int startSquare, int count, bool clockwise);
    static Routine ZhaYaoBaoMovePathToExplosive(Squares movePath, int explosiveSquare, bool clockwise);

    static void StopCurrentPositionBreathAtSquare(int square);
    static LedColors CreatePropertyStreetTerritoryState(int ownerRoleId, const Squares& squares,
                                                        const std::vector<int>& levels);
    static int GetPropertyStreetTerritoryLevel(int square, const std::vector<int>& levels, std::size_t index);
    static Routine PlayRevenueConfirm(Leds activeLeds);
    static Plots GetValidSpecialStreetExpensePlots(const Plots& plots);
    static RGBColor GetSpecialStreetExpensePlotColor(const Plot& plot);
    static void StopActiveSpecialStreetExpenseBlink(bool restoreKnownColors);
    static void StartSelectPlotBlink(int square, RGBColor dimColor);
    static RGBColor GetSelectPlotCandidateBaseColor(const Plot& plot, RGBColor fallback);
    static RGBColor GetSelectPlotSelectedBlinkBaseColor(const Plot& plot);

public:
    // --- Uncalled: nothing in the game calls these. Those that share their steps with a living one stand
    // beside it.
    static Routine SetPath(std::string name, int startSquare, int pathCount, bool clockwise, RGBColor color,
                           float waitSeconds);
    static float EstimateBurstSeconds(int radius, int speedMs, int fadeDurationMs);
    static void SetPathColor(int startSquare, int count, bool clockwise, RGBColor color);
    static void SetSelectPlotCandidateColorsByIndex(const Squares& candidates, int selectedIndex);
    static void StopActiveSelectPlotBlinkIfAffects(int square, bool restoreKnownColors);
    static void RefreshAllPlotRoundEffects();
    static RGBColor GetPlotRoundEffectColorBySquare(int square);
    static RGBColor GetCurrentPositionBreathColor(const Plot& plot);  // the same on every square
    static Routine SpecialStreetExpenseBlinkCurrent(Plot plot);
    static bool CanBlinkSpecialStreetExpensePlot(const Plot& plot);

    // A street is destroyed without an animation, in six stages.
    static Routine PropertyStreetDestroy(int casterRoleId, int casterSquare, Plots street,
                                         Players affectedPlayers, bool clockwise);
    static Squares GetStreetDestroyAffectedPlayerSquares(const Players& players,
                                                         const Squares& streetSquares);

    static Routine SkyDeedSelection(Player player, Plots plots, Action onSelected, Test resultComplete);

    // Who was frozen, and from where. The hail shows that now.
    struct FreezeFlowTarget {
        int TargetSquare = 0;
        Squares Path;  // from the caster's square, with both ends
    };
    static Routine FreezeUseCard(Player caster, Players frozenPlayers);
    static Routine PlayFreezeFlowsTogether(int fromSquare, std::vector<FreezeFlowTarget> targets);
    static Routine FlashFreezeTargetsTogether(std::vector<FreezeFlowTarget> targets);

    // The one who is told of the aura has to stop it.
    static Routine UseWuGuiCard(Player caster, Player target, EffectAction onAuraStarted);
    static LedEffect StartRestRoundBreath(int square);
    static LedEffect StartFreezeBreath(int square);
    // The given effect ends; it isn't kept.
    static void SetPersistentBuffActorId(PlayerData& player, int actorId);
    static void SetWuGuiActorId(PlayerData& player, int actorId) {
        SetPersistentBuffActorId(player, actorId);
    }
    // But for the one to keep. Players may share an effect, which is stopped once.
    static void ClearPlayerPersistentBuffActor(PlayerData& player, int keptActorId,
                                               std::set<int>* stoppedActorIds = nullptr);
    static void ClearSameSquarePersistentBuffActors(PlayerData& player, int keptActorId);

    // Without a player the shield goes on breathing, and the one who is told of it has to stop it.
    static Routine BaoHuZhaoTurnState(Player player);  // by the rounds that are left
    static Routine BaoHuZhaoTurnState(int square, int remainingRounds, EffectAction onShieldStarted);
    static Routine BaoHuZhaoResonance(Player player);
    static Routine BaoHuZhaoResonance(int square, EffectAction onShieldStarted);
    static Routine BaoHuZhaoCard(int square, EffectAction onShieldStarted);

    // The wall that sends pieces back
    static Routine ReturnWallUseCard(int square);
    static Routine ReturnWallTrigger(int startSquare, int wallSquare, int finalSquare, bool clockwise,
                                     Action onComplete);

    // The last two are the whole show, for a few obstacles one by one, or for many at once.
    static Routine SaoZhangObstacleDetect(int obstacleSquare);
    static Routine SaoZhangTrapVanish(int obstacleSquare);
    static Routine SaoZhangFadeLedOut(int square);  // which stays dark
    static Routine SaoZhangClearScan(Squares scanPath, Squares obstacleSquares);
    static Routine SaoZhangClearRemove(Squares obstacleSquares);
    static Routine SaoZhangNoTarget(Squares scanPath);
    static Routine SaoZhangDemo37NormalTrap(int casterSquare, Squares scanPath, Squares obstacleSquares,
                                            bool clockwise);
    static Routine SaoZhangDemo37DenseTrap(int casterSquare, Squares scanPath, Squares obstacleSquares,
                                           bool clockwise);

    // The openings leave the candidates lit.
    static Routine ForwardUpgradeSelectTarget(int casterSquare, int targetSquare, bool clockwise);
    static Routine ForwardUpgradeConfirmTarget(int casterSquare, int targetSquare, bool clockwise);
    static Routine ForwardUpgradeUseCard(int casterSquare, bool clockwise);
    static Routine ForwardDowngradeUseCard(int casterSquare, bool clockwise);
    static Routine ForwardRoleTargetUseCard(int cardId, int casterSquare, Plots forwardPlots);
    static Routine ForwardRoleTargetSelectRole(int cardId, Players candidates, Player selected);
    static void SuiXinSelectTarget(Squares candidates, int selectedSquare);

    // A card is cast, and its destinations appear and stay lit.
    static void ClearTaxiTargetSquares(const Squares& targetSquares);
    // With the way to the selected one, if there is one.
    static void ClearTaxiSquares(int startSquare, int selectedSquare, const Squares& targetSquares,
                                 bool clockwise);
    static Routine TaxiUseCard(int startSquare, Plots targetPlots, int selectedIndex, bool clockwise);
    static Routine ChuanSongUseCard(int startSquare, Squares candidates);  // six of them
    static Routine SuiXinUseCard(int startSquare, Squares candidateTargets, bool clockwise);
    static Routine GuanXingUseCard(int startSquare, int diceTarget, Squares candidateTargets, bool clockwise);
    static Routine JumpFrogPassiveUseCard(int startSquare, int diceTarget, bool clockwise);

    // Flights without a panel, in their own time. The storm lasts until the action ends it, at the latest
    // when its last copy goes.
    static Routine BombThrowCard(int casterSquare, int targetSquare, bool clockwise);
    static Routine SlingshotTransfer(Player caster, int targetSquare);
    static Action StartTornado(Player caster);

private:
    static Routine StreetDestroyCasterCharge(int casterSquare);
    static Routine StreetDestroyStreetLock(int casterSquare, Squares streetSquares, Squares scanPath);
    static Routine StreetDestroyBoundarySeal(Squares streetSquares, Squares boundarySquares);
    static Routine StreetDestroyDust(Squares streetSquares);
    static Routine StreetDestroyPlayerRestPulse(Squares affectedPlayerSquares);
    static Routine StreetDestroyZeroConfirm(Squares streetSquares);
    static Routine PlayReboundPath(Squares path);
};

}  // namespace Zantor
