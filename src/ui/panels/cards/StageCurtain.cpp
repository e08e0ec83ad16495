// On the stage of a show: it fades in over the main screen, but stands at once when it takes over from
// another panel, or one would see the main screen flash up between the two.
#include "engine/animation/Animator.h"
#include "foundation/panels/GameUIMgr.h"

namespace Zantor {

class StageCurtain : public engine::Component {
public:
    void OnEnabled() override {
        if (!GameUIMgr::haveInstance() || !GameUIMgr::Instance()->HasJustClosedOne()) return;
        auto& animator = *Object().Get<engine::Animator>();
        animator.Play("open", 1);
        animator.Advance(0);
    }
};
ZANTOR_CLASS(StageCurtain, "StageCurtain");

}  // namespace Zantor
