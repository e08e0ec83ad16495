#include "ui/widgets/UIBoardButtonFeedback.h"

#include "bots/BotTurnRunner.h"
#include "engine/core/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/PressedLook.h"
#include "foundation/panels/UIPanelBase.h"
#include "game/flow/GameControlMgr.h"

namespace Zantor {

ZANTOR_CLASS(UIBoardButtonFeedback, "UIBoardButtonFeedback");

namespace {

constexpr float ShortestPhase = 0.02f;

float Phase(float elapsed, float duration) {
    return std::clamp(elapsed / std::max(duration, ShortestPhase), 0.0f, 1.0f);
}

UIBoardButtonFeedback* On(const UIPanelBase* panel) {
    return panel ? panel->Object().Get<UIBoardButtonFeedback>() : nullptr;
}

}  // namespace

void UIBoardButtonFeedback::Click(UIPanelBase* panel, engine::Button* visual, Action action) {
    if (!panel || !action || !panel->IsActiveAndEnabled() || IsBusy(panel)) return;
    if (!visual) return action();
    if (visual->IsActiveAndEnabled() && visual->TakesClicks())
        panel->Object().GetOrAdd<UIBoardButtonFeedback>().Begin(*panel, *visual, std::move(action));
}

void UIBoardButtonFeedback::ClickBot(UIPanelBase* panel, engine::Button* visual, Action action) {
    if (!panel || !action || !BotTurnRunner::IsBotTurn()) return;
    auto sameTurn = [player = GameControlMgr::Instance()->CurPlayerData(),
                     version = GameControlMgr::Instance()->BotStateVersion()] {
        return BotTurnRunner::IsBotTurn() && GameControlMgr::Instance()->CurPlayerData() == player &&
               GameControlMgr::Instance()->BotStateVersion() == version;
    };
    const bool wasBusy = IsBusy(panel);
    Click(panel, visual, [sameTurn = std::move(sameTurn), action = std::move(action)] {
        if (sameTurn()) action();
    });
    if (visual && !wasBusy && IsBusy(panel)) On(panel)->waitForRelease = true;
}

void UIBoardButtonFeedback::ClickBot(UIPanelBase* panel, std::string_view methodName) {
    if (engine::Ref<engine::Button> button = Find(panel, methodName))
        ClickBot(panel, button.Get(), [button] { button->Click(); });
}

bool UIBoardButtonFeedback::IsBusy(const UIPanelBase* panel) {
    const auto* feedback = On(panel);
    return feedback && feedback->pending;
}

void UIBoardButtonFeedback::Cancel(UIPanelBase* panel) {
    if (auto* feedback = On(panel)) feedback->ResetFeedback();
}

engine::Button* UIBoardButtonFeedback::Find(const UIPanelBase* panel, std::string_view methodName,
                                            std::string_view nodeName) {
    if (!panel) return nullptr;
    for (auto* button : panel->Object().GetAllInChildren<engine::Button>()) {
        if (!button->IsActiveAndEnabled() || (!nodeName.empty() && button->Object().Name() != nodeName))
            continue;
        for (auto& binding : button->Bindings())
            if (binding.method == methodName && binding.target == panel) return button;
    }
    return nullptr;
}

void UIBoardButtonFeedback::Begin(UIPanelBase& panel, engine::Button& visual, Action action) {
    ResetFeedback();
    owner = &panel;
    button = &visual;
    target = &visual.Object();
    originalScale = target->GetTransform().LocalScale();
    pending = std::move(action);
    showVersion = panel.BotShowVersion();
    elapsed = 0;
    pausedTweens = engine::Tween::PauseOn(target->GetTransform());
    if (auto* look = target->Get<engine::PressedLook>()) look->Tap();
}

bool UIBoardButtonFeedback::IsValid() const {
    return target && owner && owner->IsActiveAndEnabled() && owner->BotShowVersion() == showVersion &&
           button && button->IsActiveAndEnabled();
}

void UIBoardButtonFeedback::OnLateUpdate() {
    if (!target && !owner) return;
    if (!IsValid()) return ResetFeedback();
    if (waitForRelease && BotTurnRunner::IsPaused()) return;
    elapsed += engine::Clock::UnscaledDelta();
    if (waitForRelease)
        ShowBotPress();
    else if (pending)
        ShowUserPress();
    else
        ShowRelease();
}

void UIBoardButtonFeedback::ShowUserPress() {
    if (!button->TakesClicks()) return ResetFeedback();
    const float phase = Phase(elapsed, pressDuration);
    ScaleButton(1 + (pressedScale - 1) * engine::Ease::At(engine::Ease::OutQuad, phase));
    if (phase == 1) Fire();
}

// The action sees the button as it was, and may change its scale.
void UIBoardButtonFeedback::Fire() {
    const Action action = std::exchange(pending, nullptr);
    elapsed = 0;
    ScaleButton(1);
    const engine::Ref<UIBoardButtonFeedback> self = this;
    engine::Guarded("board button", action);
    if (!self || !target) return;
    if (!IsValid()) return ResetFeedback();
    originalScale = target->GetTransform().LocalScale();
    ScaleButton(pressedScale);
}

void UIBoardButtonFeedback::ShowRelease() {
    const float phase = Phase(elapsed, releaseDuration);
    ScaleButton(pressedScale + (1 - pressedScale) * engine::Ease::At(engine::Ease::OutBack, phase));
    if (phase == 1) ResetFeedback();
}

void UIBoardButtonFeedback::ShowBotPress() {
    const float press = std::max(pressDuration, ShortestPhase);
    const float released = Phase(elapsed - press, releaseDuration);
    ScaleButton(elapsed < press
                    ? 1 + (pressedScale - 1) * Phase(elapsed, press)
                    : pressedScale + (1 - pressedScale) * engine::Ease::At(engine::Ease::OutBack, released));
    if (elapsed < press || released < 1) return;
    const Action action = pending;
    const bool takesClicks = button->TakesClicks();
    ResetFeedback();
    if (takesClicks) engine::Guarded("board button", action);
}

void UIBoardButtonFeedback::ScaleButton(float factor) {
    target->GetTransform().SetLocalScale(originalScale * factor);
}

void UIBoardButtonFeedback::ResetFeedback() {
    waitForRelease = false;
    pending = nullptr;
    if (target) ScaleButton(1);
    target = nullptr;
    button = nullptr;
    owner = nullptr;
    for (auto& tween : std::exchange(pausedTweens, {})) tween.Resume();
}

void UIBoardButtonFeedback::Bind(engine::Binder& bind) {
    bind("pressedScale", pressedScale);
    bind("pressDuration", pressDuration);
    bind("releaseDuration", releaseDuration);
}

}  // namespace Zantor
