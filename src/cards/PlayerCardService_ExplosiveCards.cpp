// Thrown bomb, mine, missile, meteor and explosive pack. Until they have their effects, they are used up for
// nothing.
#include "cards/PlayerCardService.h"

namespace Zantor {

PlayerCardService::Squares PlayerCardService::GetDaoDanLineSquares(int targetSquare) const {
    return {};
}
PlayerCardService::Plots PlayerCardService::GetYunShiStreetPlots() const {
    return {};
}

void PlayerCardService::TouZhiZhaDan() {
    UseCardDone();
}
void PlayerCardService::TouZhiZhaDan(const PlayerPtr& target) {}
void PlayerCardService::ShowTouZhiZhaDanResult(const PlayerPtr& target) {}
void PlayerCardService::DiLei() {
    UseCardDone();
}
void PlayerCardService::DingShiZhaDan() {
    UseCardDone();
}
void PlayerCardService::DaoDan() {
    UseCardDone();
}
void PlayerCardService::ShowDaoDanAnim(const PlayerPtr& target) {}
void PlayerCardService::DaoDan(const PlayerPtr& target) {}
void PlayerCardService::YunShi() {
    UseCardDone();
}
void PlayerCardService::ShowYunShiPlotChange() {}
void PlayerCardService::YunShiAttack() {}
void PlayerCardService::ZhaYaoBao() {
    UseCardDone();
}

}  // namespace Zantor
