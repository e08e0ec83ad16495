// Roadblock, sweeper, shield, free pass and pet. Until they have their effects, they are used up for nothing.
#include "cards/PlayerCardService.h"
#include "game/model/PlayerData.h"

namespace Zantor {

PlayerCardService::Plots PlayerCardService::GetSaoZhangForwardPlots(bool clockwise) const {
    return {};
}
bool PlayerCardService::IsSaoZhangTarget(const Plot& plot) {
    return false;
}
void PlayerCardService::CleanSaoZhangTrap(const Plot& trapPlot) {}

bool PlayerCardService::TryConsumeBaoHuZhao(const PlayerPtr& player) {
    return player && player->BaoHuZhaoRound > 0 && std::exchange(player->BaoHuZhaoRound, 0) > 0;
}

void PlayerCardService::LuZhang() {
    UseCardDone();
}
engine::Routine PlayerCardService::SaoZhang() {
    UseCardDone();
    co_return;
}
void PlayerCardService::BaoHuZhao() {
    UseCardDone();
}
void PlayerCardService::FreePass() {
    UseCardDone();
}
void PlayerCardService::DeployPet() {
    UseCardDone();
}

}  // namespace Zantor
