/*
 * Computes how far a tween has come from how much of its time has passed. Ease::At picks a formula
 * by kind, mostly In or its turned and joined forms, while Bounce stands apart. A Custom ease
 * calls the function in own_ instead, and a Curve becomes such a function by being wrapped in Own.
 * The two Read methods make the same objects from template text.
 */
#include "engine/animation/Ease.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/scene/FieldSource.h"

namespace engine {
namespace {

// Each family is told by its "in" half; the others are that half turned round, and both halves joined.
enum class Family { Sine, Quad, Cubic, Back };

float In(Family family, float t, float overshoot) {
    switch (family) {
        case Family::Sine:
            return 1 - std::cos(t * std::numbers::pi_v<float> / 2);
        case Family::Quad:
            return t * t;
        case Family::Cubic:
            return t * t * t;
        case Family::Back:
            return t * t * ((overshoot + 1) * t - overshoot);
    }
    return t;
}
float Out(Family family, float t, float overshoot) {
    // In, run backwards from the far end: Quad at 0.25 gives 1 - 0.75 * 0.75 = 0.4375.
    return 1 - In(family, 1 - t, overshoot);
}
float InOut(Family family, float t, float overshoot) {
    // Two half-size copies that meet at 0.5: Quad gives 0.125 at 0.25 and 0.875 at 0.75.
    return t < 0.5f ? In(family, t * 2, overshoot) / 2 : (1 + Out(family, t * 2 - 1, overshoot)) / 2;
}

// Falls to 1 and comes off the ground three times, each time a quarter as high.
float Bounce(float t) {
    constexpr float Fall = 1 / 2.75f;
    // Times are in units of the first fall. At t = 0.5, t / Fall is 1.375, which the first jump
    // turns into 0.75 + 0.125 * 0.125 = 0.765625.
    const struct {
        float until, top, height;
    } jumps[] = {{2, 1.5f, 0.75f}, {2.5f, 2.25f, 0.9375f}, {2.75f, 2.625f, 0.984375f}};
    if (t < Fall) return t * t / (Fall * Fall);
    for (auto& jump : jumps)
        if (t < jump.until * Fall) return jump.height + std::pow(t / Fall - jump.top, 2.0f);
    return 1;
}

}  // namespace

Curve::Curve(std::vector<Key> keys) : keys_(std::move(keys)) {
    std::ranges::sort(keys_, {}, &Key::time);
}

Curve Curve::Straight(float fromTime, float fromValue, float toTime, float toValue) {
    // Equal tangents at both ends make the cubic a straight line. Equal times get slope 0 instead
    // of a division by zero.
    const float slope = toTime == fromTime ? 0 : (toValue - fromValue) / (toTime - fromTime);
    return {{fromTime, fromValue, slope, slope}, {toTime, toValue, slope, slope}};
}
Curve Curve::EaseInOut(float fromTime, float fromValue, float toTime, float toValue) {
    return {{fromTime, fromValue}, {toTime, toValue}};
}

float Curve::At(float time) const {
    if (keys_.empty()) return 0;
    auto after = std::upper_bound(keys_.begin(), keys_.end(), time,
                                  [](float t, const Key& key) { return t < key.time; });
    if (after == keys_.begin()) return after->value;
    if (after == keys_.end()) return keys_.back().value;
    const Key &a = after[-1], &b = *after;
    // Here a.time <= time < b.time, so the span is above zero even where keys share a time.
    // Tangents are per unit of time and so are multiplied by it. Keys {0, 0, 0, 3} and {1, 1} give
    // 0.375 + 0.5 = 0.875 at time 0.5.
    const float span = b.time - a.time, t = (time - a.time) / span, t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * span * a.out + (3 * t2 - 2 * t3) * b.value +
           (t3 - t2) * span * b.in;
}

Ease::Ease(Curve curve) : Ease(Own([curve = std::move(curve)](float t) { return curve.At(t); })) {}

Ease Ease::Own(std::function<float(float)> function) {
    Ease ease(Custom);
    // Copies of the ease share this one function.
    ease.own_ = std::make_shared<const std::function<float(float)>>(std::move(function));
    return ease;
}

float Ease::At(Kind kind, float t, float overshoot) {
    switch (kind) {
        case Linear:
            return t;
        case InSine:
            return In(Family::Sine, t, 0);
        case OutSine:
            return Out(Family::Sine, t, 0);
        case InOutSine:
            return InOut(Family::Sine, t, 0);
        case InQuad:
            return In(Family::Quad, t, 0);
        case OutQuad:
            return Out(Family::Quad, t, 0);
        case InOutQuad:
            return InOut(Family::Quad, t, 0);
        case InCubic:
            return In(Family::Cubic, t, 0);
        case OutCubic:
            return Out(Family::Cubic, t, 0);
        case InOutCubic:
            return InOut(Family::Cubic, t, 0);
        case InBack:
            return In(Family::Back, t, overshoot);
        case OutBack:
            return Out(Family::Back, t, overshoot);
        case InOutBack:
            // InOut halves the height of each half, so the overshoot is raised first: 1.70158
            // becomes about 2.595, In then dips to about -0.2, and halved that is about -0.1, as
            // deep as InBack goes.
            return InOut(Family::Back, t, overshoot * 1.525f);
        case OutBounce:
            return Bounce(t);
        case Custom:
            break;
    }
    return t;
}

void Curve::Read(const FieldSource& source) {
    std::vector<Key> keys;
    for (auto& item : source.List()) {
        // Fewer than two blanks mean a time and a value, as in "1 1"; otherwise four numbers are
        // asked for.
        const bool flat = std::ranges::count(item->Text(), ' ') < 2;
        const auto numbers = ParseNumbers(item->Text(), flat ? 2 : 4);
        keys.push_back({numbers[0], numbers[1], flat ? 0 : numbers[2], flat ? 0 : numbers[3]});
    }
    *this = Curve(std::move(keys));
}

void Ease::Read(const FieldSource& source) {
    const std::string& text = source.Text();
    const auto blank = text.find(' ');
    const auto kind = EnumFromName<Kind>(text.substr(0, blank));
    // Custom is refused, as text can't give its function.
    if (!kind || *kind == Custom) throw FieldError("'" + text + "' is no ease");
    *this = Ease(*kind, blank == std::string::npos ? Overshoot : ParseNumbers(text.substr(blank), 1)[0]);
}

}  // namespace engine
