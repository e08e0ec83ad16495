// Lasting effects on players.
#include "game/model/PlayerData.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;

// A lasting state shows in the colour of the breath under its player.
void LedSequenceRunner::RefreshPersistentBuffActor(PlayerData& player) {
    if (IsBoardPresentationActive()) return;
    StopPersistentBuffActor(player, true);
    RefreshCurrentPlayerPositionBreath(player.shared_from_this());
}

void LedSequenceRunner::RefreshRestRoundActor(PlayerData& player) {
    RefreshPersistentBuffActor(player);
}

void LedSequenceRunner::RefreshWuGuiActor(PlayerData& player) {
    RefreshPersistentBuffActor(player);
}

void LedSequenceRunner::RefreshAllWuGuiActors(const Players& players) {
    for (const auto& player : players) {
        if (player) RefreshPersistentBuffActor(*player);
    }
}

void LedSequenceRunner::StopChaFengBreath(const PlayerData& player) {
    const auto breath = _state._chaFengBreathCoroutines.extract(player.roleId);
    if (!breath) return;
    breath.mapped().Stop();
    engine::LogInfo("[灯效][查封] 停止呼吸 角色={0}", player.roleId);
}

Routine LedSequenceRunner::RolePassiveTriggerBlink(int square, int roleId) {
    return SquareBlink("RolePassiveTrigger", square, PlayerColor(roleId), LedColorPalette::Off, 180, 50, 3,
                       true);
}

// --- Thin: until these lights are built, each sequence is over at once.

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

}  // namespace Zantor
