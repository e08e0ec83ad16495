/*
 * Turns window events into touch and key state that stays steady for a whole frame, kept apart for
 * each scene. Hear passes an event to the Input of the window's scene, where it waits in
 * touchEvents_ or next_. BeginFrame runs in the input phase and moves the waiting events into what
 * the getters read. Both are hooked up by the first call of Of, so window events arrive only once
 * somebody has asked for an Input.
 */
#include "engine/ui/Input.h"

#include "engine/core/EnumName.h"
#include "engine/core/Reset.h"
#include "engine/platform/Window.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"

namespace engine {
namespace {

// A reset gives every scene a fresh Input, so waiting events and held keys do not leak into what
// follows.
const bool forgets = Reset::Also([] {
    for (const Scene* scene : Scene::All()) Input::Of(*scene) = Input(*scene);
});

bool Contains(const std::vector<KeyCode>& keys, KeyCode key) {
    return std::find(keys.begin(), keys.end(), key) != keys.end();
}

// An enumerator cannot begin with a digit, so "5" is looked up as "Digit5". Hear drops a key for
// which this finds nothing.
std::optional<KeyCode> FindKey(const std::string& name) {
    const bool digit = name.size() == 1 && name[0] >= '0' && name[0] <= '9';
    return EnumFromName<KeyCode>(digit ? "Digit" + name : name);
}

void Hear(Window& window, const WindowEvent& event) {
    Input& input = Input::Of(window.GetScene());
    // Focus and pause belong to the whole app, so only the window of its own scene tells Frame of
    // them.
    const bool app = &window.GetScene() == &Scene::App();
    switch (event.type) {
        case WindowEvent::Type::PointerDown:
            return input.Press(event.position, event.button);
        case WindowEvent::Type::PointerMove:
            return input.Move(event.position);
        case WindowEvent::Type::PointerUp:
            return input.Release();
        case WindowEvent::Type::Wheel:
            return input.Turn(event.position.y);
        case WindowEvent::Type::Typed:
            return input.Type(event.text);
        case WindowEvent::Type::KeyDown:
            if (auto key = FindKey(event.text)) input.PressKey(*key);
            return;
        case WindowEvent::Type::KeyUp:
            if (auto key = FindKey(event.text)) input.ReleaseKey(*key);
            return;
        case WindowEvent::Type::Focus:
            if (app) Frame::TellFocus(true);
            return;
        case WindowEvent::Type::Blur:
            input.Cancel();
            if (app) Frame::TellFocus(false);
            return;
        case WindowEvent::Type::Minimised:
        case WindowEvent::Type::Restored:
            if (app) Frame::TellPause(event.type == WindowEvent::Type::Minimised);
            return;
        case WindowEvent::Type::Resized:
        case WindowEvent::Type::Close:
            return;
    }
}

}  // namespace

Input& Input::Of(const Scene& scene) {
    // The comma expression runs once, at the first call; later calls go straight to the scene's
    // part.
    static const bool joined = (Frame::On(Phase::Input, BeginFrame), Window::SetListener(Hear), true);
    (void)joined;
    return scene.Part<Input>();
}

Input& Input::App() {
    return Of(Scene::App());
}

bool Input::KeyBegan(KeyCode key) const {
    return Contains(began_, key);
}
bool Input::KeyPressed(KeyCode key) const {
    return Contains(pressed_, key);
}
bool Input::KeyHeld(KeyCode key) const {
    return Contains(held_, key);
}

void Input::Press(Vector2 position, int button) {
    touchEvents_.push_back({TouchPhase::Began, position, button});
}
void Input::Move(Vector2 position) {
    touchEvents_.push_back({TouchPhase::Moved, position});
}
void Input::Release() {
    touchEvents_.push_back({TouchPhase::Ended});
}
void Input::Cancel() {
    touchEvents_.push_back({TouchPhase::Cancelled});
}

void Input::PressKey(KeyCode key) {
    next_.pressed.push_back(key);
}
void Input::ReleaseKey(KeyCode key) {
    next_.released.push_back(key);
}
void Input::Type(std::string text) {
    next_.typed += text;
}
void Input::Turn(float wheel) {
    next_.wheel += wheel;
}

void Input::BeginFrame() {
    for (const Scene* scene : Scene::All()) {
        Input& input = Of(*scene);
        input.UpdateTouch();
        input.UpdateKeys();
    }
}

// Press, Move and Release told together give Began in the first frame and Ended at the new place
// in the second; the touch is gone in the third.
void Input::UpdateTouch() {
    // An ended touch stays for one frame so that readers see it. The comparison needs Ended and
    // Cancelled to remain last in TouchPhase.
    if (!touches_.empty() && touches_[0].phase >= TouchPhase::Ended) touches_.clear();
    const Vector2 before = pointer_;
    for (auto& touch : touches_) touch.phase = TouchPhase::Stationary;

    while (!touchEvents_.empty()) {
        const TouchEvent event = touchEvents_.front();
        // Only a move can be followed by something else in the same frame: more moves, or the end.
        // Without a touch nothing counts as a change, so hovering moves are all taken at once.
        const bool changed = !touches_.empty() && touches_[0].phase != TouchPhase::Stationary;
        const bool justMoved = changed && touches_[0].phase == TouchPhase::Moved;
        if (changed && !(justMoved && event.phase >= TouchPhase::Moved)) break;  // that is the next frame's
        touchEvents_.pop_front();
        // Ended and Cancelled carry no position; the pointer stays where it was.
        if (event.phase == TouchPhase::Began || event.phase == TouchPhase::Moved) pointer_ = event.position;
        // A second press during a touch only moves the pointer, and an end without a touch does
        // nothing.
        if (event.phase == TouchPhase::Began && touches_.empty())
            touches_.push_back({.position = pointer_, .phase = TouchPhase::Began, .button = event.button});
        else if (event.phase != TouchPhase::Began && !touches_.empty())
            touches_[0].phase = event.phase;
    }
    for (auto& touch : touches_) {
        // A new touch has no delta, or the jump from the pointer's last place would look like a
        // drag.
        touch.delta = touch.phase == TouchPhase::Began ? Vector2(0, 0) : pointer_ - before;
        touch.position = pointer_;
    }
}

void Input::UpdateKeys() {
    pressed_ = std::move(next_.pressed);
    typed_ = std::move(next_.typed);
    wheel_ = next_.wheel;
    began_.clear();
    // Repeats of a held key stay in pressed_ but do not begin again. Putting the key into held_ at
    // once also makes two presses in one frame begin once.
    for (KeyCode key : pressed_) {
        if (Contains(held_, key)) continue;
        began_.push_back(key);
        held_.push_back(key);
    }
    // Releases come after presses: a key tapped within one frame has begun, yet is no longer held.
    for (KeyCode key : next_.released) std::erase(held_, key);
    next_ = {};
}

}  // namespace engine
