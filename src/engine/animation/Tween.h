// Tweens: a value that moves to another one in some seconds.
//
//     Tween::MoveAnchored(card.GetTransform(), {0, 40}, 0.25).SetEase(Ease::OutCubic);
//     co_await Tween::Scale(star, 1.2f, 0.3).SetLoops(4, Loops::BackAndForth).Done();
//
//     Sequence show;
//     show.Append(Tween::Scale(panel, 1, 0.35).SetEase(Ease::OutBack));
//     show.Join(Tween::Value([=] { return group->Alpha(); }, [=](float a) { group->SetAlpha(a); }, 1, 0.2));
//     show.AppendInterval(0.5);
//     show.AppendCallback([=] { panel->Ready(); });
//
// What always holds:
// - A tween plays by itself from the frame's tween phase on. It moves nothing before, so what it starts
//   from is the value found at its start, after its delay.
// - It moves its target while that is inactive, too.
// - It ends in one of three ways: at its end (OnComplete), killed (OnKill), or silently, when its target was
//   destroyed. Whoever awaits it goes on in each case.
// - A callback may kill any tween, also its own, and start others. What it throws is logged.
// - A handle may be kept, copied, dropped and used after the end; an empty one is harmless. Dropping it ends
//   nothing.
//
// Every tween knows its target, by which others find it: the object whose transform it moves, the component
// whose value it changes, or what SetTarget was given.
#pragma once
#include <cmath>
#include <cstdint>
#include <functional>
#include <type_traits>
#include <vector>

#include "engine/animation/Ease.h"
#include "engine/core/Vectors.h"
#include "engine/scene/Component.h"
#include "engine/scene/Routine.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace engine {

enum class Loops : unsigned char { Restart, BackAndForth };

// Whom a tween belongs to. A transform stands for its object.
class TweenTarget {
public:
    TweenTarget(const Transform& transform) : target_(&transform.Object()) {}
    TweenTarget(const SceneObject& object) : target_(&object) {}
    TweenTarget(const Component& component) : target_(&component) {}
    const Managed* Get() const { return target_; }

private:
    const Managed* target_;
};

namespace detail {

// All values travel in four floats.
inline Vector4 Pack(float value) {
    return {value, 0, 0, 0};
}
inline Vector4 Pack(Vector2 value) {
    return {value, 0, 0};
}
inline Vector4 Pack(Vector3 value) {
    return {value, 0};
}
inline Vector4 Pack(Vector4 value) {
    return value;
}
inline Vector4 Pack(Color value) {
    return {value.r, value.g, value.b, value.a};
}

template <class T>
T Unpack(const Vector4& value) {
    if constexpr (std::is_same_v<T, Color>) {
        return {value.x, value.y, value.z, value.w};
    } else if constexpr (std::is_integral_v<T>) {
        return static_cast<T>(std::lround(value.x));
    } else if constexpr (std::is_arithmetic_v<T>) {
        return static_cast<T>(value.x);
    } else {
        return T(value);
    }
}

// What is moved: a named property of the target, which costs no allocation, or two functions.
struct TweenProperty {
    Vector4 (*get)(Managed& target);
    void (*set)(Managed& target, const Vector4& value);
    bool isRotation = false;  // a quaternion, turned the shortest way
};
struct TweenFunctions {
    std::function<Vector4()> get;
    std::function<void(const Vector4&)> set;
};

}  // namespace detail

class Tween {
public:
    Tween() = default;

    // Rectangles: the anchored position, whole or along one axis, and the size.
    static Tween MoveAnchored(Transform& target, Vector2 to, double seconds);
    static Tween MoveAnchoredX(Transform& target, float to, double seconds);
    static Tween MoveAnchoredY(Transform& target, float to, double seconds);
    static Tween Resize(Transform& target, Vector2 to, double seconds);  // the size delta

    static Tween MoveLocal(Transform& target, Vector3 to, double seconds);
    static Tween Move(Transform& target, Vector3 to, double seconds);  // in the world
    static Tween Scale(Transform& target, Vector3 to, double seconds);
    static Tween Scale(Transform& target, float to, double seconds);
    // To this local rotation, the shortest way; an angle is in degrees, counter-clockwise.
    static Tween Rotate(Transform& target, Quaternion to, double seconds);
    static Tween Rotate(Transform& target, float angle, double seconds);
    // By so many degrees counter-clockwise, any number of times round.
    static Tween Turn(Transform& target, float degrees, double seconds);

    // Anything with a getter and a setter: float, integers, Vector2 to 4, Color. Give it a target, so that it
    // ends with it:
    //     Tween::Value([=] { return slider->Value(); }, [=](float v) { slider->SetValue(v); }, 1, 0.35)
    //         .SetTarget(*slider);
    template <class Getter, class Setter, class T>
    static Tween Value(Getter getter, Setter setter, T to, double seconds) {
        using Type = std::decay_t<std::invoke_result_t<Getter>>;
        return Start({[getter = std::move(getter)] { return detail::Pack(getter()); },
                      [setter = std::move(setter)](const Vector4& v) { setter(detail::Unpack<Type>(v)); }},
                     detail::Pack(static_cast<Type>(to)), seconds);
    }

    // The same for a component's own pair of functions, without allocation; its target is the component:
    //     Tween::Of<&CanvasGroup::Alpha, &CanvasGroup::SetAlpha>(group, 0.0f, 0.2)
    template <auto Getter, auto Setter, class Target, class T>
    static Tween Of(Target& target, T to, double seconds) {
        using Type = std::decay_t<std::invoke_result_t<decltype(Getter), Target&>>;
        static constexpr detail::TweenProperty property{
            [](Managed& t) { return detail::Pack(std::invoke(Getter, static_cast<Target&>(t))); },
            [](Managed& t, const Vector4& v) {
                std::invoke(Setter, static_cast<Target&>(t), detail::Unpack<Type>(v));
            }};
        return Start(property, target, detail::Pack(static_cast<Type>(to)), seconds);
    }

    // Each answers the tween itself, so that they can be chained. To be called before it starts or joins a
    // sequence, but for the callbacks. Unset: OutQuad (a sequence: Linear), once, no delay, game time.
    Tween SetEase(Ease ease) const;
    Tween SetLoops(int count, Loops kind = Loops::Restart) const;  // -1: endless
    Tween SetDelay(double seconds) const;
    Tween SetUnscaled(bool unscaled = true) const;
    Tween SetRelative() const;  // the end value counts from the start value
    Tween SetTarget(TweenTarget target) const;

    // Several callbacks of one kind run in the order of adding.
    Tween OnStart(std::function<void()> callback) const;  // after the delay, before the first move
    Tween OnUpdate(std::function<void()> callback) const;
    Tween OnComplete(std::function<void()> callback) const;
    Tween OnKill(std::function<void()> callback) const;

    void Kill() const;  // leaves the value where it is
    Tween Pause() const;
    Tween Resume() const;

    bool IsActive() const;   // not over yet
    bool IsPlaying() const;  // active and not paused
    Wait Done() const;       // for co_await: until it is over, however it ends
    double Length() const;   // of one loop, without the delay; a sequence's so far
    double Elapsed() const;  // since its start, delay included

    explicit operator bool() const { return IsActive(); }
    bool operator==(const Tween&) const = default;

    // All tweens of one target. A sequence belongs to the target it was given, and to that of each part which
    // it still has to play.
    static bool AnyOn(TweenTarget target);  // playing or paused
    static std::vector<Tween> PlayingOn(TweenTarget target);
    static std::vector<Tween> PauseOn(TweenTarget target);  // answers those that were playing
    // Takes such parts out of their sequences; a sequence that has no part left is killed, too.
    static void KillOn(TweenTarget target);
    // Those that move the object or anything below it, but for what somebody was named as the target of.
    static void KillBelow(const SceneObject& root);
    static void KillAll();
    // Of all that play, one for each: what still moves. None for one that has no target.
    static std::vector<const Managed*> Targets();

protected:
    friend class TweenTable;
    Tween(std::uint32_t index, std::uint32_t life) : index_(index), life_(life) {}
    static Tween Start(const detail::TweenProperty& property, Managed& target, Vector4 to, double seconds);
    static Tween Start(detail::TweenFunctions functions, Vector4 to, double seconds);

    std::uint32_t index_ = 0;
    std::uint32_t life_ = 0;  // 0: empty
};

// Tweens, pauses and callbacks on one line of time. It may be extended until it is over. A tween that was put
// into a sequence is driven by it: it can no longer be paused alone, and killing it takes it out.
class Sequence : public Tween {
public:
    Sequence();  // plays by itself; Pause() it to fill it over several frames

    Sequence& Append(const Tween& tween);  // at the end so far
    Sequence& Join(const Tween& tween);    // starts together with what was appended last
    Sequence& Insert(double at, const Tween& tween);
    Sequence& AppendInterval(double seconds);
    Sequence& AppendCallback(std::function<void()> callback);
    Sequence& InsertCallback(double at, std::function<void()> callback);
};

}  // namespace engine
