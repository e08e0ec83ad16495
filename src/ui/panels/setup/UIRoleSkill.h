// A role introduces its skill in a film: whenever a piece was bound, as long as the tutorial is on, and
// whenever a player asks for it in his turn. This panel shows nothing itself; the film lies above it.
#pragma once
#include "foundation/panels/PanelFrame.h"
#include "game/flow/InputHolds.h"
#include "ui/panels/setup/UIRoleSkillParam.h"

namespace Zantor {

struct UIPlayVideoParam;

class UIRoleSkill : public PanelAbout<UIRoleSkillParam> {
public:
    static bool IsShowing();
    // While an introduction shows, pieces can't be bound, or the round waits, also for the rest of the frame
    // in which it closed.
    static bool IsBindingInputBlocked();
    static bool IsRoundInputBlocked() { return InputHolds::IsIntroducing(); }
    static inline int introductionVersion = 0;  // rises with each introduction

    // It answers once, when it is over, or at once when there is none to show.
    static void ShowIntroduction(const std::shared_ptr<UIRoleSkillParam>& param);
    // In his turn. The round waits until it has closed. While it can't be asked for, nothing happens.
    static void ShowForCurrentTurn(const std::shared_ptr<PlayerData>& player, const Action& onClose);
    // Films and voices of all roles, one after the other, in the language that is spoken now.
    static void PreloadIntroductions();
    static std::string GetSkillAudioPath(const std::string& icon);
    static void ReleaseRoundInput() { InputHolds::EndIntroduction(); }

    // Nothing in the game calls this. As if none had ever been shown; the one that shows goes on.
    static void ResetIntroductionState();

    void OnBack() override {}

protected:
    void Show() override;
    void Hide() override;
    void Answer(UIRoleSkillParam& last) override;
    std::shared_ptr<UIRoleSkillParam> Otherwise() override { return std::make_shared<UIRoleSkillParam>(); }

private:
    std::shared_ptr<UIPlayVideoParam> film_;
};

}  // namespace Zantor
