/*
 * Follows one touch per scene and turns its phases into calls on receivers. Each frame Update
 * looks at the scene's first touch: Begin finds the hit object and fixes the receivers, Move
 * reports drags to them, and End reports the release and perhaps a click. The press and the last
 * click live in the scene's Touching part, which a reset replaces by a fresh one. Click runs Begin
 * and End directly, without a touch in the input.
 */
#include "engine/ui/Pointer.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Reset.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Input.h"

namespace engine {
namespace {

// The touch of one scene, from its beginning to its end.
struct Press {
    // Receivers are chosen once, when the touch begins, and kept wherever it moves. They are Refs
    // because the objects may be destroyed before it ends.
    Ref<SceneObject> hit, presses, clicks, drags;
    PointerEvent event;
    bool dragged = false;
};
struct LastClick {
    // Lies before time 0, so that even a touch at time 0 comes 1 second after it, outside the 0.5
    // seconds in which a second tap is refused.
    double at = -1;
    Vector2 position{0, 0};
    Ref<Canvas> canvas;
};
struct Touching {
    explicit Touching(const Scene&) {}
    std::optional<Press> press;
    LastClick last;
};
Touching& TouchingIn(const Scene& scene) {
    return scene.Part<Touching>();
}
const bool forgets = Reset::Also([] {
    for (const Scene* scene : Scene::All()) TouchingIn(*scene) = Touching(*scene);
});

template <class Receiver>
bool Receives(SceneObject& object) {
    for (auto& component : object.Components())
        if (component->IsActiveAndEnabled() && dynamic_cast<Receiver*>(component.get())) return true;
    return false;
}

template <class Receiver>
SceneObject* FindReceiver(SceneObject* from) {
    while (from && !Receives<Receiver>(*from)) from = from->Parent();
    return from;
}

template <class Receiver>
void Tell(const Ref<SceneObject>& target, void (Receiver::*method)(const PointerEvent&),
          const PointerEvent& event) {
    if (!target) return;
    // Collected before the first call, because a receiver may add or remove components. Each is
    // checked again just before its turn, so one that an earlier receiver has disabled hears
    // nothing.
    std::vector<Ref<Component>> components;
    for (auto& component : target->Components()) components.push_back(component.get());
    for (auto& component : components)
        if (component && component->IsActiveAndEnabled())
            if (auto* receiver = dynamic_cast<Receiver*>(component.Get()))
                Guarded(component->ClassName(), [&] { (receiver->*method)(event); });
}

Press Begin(SceneObject* hit, Vector2 position, int button) {
    Press press;
    press.hit = hit;
    press.presses = FindReceiver<PressReceiver>(hit);
    press.clicks = FindReceiver<ClickReceiver>(hit);
    press.drags = FindReceiver<DragReceiver>(hit);
    press.event = {.position = position, .pressed = position, .button = button, .hit = hit};
    Tell(press.presses, &PressReceiver::OnPress, press.event);
    return press;
}

void Move(Press& press, Vector2 position) {
    press.event.delta = position - press.event.position;
    press.event.position = position;
    // The event holds a plain pointer, so it is taken anew from the Ref for each event; it is null
    // once the object is gone.
    press.event.hit = press.hit.Get();
    if (!press.dragged) {
        const Vector2 way = position - press.event.pressed;
        // Squares are compared to save the root. Pressed at x 100, a touch at 106 gives 36 < 100
        // and stays a press; at 112 it gives 144 and the drag begins.
        if (!press.drags || glm::dot(way, way) < Pointer::DragDistance * Pointer::DragDistance) return;
        press.dragged = true;
        // The first drag event covers the whole way since the press, so that what is dragged
        // catches up with the finger. OnDragBegan and the OnDrag that follows at once both carry
        // this delta.
        press.event.delta = way;
        Tell(press.drags, &DragReceiver::OnDragBegan, press.event);
    }
    Tell(press.drags, &DragReceiver::OnDrag, press.event);
}

void End(Press press, SceneObject* over, LastClick& last) {
    press.event.hit = press.hit.Get();
    Tell(press.presses, &PressReceiver::OnRelease, press.event);
    if (press.dragged) {
        Tell(press.drags, &DragReceiver::OnDragEnded, press.event);
    } else if (over && press.clicks && FindReceiver<ClickReceiver>(over) == press.clicks.Get()) {
        // Noted before OnClick, which may close the canvas or destroy the object that was clicked.
        last = {Clock::UnscaledTime(), press.event.position, press.clicks->GetInParents<Canvas>()};
        Tell(press.clicks, &ClickReceiver::OnClick, press.event);
    }
}

// Who taps twice means what lay there at first, not what has come since.
bool IsForWhatHasGone(const LastClick& last, const SceneObject* hit, Vector2 position) {
    constexpr double Seconds = 0.5;
    constexpr float Distance = 100;
    // A canvas destroyed since the click gives null here and so counts as different too. After a
    // click at 2.0 seconds that closes a panel, a tap at 2.3 on the canvas behind it is refused.
    return hit && Clock::UnscaledTime() - last.at < Seconds &&
           glm::distance(position, last.position) < Distance &&
           hit->GetInParents<Canvas>() != last.canvas.Get();
}

void Update(const Scene& scene) {
    const auto& touches = Input::Of(scene).Touches();
    if (touches.empty()) return;
    const Touch touch = touches[0];
    auto& [press, last] = TouchingIn(scene);
    if (touch.phase == TouchPhase::Began) {
        SceneObject* hit = Pointer::ObjectAt(scene, touch.position);
        if (!IsForWhatHasGone(last, hit, touch.position)) press = Begin(hit, touch.position, touch.button);
        return;
    }
    if (!press) return;
    if (touch.delta != Vector2(0, 0)) Move(*press, touch.position);
    // Relies on the order of the phases: Ended and whatever follows it finish the touch, but only
    // Ended looks for an object to click.
    if (touch.phase < TouchPhase::Ended) return;
    // Taken out of the scene before anyone is told, so IsPressed is already false inside OnRelease
    // and OnClick.
    const Press ended = *std::exchange(press, std::nullopt);
    End(ended, touch.phase == TouchPhase::Ended ? Pointer::ObjectAt(scene, touch.position) : nullptr, last);
}

const bool joined = [] {
    Frame::On(Phase::Pointer, [] {
        const auto scenes = Scene::All();
        for (const Scene* scene : scenes) Update(*scene);
    });
    return true;
}();

}  // namespace

SceneObject* Pointer::ObjectAt(const Scene& scene, Vector2 position) {
    for (Graphic* graphic : Canvas::GraphicsAt(scene, position))
        if (CanvasGroup::BlocksTouchesAt(graphic->Object())) return &graphic->Object();
    return nullptr;
}

bool Pointer::Click(SceneObject& object, int button) {
    Canvas::LayOutNow();
    const Vector2 middle(
        object.GetTransform().ToWorld(Vector3(object.GetTransform().LocalRect().Center(), 0)));
    SceneObject* hit = ObjectAt(object.GetScene(), middle);
    // Receivers are compared, not objects, so a label lying over its own button doesn't get in the
    // way.
    if (!object.IsActiveInHierarchy() || !hit ||
        FindReceiver<ClickReceiver>(hit) != FindReceiver<ClickReceiver>(&object)) {
        LogWarning("a click on {0} would hit {1}", object.Name(), hit ? hit->Name() : "nothing");
        return false;
    }
    End(Begin(hit, middle, button), hit, TouchingIn(object.GetScene()).last);
    return true;
}

bool Pointer::Click(Scene& scene, std::string_view path, int button) {
    SceneObject* found = nullptr;
    for (SceneObject* root : scene.Roots()) {
        root->Visit(false, [&](SceneObject& object) {
            if (object.EndsPath(path)) found = &object;
            return !found;
        });
        // The first root with a match decides, even if the click there fails.
        if (found) return Click(*found, button);
    }
    LogWarning("there is no active {0} to click", path);
    return false;
}

bool Pointer::IsPressed(const SceneObject& object) {
    const auto& press = TouchingIn(object.GetScene()).press;
    // Asks where the touch began: the answer stays true when the finger slides off the object.
    return press && press->hit && press->hit->IsBelow(object);
}

}  // namespace engine
