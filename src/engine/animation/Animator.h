// Plays the short keyed animations that a template writes down by name, its states:
//
//     <Node.Animator name="UIBuyPlot">
//         <state name="UIBuyPlot" seconds="0.4">
//             <node at="card" scale="0 0.9, 0.35 1 OutBack" alpha="0 0, 0.2 1"/>
//             <node at="price" move="0.1 0 -40, 0.4 0 0 OutCubic"/>
//         </state>
//         ...
//
//     if (animator->Play("UIBuyPlot")) co_await animator->Done();
//
// The first state begins by itself whenever the object is activated. One state plays at a time; over its end
// it holds its last pose, and so it does while the component is disabled. States that a template does not
// have are normal: whoever plays them goes on without.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/Keys.h"
#include "engine/scene/Component.h"

namespace engine {

class SceneObject;

// "0 0.9, 0.35 1 OutBack": time, value, and how it is reached from the one before (InOutSine when unsaid).
struct AnimatorKeys {
    std::vector<Key> keys;
    int numbers = 0;  // in each value

    static AnimatorKeys Parse(std::string_view text);  // throws FieldError
    void Read(const FieldSource& source) { *this = Parse(source.Text()); }
};

// One object of the template, and what of it is keyed.
struct AnimatorNode {
    Ref<SceneObject> at;
    AnimatorKeys move;   // x y, from its place in the template, y up
    AnimatorKeys turn;   // degrees, counter-clockwise
    AnimatorKeys scale;  // one number, or x y
    AnimatorKeys color;  // red green blue, 0 to 1
    AnimatorKeys alpha;  // of its canvas group, else of its graphic

    void Bind(Binder& bind);
};

struct AnimatorState {
    std::string name;
    float seconds = 0;  // 0: up to its last key
    bool loop = false;
    std::vector<AnimatorNode> nodes;

    float Length() const;
    void Bind(Binder& bind);
};

class Animator : public Component {
public:
    const std::vector<AnimatorState>& States() const { return states_; }
    void SetStates(std::vector<AnimatorState> states);
    // The states of another object of the same build, for a copy that has none.
    void TakeStates(const Animator& other);

    bool HasState(std::string_view name) const { return Find(name) != nullptr; }
    float LengthOf(std::string_view name) const;  // 0 for a missing one

    // From a fraction of its length on: 0 is the start, 1 shows its last pose. What is seen changes with the
    // frame, or at once with Advance(0). False for a missing state; then the old one goes on.
    bool Play(std::string_view name, float from = 0);
    void Advance(float seconds);
    void Reset();  // back to the start of the first state

    const std::string& CurrentState() const;  // empty without states
    float Length() const;                     // of the current state
    float NormalisedTime() const;             // 1 or more: over
    // It is active and enabled, and in this state, which is not over.
    bool IsPlaying(std::string_view name) const;
    // For co_await: until the current state is over, or this is disabled.
    Wait Done() const;

    float Speed() const { return speed_; }
    void SetSpeed(float speed) { speed_ = speed; }
    // From its last pose to its first, whatever state plays. The times above count what has been played.
    void SetBackward(bool backward) { backward_ = backward; }
    bool IsUnscaled() const { return unscaled_; }  // runs on unscaled time
    void SetUnscaled(bool unscaled) { unscaled_ = unscaled; }

    void Bind(Binder& bind) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    struct Place {
        Ref<SceneObject> node;
        Vector2 position;
    };

    const AnimatorState* Find(std::string_view name) const;
    void RememberPlaces();
    void Pose();

    std::vector<AnimatorState> states_;
    std::vector<Place> places_;  // of the nodes that are moved, as the template has them
    std::size_t current_ = 0;
    float time_ = 0, speed_ = 1;
    bool unscaled_ = false, backward_ = false;
    bool begun_ = false;  // since its object was activated
    bool over_ = false;   // its last pose was set
};

}  // namespace engine
