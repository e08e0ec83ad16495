// The light sequences of the board, each a routine that the caller starts on the shared host or waits for.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Routine.h"

namespace Zantor {

struct PlayerData;
struct PlotData;

class LedSequenceRunner {
public:
    using Plots = std::vector<std::shared_ptr<PlotData>>;

    // Movement and the state of the board.
    static void RefreshPropertyState(const std::shared_ptr<PlotData>& plot);
    static void RefreshPlotAndPropertyStates(const Plots& plots);
    static void RefreshPlotRoundEffect(const std::shared_ptr<PlotData>& plot);
    static engine::Routine PropertyBuyOrUpgrade(int square, int ownerRoleId, int targetLevel,
                                                bool quickReveal);
    static engine::Routine PropertyDowngrade(int square, int ownerRoleId, int currentLevel);
    // Without levels the squares show those that they have.
    static engine::Routine PropertyStreetTerritory(int ownerRoleId, std::vector<int> squares,
                                                   std::vector<int> levels = {});
    static engine::Routine ArriveDestination(int fromSquare, int targetSquare, bool clockwise,
                                             int actualMoveStep);
    static engine::Routine EnterRound(int square);
    static void ForceStopTurnStartBreath() {}
    static void StopActiveEnterRoundBreath(bool restoreColors) {}
    static void StopActiveArriveDestinationBreath(bool restoreColors) {}
    static engine::Routine GotoDestination(int fromSquare, int targetSquare, bool clockwise, int repeatCount,
                                           int moveStep);
    static void PickUpPiece(int fromSquare, int targetSquare, bool clockwise, int moveStep) {}
    static void CancelPickUpPiece(bool restorePath, bool stopExpansion) {}
    static void SetSelectPlotCandidateState(std::vector<int> candidateTargets, int selectedTarget);
    static void LogMovementState(const std::string& stage, const std::string& details) {}

    // Cards, traps, passives and lasting effects.
    static engine::Routine RolePassiveTriggerBlink(int square, int roleId);
    static engine::Routine BombDuckPassiveMineBury(int mineSquare);
    static void RefreshPetBarrierSquare(int square);
    static engine::Routine PetBarrierFollow(int fromSquare, int targetSquare, bool clockwise,
                                            int ownerMoveSteps);
    static void RefreshRestRoundActor(PlayerData& player);
    static void RefreshWuGuiActor(PlayerData& player);
    static void RefreshChaFengActors(PlayerData& target);
    static void RefreshAllWuGuiActors(const std::vector<std::shared_ptr<PlayerData>>& players) {}
    static void RefreshAllChaFengActors(const std::vector<std::shared_ptr<PlayerData>>& players) {}
    static engine::Routine ChaFengTrigger(int square);
    static engine::Routine XieYeTrigger(int square);
    static engine::Routine DileiTrigger(int mineSquare);
    static engine::Routine TriggerZhaYaoBao(int explosiveSquare, int startSquare, int targetSquare,
                                            bool clockwise, std::function<void()> onComplete);
    static engine::Routine SuiXinUseCard(int startSquare, std::vector<int> candidateTargets, bool clockwise);
    static engine::Routine SuiXinConfirmTarget(int startSquare, std::vector<int> candidateTargets,
                                               int finalTarget, bool clockwise);
    static engine::Routine GuanXingUseCard(int startSquare, int diceTarget, std::vector<int> candidateTargets,
                                           bool clockwise);
    static void GuanXingSelectTarget(int diceTarget, std::vector<int> candidateTargets, int selectedTarget,
                                     bool clockwise);
    static engine::Routine GuanXingConfirmTarget(int startSquare, int diceTarget,
                                                 std::vector<int> candidateTargets, int finalTarget,
                                                 bool clockwise);
    static void JumpFrogSelectTarget(int diceTarget, int selectedTarget, bool clockwise);
    static engine::Routine JumpFrogConfirmTarget(int startSquare, int diceTarget, int finalTarget,
                                                 bool clockwise);
};

}  // namespace Zantor
