// What a card says of itself.
#include "cards/PlayerCardService.h"
#include "foundation/config/ConfigRecords.h"
#include "game/flow/GameControlMgr.h"

namespace Zantor {

std::string PlayerCardService::GetHandCardDescription(const CardItem* card) {
    return GetCardDescription(card, GameControlMgr::Instance()->CurPlayerData());
}

std::string PlayerCardService::GetCardDescription(const CardItem* card,
                                                  const std::shared_ptr<PlayerData>& player) {
    return card ? card->LocalizedDesc() : "";
}

}  // namespace Zantor
