// Asks a player to swipe the card of his role.
#pragma once
#include "ui/panels/ThinPanel.h"

namespace Zantor {

class UISwipeCardTips : public ThinPanel {
public:
    static bool IsWaitingForRoleCard() { return false; }
    // Swiped cards go to this prompt and to nobody else.
    static bool BlocksRoleSkill() { return false; }
    static bool TryConsumeRoleCard(int roleId) { return false; }
};

}  // namespace Zantor
