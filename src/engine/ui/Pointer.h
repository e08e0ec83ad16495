// Brings touches to the components they are meant for.
//
// The topmost graphic that takes touches is hit. Each kind of event goes to the nearest object, from there
// upwards, that has a receiver of it; all receivers on that object hear it. A click is a press and a release
// over the same receiver. Once a touch is dragged, it no longer clicks. The second of two quick taps does
// nothing on a canvas that has come there since the first.
//
// A component receives by inheriting:
//
//     class CardCell : public Component, public ClickReceiver {
//         void OnClick(const PointerEvent& event) override { ... }
#pragma once
#include <string_view>

#include "engine/core/Vectors.h"

namespace engine {

class Scene;
class SceneObject;

struct PointerEvent {
    Vector2 position{0, 0};  // in screen pixels, y up
    Vector2 pressed{0, 0};   // where it began
    Vector2 delta{0, 0};     // since the last event of a drag
    int button = 0;          // 0 left, 1 right, 2 middle
    SceneObject* hit = nullptr;
};

class ClickReceiver {
public:
    virtual ~ClickReceiver() = default;
    virtual void OnClick(const PointerEvent& event) = 0;
};

class PressReceiver {
public:
    virtual ~PressReceiver() = default;
    virtual void OnPress(const PointerEvent& event) = 0;
    virtual void OnRelease(const PointerEvent& event) = 0;  // wherever the touch is then, also when cancelled
};

class DragReceiver {
public:
    virtual ~DragReceiver() = default;
    virtual void OnDragBegan(const PointerEvent& event) {}
    virtual void OnDrag(const PointerEvent& event) = 0;
    virtual void OnDragEnded(const PointerEvent& event) {}
};

class Pointer {
public:
    static constexpr float DragDistance = 10;  // in screen pixels, from where a touch counts as dragged

    // What a touch at this place of the screen would hit; none over nothing.
    static SceneObject* ObjectAt(const Scene& scene, Vector2 position);

    // For tests and tools: presses and releases in the middle of an object, as a finger does, inside the
    // call. False, and a warning that says why, when the object can't be seen or something else is hit there.
    static bool Click(SceneObject& object, int button = 0);
    // By name or path: "UIBuyPlot/yes".
    static bool Click(Scene& scene, std::string_view path, int button = 0);

    // Whether a touch is on this object or below it.
    static bool IsPressed(const SceneObject& object);
};

}  // namespace engine
