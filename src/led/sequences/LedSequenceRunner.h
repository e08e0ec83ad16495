// The light sequences of the board, each a routine that the caller starts on the shared host or waits for;
// what returns no routine acts at once. One class, and one LedSequenceRunner_TOPIC.cpp for each section
// below.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/Ref.h"
#include "engine/scene/Routine.h"
#include "game/GameTypes.h"
#include "led/engine/LedTargets.h"

namespace Zantor {

struct PlayerData;
struct PlotData;
class UITouZhiZhaDan;
class UIYunShiAnim;

class LedSequenceRunner {
public:
    using Player = std::shared_ptr<PlayerData>;
    using Players = std::vector<Player>;
    using Plot = std::shared_ptr<PlotData>;
    using Plots = std::vector<Plot>;
    using Squares = std::vector<int>;
    using Action = std::function<void()>;
    using Test = std::function<bool()>;
    using Routine = engine::Routine;

    // --- Frame
    static void StopActorEffect(int actorId, bool restoreKnownColors);

    // --- Movement
    static Routine EnterRound(int square);
    static void ForceStopTurnStartBreath();
    static void StopActiveEnterRoundBreath(bool restoreColors);
    static Routine GotoDestination(int fromSquare, int targetSquare, bool clockwise, int repeatCount,
                                   int moveStep);
    static engine::RoutineHandle PickUpPiece(int fromSquare, int targetSquare, bool clockwise, int moveStep);
    static void CancelPickUpPiece(bool restorePath, bool stopExpansion);
    static Routine ArriveDestination(int fromSquare, int targetSquare, bool clockwise, int actualMoveStep);
    static void StopActiveArriveDestinationBreath(bool restoreColors);
    static void LogMovementState(const std::string& stage, const std::string& details) {}

    // --- PositionBreath
    static bool AmbientPositionLightsSuppressed();
    static void RefreshAmbientPositionLights();
    static void PauseCurrentPlayerPositionBreathForSelection();
    static void ResumeCurrentPlayerPositionBreathAfterSelection();

    // --- Selection
    static void SetSelectPlotCandidateState(Squares candidateTargets, int selectedTarget);
    static void StopSelectPlotCandidateBlink(bool restoreKnownColors);
    static void SetSelectRoleCandidateState(const Players& candidates, const Player& selected);
    static void RestoreSelectRoleCandidateState(const Players& candidates);

    // --- BoardState
    static void RefreshPlotRoundEffect(const Plot& plot);
    static void RefreshPlotRoundEffects(const Plots& plots);
    static void RefreshPlotAndPropertyState(const Plot& plot);
    static void RefreshPlotAndPropertyStates(const Plots& plots);
    // Raises the levels by the action in its middle; without a plot to raise it ends at once, without the
    // call.
    static Routine PropertyStreetUpgrade(Plots plots, Action applyLevelChanges, bool keepStreetPathFlashing);
    static Routine PropertyStreetDowngrade(Plots plots);

    // --- PropertyState
    static void RefreshPropertyState(const Plot& plot);
    static void RefreshPropertyStates(const Plots& plots);

    // --- PropertyChange
    static Routine PropertyBuyOrUpgrade(int square, int ownerRoleId, int targetLevel, bool quickReveal);
    static Routine PropertyUpgradeLevelsTogether(int square, int ownerRoleId, int previousLevel,
                                                 int targetLevel);
    static Routine PropertyDowngrade(int square, int ownerRoleId, int currentLevel);
    // Without levels the squares show those that they have.
    static Routine PropertyStreetTerritory(int ownerRoleId, Squares squares, std::vector<int> levels = {});
    static Routine PropertyStreetTerritory(Plots plots);

    // --- Revenue
    static Routine PropertySingleRevenue(int square, int ownerRoleId, int level);
    static Routine PropertyStreetRevenue(int ownerRoleId, std::vector<PropertyLightTarget> targets);
    static void SetSpecialStreetExpenseLights(const Plots& plots);
    static void StopSpecialStreetExpenseLights(const Plots& plots);

    // --- Takeovers: cards that change properties
    static Routine QiangMaiUseCard(int square, int oldOwnerRoleId, int newOwnerRoleId, int currentLevel);
    static Routine CrazyOctopusTentacles(std::vector<CrazyOctopusTentacleLedTarget> targets,
                                         int startStreetCountry,
                                         std::function<void(const CrazyOctopusTentacleLedTarget&)> onTarget);
    static Routine MeteorCard(engine::Ref<UIYunShiAnim> panel, int casterSquare, Plots street,
                              bool clockwise);

    // --- Events: presentations that own the board
    // onHighlighted is called once the lights stand; they are held until resultComplete answers yes.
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
    // Takes the board; the action gives it back.
    static Action StartMysteryConsortium(Player player, bool keepPropertyLights);
    static Routine MysteryConsortiumSelection(Plots candidates, Plots targets, RGBColor selectionColor);

    // --- Buffs: lasting effects on players
    static void RefreshRestRoundActor(PlayerData& player);
    static void RefreshWuGuiActor(PlayerData& player);
    static void RefreshAllWuGuiActors(const Players& players);
    static void RefreshChaFengActors(PlayerData& target);
    static void RefreshAllChaFengActors(const Players& players);
    static Routine UseBaoHuZhaoCard(Player player);
    static Routine ChaFengUseCard(Player caster, Player target);
    static Routine ChaFengTrigger(int square);
    static Routine RolePassiveTriggerBlink(int square, int roleId);

    // --- Traps
    static void RefreshPetBarrierSquare(int square);
    static Routine PetBarrierHit(int square);
    static Routine PetBarrierFollow(int fromSquare, int targetSquare, bool clockwise, int ownerMoveSteps);
    static Routine UseLuZhangCard(Player player);
    static Routine LuZhangTrigger(int startSquare, int square, bool clockwise, Action onComplete);
    static Routine DileiBury(int mineSquare);
    static Routine DileiTrigger(int mineSquare);
    static Routine BombDuckPassiveMineBury(int mineSquare);
    static Routine BombDuckLineMineBury(int currentSquare, Plots minePlots);
    static Routine DeployZhaYaoBao(int square);
    static Routine TriggerZhaYaoBao(int explosiveSquare, int startSquare, int targetSquare, bool clockwise,
                                    Action onComplete);
    static Routine TriggerZhaYaoBaoPath(int explosiveSquare, int startSquare, int targetSquare,
                                        bool clockwise, Action onComplete);
    static Routine TriggerZhaYaoBaoExplosion(int explosiveSquare, Action onComplete);
    // No snapshot: the plots tell where the traps lie; an empty one: there are none.
    static Routine SaoZhangUseCard(int casterSquare, Plots forwardPlots, bool clockwise,
                                   std::optional<Squares> trapSquaresSnapshot);

    // --- RoundEffects: what lies on streets for some rounds
    static Routine XieYeUseCard(Plots plots);
    static Routine XieYeTrigger(int square);
    static Routine StreetDoubleUseCard(Plots plots);
    static Routine StreetDoubleTrigger(Plots plots);
    static Routine TourismSeasonUse(Plots plots);
    static Routine TourismSeasonTrigger(Plots plots);
    static Routine TourismOffSeasonUse(Plots plots);
    static Routine TourismOffSeasonTrigger(Plots plots);

    // --- Choices: where to go, whom to take
    static void TaxiSelectDestination(const Plots& targetPlots, int selectedIndex);
    static void CancelTaxiSelection(int startSquare, const Plots& targetPlots);
    static void ChuanSongSelectTarget(Squares candidates, int selectedSquare);
    static Routine ChuanSongConfirmTarget(int startSquare, Squares candidates, int finalSquare);
    static Routine SuiXinUseCard(int startSquare, Squares candidateTargets, bool clockwise);
    static Routine SuiXinConfirmTarget(int startSquare, Squares candidateTargets, int finalTarget,
                                       bool clockwise);
    static Routine GuanXingUseCard(int startSquare, int diceTarget, Squares candidateTargets, bool clockwise);
    static void GuanXingSelectTarget(int diceTarget, Squares candidateTargets, int selectedTarget,
                                     bool clockwise);
    static Routine GuanXingConfirmTarget(int startSquare, int diceTarget, Squares candidateTargets,
                                         int finalTarget, bool clockwise);
    static void JumpFrogSelectTarget(int diceTarget, int selectedTarget, bool clockwise);
    static Routine JumpFrogConfirmTarget(int startSquare, int diceTarget, int finalTarget, bool clockwise);
    static Routine ForwardRoleTargetConfirmRole(int cardId, int casterSquare, Plots forwardPlots,
                                                Players candidates, Player selected, bool clockwise);
    static Routine ForwardDowngradeSelectTarget(int casterSquare, int targetSquare, bool clockwise);
    static Routine ForwardDowngradeConfirmTarget(int casterSquare, int targetSquare, bool clockwise);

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
    // or destroyed.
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
};

}  // namespace Zantor
