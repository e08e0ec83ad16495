// What people do to a window: touches and keys, in its scene. The mouse is touch 0; there is one touch at a
// time.
//
// Windows and tests tell events at any time. They take effect at the beginning of the next frame, one change
// of the touch in each, so that no press is too short to be seen:
//
//     Input::App().Press({640, 960});
//     Input::App().Release();
//     Step();  // began
//     Step();  // ended
//     Input::App().PressKey(KeyCode::Escape);
#pragma once
#include <deque>
#include <string>
#include <vector>

#include "engine/core/Vectors.h"

namespace engine {

class Scene;

enum class TouchPhase { Began, Moved, Stationary, Ended, Cancelled };

struct Touch {
    int id = 0;
    Vector2 position{0, 0};  // in screen pixels, y up
    Vector2 delta{0, 0};     // since the last frame
    TouchPhase phase = TouchPhase::Stationary;
    int button = 0;  // of the mouse: 0 left, 1 right, 2 middle
};

// Named as windows name them; digits are Digit0 to Digit9.
enum class KeyCode {
    // clang-format off
    Escape, Return, Backspace, Delete, Tab, Space, Left, Right, Up, Down, Home, End,
    F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
    Digit0, Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9,
    A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    // clang-format on
};

class Input {
public:
    explicit Input(const Scene&) {}
    static Input& Of(const Scene& scene);
    static Input& App();  // of the app's own scene

    // In this frame: the touch that is there, or ends now.
    const std::vector<Touch>& Touches() const { return touches_; }
    Vector2 PointerPosition() const { return pointer_; }  // also without a touch
    float Wheel() const { return wheel_; }                // turns upwards

    // Whether it went down in this frame; the same, but held ones again and again; whether it is down.
    bool KeyBegan(KeyCode key) const;
    bool KeyPressed(KeyCode key) const;
    bool KeyHeld(KeyCode key) const;
    const std::string& Typed() const { return typed_; }  // the text typed in this frame

    // What a window or a test tells.
    void Press(Vector2 position, int button = 0);
    void Move(Vector2 position);
    void Release();  // where it is
    void Cancel();   // the touch ends without counting
    void PressKey(KeyCode key);
    void ReleaseKey(KeyCode key);
    void Type(std::string text);
    void Turn(float wheel);

private:
    struct TouchEvent {
        TouchPhase phase;
        Vector2 position{0, 0};
        int button = 0;
    };
    struct Told {
        std::vector<KeyCode> pressed, released;
        std::string typed;
        float wheel = 0;
    };
    static void BeginFrame();
    void UpdateTouch();
    void UpdateKeys();

    std::deque<TouchEvent> touchEvents_;  // not yet in effect
    Told next_;

    std::vector<Touch> touches_;
    std::vector<KeyCode> began_, pressed_, held_;
    std::string typed_;
    Vector2 pointer_{0, 0};
    float wheel_ = 0;
};

}  // namespace engine
