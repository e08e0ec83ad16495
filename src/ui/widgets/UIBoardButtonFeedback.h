// The board's three buttons have no screen of their own: pressing one runs the action of a button on the
// screen. This shows it: that button shrinks, as if under a finger, and springs back. Bots press in the same
// way.
//
//     UIBoardButtonFeedback::Click(this, btn_buy.Get(), [this] { OnBuyBtnClick(); });
//
// What always holds:
// - A panel shows one press at a time. Another one is dropped until the action of the first has run.
// - A person's action runs at the bottom of the press, a bot's after the whole of it.
// - The action never runs once the panel was closed or shown again, or the button is gone or takes no clicks.
// - However a press ends, the button has its scale back, and its own tweens go on.
//
// Buttons drawn with the piece BoardButton press themselves: see BoardTwin.h.
#pragma once
#include <functional>
#include <string_view>
#include <vector>

#include "engine/animation/Tween.h"
#include "engine/scene/Component.h"

namespace engine {
class Button;
}

namespace Zantor {

class UIPanelBase;

class UIBoardButtonFeedback : public engine::Component {
public:
    using Action = std::function<void()>;

    // Without a button the action runs at once.
    static void Click(UIPanelBase* panel, engine::Button* visual, Action action);
    // A bot's choice: nothing happens unless the same bot still has the same turn when the press is over.
    static void ClickBot(UIPanelBase* panel, engine::Button* visual, Action action);
    // The same for the button that calls this method of the panel, which does what a touch would do. Nothing
    // when there is none to be pressed now: the bot tries again.
    static void ClickBot(UIPanelBase* panel, std::string_view methodName);

    // An action is still to run.
    static bool IsBusy(const UIPanelBase* panel);
    // Drops a press that is being shown, so that its action does not run.
    static void Cancel(UIPanelBase* panel);

    // The first active button whose click calls this method of the panel; with a name, only of an object
    // named so.
    static engine::Button* Find(const UIPanelBase* panel, std::string_view methodName,
                                std::string_view nodeName = {});

    float pressedScale = 0.9f, pressDuration = 0.06f, releaseDuration = 0.18f;

    void Bind(engine::Binder& bind) override;
    void OnLateUpdate() override;
    void OnDisabled() override { ResetFeedback(); }

private:
    void Begin(UIPanelBase& panel, engine::Button& visual, Action action);
    bool IsValid() const;
    void ShowUserPress();
    void ShowRelease();
    void ShowBotPress();
    void Fire();
    void ScaleButton(float factor);
    void ResetFeedback();

    engine::Ref<UIPanelBase> owner;
    engine::Ref<engine::Button> button;
    engine::Ref<engine::SceneObject> target;  // none: idle
    engine::Vector3 originalScale{1, 1, 1};
    Action pending;  // none while a person's press is released
    int showVersion = 0;
    float elapsed = 0;  // unscaled seconds of this phase
    bool waitForRelease = false;
    std::vector<engine::Tween> pausedTweens;
};

}  // namespace Zantor
