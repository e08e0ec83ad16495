// Rents of streets and players, and cash made equal. Until they have their effects, these cards are used up
// for nothing.
#include "cards/PlayerCardService.h"

namespace Zantor {

engine::Routine PlayerCardService::XieYe() {
    ShowXieYe();
    co_return;
}
void PlayerCardService::ShowXieYe() {
    UseCardDone();
}
engine::Routine PlayerCardService::BaoLi() {
    ShowStreetDouble();
    co_return;
}
void PlayerCardService::ShowStreetDouble() {
    UseCardDone();
}
void PlayerCardService::PingFen() {
    UseCardDone();
}
void PlayerCardService::ChaFeng() {
    UseCardDone();
}
void PlayerCardService::ChaFeng(const PlayerPtr& target) {}
void PlayerCardService::ApplyChaFeng(const PlayerPtr& target, Players& sealedPlayers,
                                     Players& shieldedPlayers) {}
void PlayerCardService::RentIncrease() {
    UseCardDone();
}
void PlayerCardService::BanDao() {
    UseCardDone();
}

}  // namespace Zantor
