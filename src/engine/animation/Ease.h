// How a tween spends its time: a function from the fraction of time passed to the fraction of the way made.
//
//     tween.SetEase(Ease::OutCubic);
//     tween.SetEase({Ease::OutBack, 1.2f});          // with its overshoot
//     tween.SetEase(Curve{{0, 0, 0, 3}, {1, 1}});     // drawn with keys
//     tween.SetEase(Ease::Own([](float t) { return t * t * t * t; }));
#pragma once
#include <functional>
#include <initializer_list>
#include <memory>
#include <vector>

namespace engine {

class FieldSource;

// A line through keys. Between two keys it is the cubic that leaves the first with its out-tangent and
// reaches the second with its in-tangent (value per unit of time); before the first and after the last it is
// flat.
class Curve {
public:
    struct Key {
        float time = 0, value = 0;
        float in = 0, out = 0;
        template <class Visitor>
        void Members(Visitor& visit) {
            visit("time", time);
            visit("value", value);
            visit("in", in);
            visit("out", out);
        }
    };

    Curve() = default;
    Curve(std::initializer_list<Key> keys) : Curve(std::vector<Key>(keys)) {}
    explicit Curve(std::vector<Key> keys);  // in any order
    static Curve Straight(float fromTime, float fromValue, float toTime, float toValue);
    static Curve EaseInOut(float fromTime, float fromValue, float toTime,
                           float toValue);  // flat at both ends

    float At(float time) const;  // 0 without keys
    const std::vector<Key>& Keys() const { return keys_; }

    // In a template: "0 0 0 3, 1 1" is time, value and, unless they are flat, both tangents of each key.
    void Read(const FieldSource& source);

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("keys", keys_);
    }

private:
    std::vector<Key> keys_;
};

class Ease {
public:
    enum Kind : unsigned char {
        Linear,
        InSine,
        OutSine,
        InOutSine,
        InQuad,
        OutQuad,
        InOutQuad,
        InCubic,
        OutCubic,
        InOutCubic,
        InBack,
        OutBack,
        InOutBack,
        OutBounce,
        Custom
    };
    static constexpr float Overshoot = 1.70158f;

    Ease(Kind kind = OutQuad, float overshoot = Overshoot) : kind_(kind), overshoot_(overshoot) {}
    Ease(Curve curve);
    static Ease Own(std::function<float(float)> function);

    float operator()(float fraction) const {
        return kind_ == Custom ? (*own_)(fraction) : At(kind_, fraction, overshoot_);
    }
    static float At(Kind kind, float fraction, float overshoot = Overshoot);  // any but Custom

    void Read(const FieldSource& source);  // "OutCubic", "OutBack 1.2"

private:
    Kind kind_;
    float overshoot_;
    std::shared_ptr<const std::function<float(float)>> own_;
};

}  // namespace engine
