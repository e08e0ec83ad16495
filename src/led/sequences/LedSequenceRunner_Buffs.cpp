// Thin: until these lights are built, each sequence is over at once.
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;

void LedSequenceRunner::RefreshRestRoundActor(PlayerData& player) {}

void LedSequenceRunner::RefreshWuGuiActor(PlayerData& player) {}

void LedSequenceRunner::RefreshAllWuGuiActors(const Players& players) {}

void LedSequenceRunner::RefreshChaFengActors(PlayerData& target) {}

void LedSequenceRunner::RefreshAllChaFengActors(const Players& players) {}

Routine LedSequenceRunner::UseBaoHuZhaoCard(Player player) {
    co_return;
}

Routine LedSequenceRunner::ChaFengUseCard(Player caster, Player target) {
    co_return;
}

Routine LedSequenceRunner::ChaFengTrigger(int square) {
    co_return;
}

Routine LedSequenceRunner::RolePassiveTriggerBlink(int square, int roleId) {
    co_return;
}

}  // namespace Zantor
