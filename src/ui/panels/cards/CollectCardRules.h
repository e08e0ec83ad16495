// How one player collects cards from others. "UICollectCard"
#pragma once
#include "ui/panels/cards/UICollectCardParam.h"

namespace Zantor::CollectCardRules {

// The giver still holds it, and it may leave him.
bool CanTake(const UICollectCardTarget& target);

// The card leaves its giver in any case. True when the receiver had room for it.
bool Take(const UICollectCardTarget& target, const std::shared_ptr<PlayerData>& receiver);

}  // namespace Zantor::CollectCardRules
