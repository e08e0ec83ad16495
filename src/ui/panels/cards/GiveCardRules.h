// How a card passes from one player to another. "UIGiveCard"
#pragma once
#include "ui/panels/cards/UIGiveCardParam.h"

namespace Zantor::GiveCardRules {

// Ultimate cards never change hands.
bool CanGive(const UIGiveCardParam& param);

// The card leaves its giver in any case; the receiver may have no room for it.
void Give(const UIGiveCardParam& param);

}  // namespace Zantor::GiveCardRules
