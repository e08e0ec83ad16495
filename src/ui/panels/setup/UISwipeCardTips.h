// An ultimate is a card of cardboard, too: its owner is asked to swipe it. Meanwhile the round waits, and
// every role card that is swiped belongs to this prompt, whether it is the right one or not.
#pragma once
#include "foundation/panels/PanelFrame.h"
#include "game/flow/InputHolds.h"
#include "ui/panels/cards/PresentationSound.h"
#include "ui/panels/setup/UISwipeCardTipsParam.h"

namespace engine {
class Image;
}

namespace Zantor {

class UISwipeCardTips : public PanelAbout<UISwipeCardTipsParam> {
public:
    static bool IsWaitingForRoleCard() { return InputHolds::IsRoleCardAwaited(); }
    static bool ConfirmedThisFrame();
    // Also for the rest of the frame in which the card came: it is no request for an introduction.
    static bool BlocksRoleSkill();
    static bool TryConsumeRoleCard(int roleId);

    void OnBack() override {}
    void OnUpdate() override;
    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Hide() override;
    void Answer(UISwipeCardTipsParam& last) override;

private:
    bool IsValid() const { return !param->isValid || param->isValid(); }
    void TakeCard(int roleId);
    engine::Routine HelpWithoutCard();

    engine::Ref<engine::Image> swipeCardImage;
    engine::Ref<engine::SceneObject> help;
    PresentationSound prompt_;
    bool confirmed = false;
};

}  // namespace Zantor
