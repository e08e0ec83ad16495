// A card leaves the hand and takes effect. In between, "UIMainUI" shows it.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor::CardUseRules {

// From the current player's hand: the turn belongs to the card from now on. False when he can't use it now.
bool TakeFromHand(int cardId);

// Unless the turn has gone on meanwhile. When the use has ended, the callback runs, and the turn is the
// player's again if the card has not moved it on.
void TakeEffect(int cardId, const Action& onDone);

}  // namespace Zantor::CardUseRules
