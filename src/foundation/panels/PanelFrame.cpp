#include "foundation/panels/PanelFrame.h"

#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "engine/core/Clock.h"
#include "game/flow/GameControlMgr.h"

namespace Zantor {

void PanelFrame::OnShow(std::shared_ptr<PanelParam> uiParams) {
    // To all that lies below, the new showing is an opening like any other. The earlier opener may open the
    // panel once more, from inside its answer.
    while (showing_) {
        Object().SetActive(false);
        Finish(Ending::Replaced);
        Object().SetActive(true);
    }
    UIPanelBase::OnShow(uiParams);
    if (!Take(uiParams)) return CloseSelf();
    showing_ = true;
    Show();
}

void PanelFrame::OnClose() {
    UIPanelBase::OnClose();
    const bool leavesTheGame =
        GameControlMgr::haveInstance() && GameControlMgr::Instance()->IsReturningToGameSelection();
    Finish(leavesTheGame ? Ending::Dropped : Ending::Closed);
}

// Before anything below it is enabled and begins to move.
void PanelFrame::OnEnabled() {
    if (!std::exchange(remembers_, true)) asDrawn_.Remember(Object());
}

void PanelFrame::OnDisabled() {
    if (!std::exchange(showing_, false)) return;
    StopAllRoutines();
    engine::Tween::KillOn(*this);
    Hide();
    asDrawn_.Restore();
}

engine::Routine PanelFrame::VoiceEnd(double atMost, std::function<void(Action heard)> say) {
    const auto wasHeard = std::make_shared<bool>(false);
    const double latest = engine::Clock::RealTime() + atMost;
    say([wasHeard] { *wasHeard = true; });
    co_await engine::Until([wasHeard, latest] { return *wasHeard || engine::Clock::RealTime() >= latest; });
}

bool PanelFrame::PlayState(const std::string& state) {
    auto* animator = Object().Get<engine::Animator>();
    if (!animator) return false;
    if (animator->Play(state)) {
        // A press is answered after the animators had their turn in the frame: without this, what the state
        // brings in would be seen at rest for one frame.
        animator->Advance(0);
        return true;
    }
    engine::LogWarning("[{0}] Animator state '{1}' is missing.", Object().Name(), state);
    return false;
}

engine::Routine PanelFrame::StateEnd(std::string state, double otherwise) {
    const engine::Ref<engine::Animator> animator = Object().Get<engine::Animator>();
    if (!animator || !animator->HasState(state)) {
        co_await engine::Seconds(otherwise);
        co_return;
    }
    co_await engine::Until([animator, state] { return !animator || !animator->IsPlaying(state); });
}

}  // namespace Zantor
