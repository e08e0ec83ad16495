// A role introduces its skill.
#pragma once
#include "ui/panels/ThinPanel.h"

namespace Zantor {

class UIRoleSkill : public ThinPanel {
public:
    // While an introduction shows, pieces can't be bound, or the round waits.
    static bool IsBindingInputBlocked() { return false; }
    static bool IsRoundInputBlocked() { return false; }
    static inline int introductionVersion = 0;  // rises with each introduction
};

}  // namespace Zantor
