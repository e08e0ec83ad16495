// Until the lights are driven, every sequence is over at once.
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;

void LedSequenceRunner::RefreshPropertyState(const std::shared_ptr<PlotData>& plot) {}
void LedSequenceRunner::RefreshPlotAndPropertyStates(const Plots& plots) {}
void LedSequenceRunner::RefreshPlotRoundEffect(const std::shared_ptr<PlotData>& plot) {}
Routine LedSequenceRunner::PropertyBuyOrUpgrade(int square, int ownerRoleId, int targetLevel,
                                                bool quickReveal) {
    co_return;
}
Routine LedSequenceRunner::PropertyDowngrade(int square, int ownerRoleId, int currentLevel) {
    co_return;
}
Routine LedSequenceRunner::PropertyStreetTerritory(int ownerRoleId, std::vector<int> squares,
                                                   std::vector<int> levels) {
    co_return;
}
Routine LedSequenceRunner::EnterRound(int square) {
    co_return;
}

Routine LedSequenceRunner::GotoDestination(int fromSquare, int targetSquare, bool clockwise, int repeatCount,
                                           int moveStep) {
    co_return;
}

Routine LedSequenceRunner::ArriveDestination(int fromSquare, int targetSquare, bool clockwise,
                                             int actualMoveStep) {
    co_return;
}
void LedSequenceRunner::SetSelectPlotCandidateState(std::vector<int> candidateTargets, int selectedTarget) {}
Routine LedSequenceRunner::RolePassiveTriggerBlink(int square, int roleId) {
    co_return;
}
Routine LedSequenceRunner::BombDuckPassiveMineBury(int mineSquare) {
    co_return;
}
void LedSequenceRunner::RefreshPetBarrierSquare(int square) {}
Routine LedSequenceRunner::PetBarrierFollow(int fromSquare, int targetSquare, bool clockwise,
                                            int ownerMoveSteps) {
    co_return;
}
void LedSequenceRunner::RefreshRestRoundActor(PlayerData& player) {}
void LedSequenceRunner::RefreshWuGuiActor(PlayerData& player) {}
void LedSequenceRunner::RefreshChaFengActors(PlayerData& target) {}
Routine LedSequenceRunner::ChaFengTrigger(int square) {
    co_return;
}
Routine LedSequenceRunner::XieYeTrigger(int square) {
    co_return;
}
Routine LedSequenceRunner::DileiTrigger(int mineSquare) {
    co_return;
}
Routine LedSequenceRunner::TriggerZhaYaoBao(int explosiveSquare, int startSquare, int targetSquare,
                                            bool clockwise, std::function<void()> onComplete) {
    if (onComplete) onComplete();
    co_return;
}
Routine LedSequenceRunner::SuiXinUseCard(int startSquare, std::vector<int> candidateTargets, bool clockwise) {
    co_return;
}
Routine LedSequenceRunner::SuiXinConfirmTarget(int startSquare, std::vector<int> candidateTargets,
                                               int finalTarget, bool clockwise) {
    co_return;
}
Routine LedSequenceRunner::GuanXingUseCard(int startSquare, int diceTarget, std::vector<int> candidateTargets,
                                           bool clockwise) {
    co_return;
}
void LedSequenceRunner::GuanXingSelectTarget(int diceTarget, std::vector<int> candidateTargets,
                                             int selectedTarget, bool clockwise) {}
Routine LedSequenceRunner::GuanXingConfirmTarget(int startSquare, int diceTarget,
                                                 std::vector<int> candidateTargets, int finalTarget,
                                                 bool clockwise) {
    co_return;
}
void LedSequenceRunner::JumpFrogSelectTarget(int diceTarget, int selectedTarget, bool clockwise) {}
Routine LedSequenceRunner::JumpFrogConfirmTarget(int startSquare, int diceTarget, int finalTarget,
                                                 bool clockwise) {
    co_return;
}

}  // namespace Zantor
