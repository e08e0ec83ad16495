// A role introduces its skill.
#pragma once
#include "ui/panels/setup/UIRoleSkillParam.h"
#include "ui/panels/ThinPanel.h"

namespace Zantor {

struct PlayerData;

class UIRoleSkill : public ThinPanel {
public:
    // While an introduction shows, pieces can't be bound, or the round waits.
    static bool IsBindingInputBlocked() { return false; }
    static bool IsRoundInputBlocked() { return false; }
    static void PreloadIntroductions() {}
    static bool IsShowing() { return false; }
    // Only with the tutorial; otherwise it answers at once.
    static void ShowIntroduction(const std::shared_ptr<UIRoleSkillParam>& param) { param->Complete(); }
    // In his turn. The round waits until it has closed.
    static void ShowForCurrentTurn(const std::shared_ptr<PlayerData>& player, const Action& onClose) {
        if (onClose) onClose();
    }
    static inline int introductionVersion = 0;  // rises with each introduction
};

}  // namespace Zantor
