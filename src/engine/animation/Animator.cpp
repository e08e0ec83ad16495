/*
 * Turns lines of keyed numbers into poses of scene objects. Parsing fills the states,
 * RememberPlaces notes where moved objects stand, and while the component is enabled FrameList
 * calls Advance once a frame, which moves time_ on and has Pose write the values to the objects.
 * Play and Reset just choose a state and a time, so nothing is seen of them before the next
 * Advance. begun_ decides whether enabling starts afresh, over_ whether Pose still runs. places_
 * has to be filled again when states_ is replaced, because Pose counts on finding moved nodes
 * there.
 */
#include "engine/animation/Animator.h"

#include <algorithm>
#include <charconv>

#include "engine/animation/FrameList.h"
#include "engine/core/EnumName.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"

namespace engine {
namespace {

ZANTOR_CLASS(Animator, "Animator");

// Drops empty pieces, so " 0.35 1" split at blanks gives "0.35" and "1". The pieces point into
// text and must not outlive it.
std::vector<std::string_view> Split(std::string_view text, char at) {
    std::vector<std::string_view> parts;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find(at), text.size());
        if (end > 0) parts.push_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return parts;
}

bool ReadNumber(std::string_view text, float& value) {
    const auto read = std::from_chars(text.data(), text.data() + text.size(), value);
    // The number has to fill the whole piece, so "1x" is refused instead of read as 1.
    return read.ec == std::errc() && read.ptr == text.data() + text.size();
}

}  // namespace

AnimatorKeys AnimatorKeys::Parse(std::string_view text) {
    AnimatorKeys line;
    auto& [keys, numbers] = line;
    for (const std::string_view part : Split(text, ',')) {
        Key key;
        std::vector<std::string_view> words = Split(part, ' ');
        if (!words.empty())
            if (const auto ease = EnumFromName<Ease::Kind>(words.back()); ease && *ease != Ease::Custom) {
                key.ease = *ease;
                words.pop_back();
            }
        // The first word is the time, the rest the value: "0.35 1 OutBack" has lost its ease by
        // now and leaves a count of 1. A part of nothing but blanks gives -1 and is refused, as is
        // a count that differs from the first key's.
        const int count = static_cast<int>(words.size()) - 1;
        bool good = count >= 1 && count <= 4 && (keys.empty() || count == numbers);
        for (int i = 0; good && i <= count; ++i)
            good = ReadNumber(words[i], i == 0 ? key.time : key.value[i - 1]);
        if (!good) throw FieldError("'" + std::string(part) + "' is no key: a time, a value, maybe an ease");
        // ValueAt does a binary search and needs rising times. Equal times pass and make a jump.
        if (!keys.empty() && key.time < keys.back().time)
            throw FieldError("the keys are not in the order of their times");
        numbers = count;
        keys.push_back(key);
    }
    return line;
}

void AnimatorNode::Bind(Binder& bind) {
    bind("at", at);
    bind("move", move);
    bind("turn", turn);
    bind("scale", scale);
    bind("color", color);
    bind("alpha", alpha);
}

void AnimatorState::Bind(Binder& bind) {
    bind("name", name);
    bind("seconds", seconds);
    bind("loop", loop);
    bind("node", nodes);
}

float AnimatorState::Length() const {
    // A given length wins even over later keys, which then are not reached.
    if (seconds > 0) return seconds;
    float last = 0;
    for (auto& node : nodes)
        for (auto* line : {&node.move, &node.turn, &node.scale, &node.color, &node.alpha})
            if (!line->keys.empty()) last = std::max(last, line->keys.back().time);
    return last;
}

void Animator::SetStates(std::vector<AnimatorState> states) {
    states_ = std::move(states);
    // Takes the objects' present positions as the base of their move keys, so they should stand at
    // rest now.
    RememberPlaces();
    Reset();
}

void Animator::TakeStates(const Animator& other) {
    std::vector<AnimatorState> states = other.states_;
    for (AnimatorState& state : states)
        for (AnimatorNode& node : state.nodes) {
            // The names from below the other root down to the object, built from the end: "b",
            // then "a/b". It stays empty for the root itself; an object outside that root leaves
            // the node with none.
            std::string path;
            const SceneObject* object = node.at.Get();
            for (; object && object != &other.Object(); object = object->Parent())
                path.insert(0, path.empty() ? 0 : 1, '/').insert(0, object->Name());
            node.at = !object ? nullptr : path.empty() ? &Object() : Object().Find(path);
        }
    SetStates(std::move(states));
}

const AnimatorState* Animator::Find(std::string_view name) const {
    const auto found = std::ranges::find(states_, name, &AnimatorState::name);
    return found == states_.end() ? nullptr : &*found;
}

float Animator::LengthOf(std::string_view name) const {
    const AnimatorState* state = Find(name);
    return state ? state->Length() : 0;
}

bool Animator::Play(std::string_view name, float from) {
    const AnimatorState* state = Find(name);
    if (!state) return false;
    current_ = static_cast<std::size_t>(state - states_.data());
    time_ = from * state->Length();
    // Keeps OnEnabled from going back to the first state when this is called before the object is
    // activated.
    begun_ = true;
    over_ = false;
    return true;
}

void Animator::Reset() {
    current_ = 0;
    time_ = 0;
    over_ = false;
}

void Animator::Advance(float seconds) {
    if (states_.empty()) return;
    time_ += seconds * speed_;
    // The last pose is set once: what others change from then on stays.
    if (over_) return;
    // Decided before Pose, so the frame that crosses the end still sets the last pose. A state
    // without length is over after one pose.
    over_ = !states_[current_].loop && NormalisedTime() >= 1;
    Pose();
}

const std::string& Animator::CurrentState() const {
    static const std::string none;
    return states_.empty() ? none : states_[current_].name;
}
float Animator::Length() const {
    return states_.empty() ? 0 : states_[current_].Length();
}
float Animator::NormalisedTime() const {
    const float length = Length();
    // No length counts as played, which also avoids a division by zero. time_ is not wrapped, so a
    // loop reaches 1 after its first round.
    return length > 0 ? time_ / length : 1;
}
bool Animator::IsPlaying(std::string_view name) const {
    return IsActiveAndEnabled() && !states_.empty() && CurrentState() == name && NormalisedTime() < 1;
}
Wait Animator::Done() const {
    // The current state is asked for anew at each check, so a Play in the meantime prolongs the
    // wait.
    return Until([animator = Ref<Animator>(const_cast<Animator*>(this))] {
        return !animator || !animator->IsPlaying(animator->CurrentState());
    });
}

void Animator::RememberPlaces() {
    places_.clear();
    for (auto& state : states_)
        for (auto& node : state.nodes)
            if (!node.move.keys.empty() && node.at &&
                std::ranges::find(places_, node.at, &Place::node) == places_.end())
                places_.push_back({node.at, node.at->GetTransform().AnchoredPosition()});
}

void Animator::Pose() {
    const AnimatorState& state = states_[current_];
    const float length = state.Length();
    // With a length of 0.4 and 1 second played, a loop stands at 0.2 and a single run at 0.4.
    const float played = state.loop && length > 0 ? std::fmod(time_, length) : std::min(time_, length);
    const float time = backward_ ? length - played : played;
    for (const AnimatorNode& node : state.nodes) {
        SceneObject* object = node.at.Get();
        if (!object) continue;
        Transform& transform = object->GetTransform();
        if (!node.move.keys.empty()) {
            // RememberPlaces notes nodes by the same condition, so this one is found. Adding to
            // the noted place keeps moves from piling up over the frames.
            const auto place = std::ranges::find(places_, node.at, &Place::node);
            transform.SetAnchoredPosition(place->position + Vector2(ValueAt(node.move.keys, time)));
        }
        if (!node.turn.keys.empty()) transform.SetLocalAngle(ValueAt(node.turn.keys, time).x);
        if (!node.scale.keys.empty()) {
            const Vector4 scale = ValueAt(node.scale.keys, time);
            transform.SetLocalScale({scale.x, node.scale.numbers == 1 ? scale.x : scale.y, 1});
        }
        Graphic* graphic = object->Get<Graphic>();
        if (!node.color.keys.empty() && graphic) {
            const Vector4 color = ValueAt(node.color.keys, time);
            graphic->SetColor({color.r, color.g, color.b, graphic->Color().a});
        }
        if (!node.alpha.keys.empty()) {
            const float alpha = ValueAt(node.alpha.keys, time).x;
            if (auto* group = object->Get<CanvasGroup>())
                group->SetAlpha(alpha);
            else if (graphic)
                graphic->SetAlpha(alpha);
        }
    }
}

void Animator::Bind(Binder& bind) {
    bind("state", states_);
    bind("speed", speed_);
    bind("unscaled", unscaled_);
}

void Animator::OnCreated() {
    RememberPlaces();
}

void Animator::OnEnabled() {
    if (!begun_) Reset();
    begun_ = true;
    FrameList<Animator>::Add(*this);
}

void Animator::OnDisabled() {
    FrameList<Animator>::Remove(*this);
    // Switched off alone it holds its pose and its place in the state; deactivated it begins again.
    begun_ = Object().IsActiveInHierarchy();
}

}  // namespace engine
