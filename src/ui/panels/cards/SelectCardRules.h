// Which cards a player may choose from, and how he gets the one he takes. "UISelectCard"
#pragma once
#include "ui/panels/cards/UISelectCardParam.h"

namespace Zantor::SelectCardRules {

std::shared_ptr<PlayerData> GetReceiver(const UISelectCardParam& param);
// What is shown. Of held cards each kind once, of all others the first four.
std::vector<const CardItem*> GetCandidates(const UISelectCardParam& param);
bool CanReceive(const UISelectCardParam& param, const CardItem* card);

// The card that has come into his hand, or none.
const CardItem* Take(const UISelectCardParam& param, const CardItem* card);
// When the panel has closed, with what Take gave.
void Close(const UISelectCardParam& param, const CardItem* awardedCard);

}  // namespace Zantor::SelectCardRules
