// Asks a player to swipe the card of his role.
#pragma once
#include "ui/panels/ThinPanel.h"

namespace Zantor {

class UISwipeCardTips : public ThinPanel {
public:
    static bool IsWaitingForRoleCard() { return false; }
};

}  // namespace Zantor
