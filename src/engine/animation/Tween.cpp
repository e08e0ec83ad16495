/*
 * Changes values over time, frame by frame, and strings such changes into sequences. One table
 * owns the nodes, while a Tween is an index and a life number that its methods look up; once the
 * tween is over, the setters do nothing. Update adds the frame's time to the nodes that stand
 * alone, and Seek turns it into a loop and a way through it, which Move writes to the target or
 * SeekLine spreads over a sequence's parts. Ending a node just marks it, and TakeApart frees the
 * slot later, so callbacks may end or add tweens during the walk.
 */
#include "engine/animation/Tween.h"

#include <algorithm>
#include <deque>
#include <limits>
#include <memory>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Reset.h"
#include "engine/scene/Frame.h"

namespace engine {
namespace {

// Frame times are sums of rounded steps: what is this near counts as reached.
constexpr double Tolerance = 1e-5;

// Silent is given to no callback, so ending a tween with it runs none.
enum class Moment : unsigned char { Start, Update, Complete, Kill, Silent };

struct Callback {
    Moment moment;
    std::function<void()> call;
};

// One thing on a sequence's line of time: a tween, or a callback.
struct Item {
    double at;
    std::uint32_t part;  // 0: a callback
    std::function<void()> call;
};

struct Line {
    static constexpr double Unbegun = -1;

    std::vector<Item> items;  // by time, equal ones by age
    // Parts that haven't been taken out; when Kill brings this to 0 the sequence ends too.
    int parts = 0;
    // Where the latest part or interval began, and so where Join puts the next one.
    double lastAppended = 0;
    int loop = 0;
    double reached = Unbegun;  // up to here this loop was played
    int cursor = -1;           // the item being played; one that comes in before it pushes it on
};

struct Node {
    // Goes up when the tween ends and survives the reuse of the slot, so an old handle doesn't
    // match the next tween in it.
    std::uint32_t life = 1;
    std::uint32_t parent = 0;  // the sequence it is a part of
    bool active = false, paused = false, unscaled = false, relative = false, started = false;
    bool over = false;  // a part at its end
    Loops loopKind = Loops::Restart;
    int loops = 1;
    // duration is one loop without the delay; elapsed counts the delay as well.
    double delay = 0, duration = 0, elapsed = 0;
    std::uint64_t bornIn = 0;
    Ease ease;

    Vector4 from{}, to{};
    const detail::TweenProperty* property = nullptr;
    Ref<Managed> moved, owner;  // whose property it is; whom SetTarget named
    bool hasOwner = false;
    detail::TweenFunctions functions;
    std::unique_ptr<Line> line;
    std::vector<Callback> callbacks;

    // A delay of 1 and three loops of 2 seconds make 7.
    double Total() const {
        return loops < 0 ? std::numeric_limits<double>::infinity() : delay + duration * loops;
    }
    // hasOwner tells an owner that is gone from one that was never named; the latter doesn't end
    // the tween.
    bool HasLiveTarget() const { return (!property || moved) && (!hasOwner || owner); }
    bool IsOf(const Managed* target) const {
        return (property && moved == target) || (hasOwner && owner == target);
    }
};

// A property of transforms out of its getter and its setter.
template <auto Get, auto Set>
constexpr detail::TweenProperty Property{
    [](Managed& target) { return detail::Pack(Get(static_cast<SceneObject&>(target).GetTransform())); },
    [](Managed& target, const Vector4& value) {
        Set(static_cast<SceneObject&>(target).GetTransform(), value);
    }};

}  // namespace

// Nodes stay where they are while they live, so callbacks may add others. What has ended is taken apart only
// after the walk: its own code may be on the stack.
class TweenTable {
public:
    static TweenTable& The() {
        static TweenTable table;
        return table;
    }

    Node& operator[](std::uint32_t index) { return nodes_[index]; }
    Node* Find(const Tween& tween) {
        Node& node = nodes_[tween.index_];
        return node.active && node.life == tween.life_ ? &node : nullptr;
    }
    Tween HandleOf(std::uint32_t index) { return {index, nodes_[index].life}; }
    std::uint32_t RootOf(std::uint32_t index) {
        while (nodes_[index].parent) index = nodes_[index].parent;
        return index;
    }

    Tween Add(double seconds) {
        std::uint32_t index = static_cast<std::uint32_t>(nodes_.size());
        if (free_.empty()) {
            nodes_.emplace_back();
        } else {
            index = free_.back();
            free_.pop_back();
        }
        Node& node = nodes_[index];
        node.active = true;
        node.duration = std::max(seconds, 0.0);
        node.bornIn = Clock::Frame();
        playing_.push_back(index);
        return HandleOf(index);
    }

    void Put(const Tween& sequence, double at, const Tween& tween) {
        Node *node = Find(sequence), *part = Find(tween);
        // The last check keeps a sequence from being put into itself or into one of its own parts,
        // which would make RootOf run in a circle.
        if (!node || !part || part->parent || RootOf(sequence.index_) == tween.index_) {
            LogWarning("a tween was not put into a sequence: one of them is over, or it is in one already");
            return;
        }
        if (part->loops < 0) {
            LogWarning("an endless tween can't be part of a sequence: it plays once");
            part->loops = 1;
        }
        part->parent = sequence.index_;
        changed_ = true;
        part->paused = false;
        ++node->line->parts;
        node->line->lastAppended = at;
        // The part's delay and loops are read here and not again, so they must be set before. A
        // part with delay 0.5 and two loops of 1 second, put at 1.5, makes the sequence at least 4
        // seconds long.
        node->duration = std::max(node->duration, at + part->Total());
        PutItem(*node, {at, tween.index_, nullptr});
    }

    void PutItem(Node& node, Item item) {
        Line& line = *node.line;
        auto place = std::upper_bound(line.items.begin(), line.items.end(), item.at,
                                      [](double at, const Item& other) { return at < other.at; });
        // If PlayLine stands on item 2 and the new one goes in at 1, the item being played becomes
        // number 3. Outside of a walk the cursor is -1 and stays so.
        if (place - line.items.begin() <= line.cursor) ++line.cursor;
        node.duration = std::max(node.duration, item.at);
        line.items.insert(place, std::move(item));
    }

    // Ends one tween from outside. A part leaves its sequence, which ends with its last one.
    void Kill(std::uint32_t index, Moment moment = Moment::Kill) {
        if (!nodes_[index].active) return;
        const std::uint32_t parent = nodes_[index].parent;
        End(index, moment);
        if (!parent || !nodes_[parent].active) return;
        Line& line = *nodes_[parent].line;
        // The item stays, without a part or a call, because taking it out would shift the list
        // under a running PlayLine.
        for (Item& item : line.items)
            if (item.part == index) item.part = 0;
        if (--line.parts == 0) Kill(parent, moment);
    }

    // The tweens of a target that still have something to play.
    std::vector<std::uint32_t> Of(TweenTarget target) {
        std::vector<std::uint32_t> result;
        for (std::uint32_t i = 1; i < nodes_.size(); ++i)
            if (nodes_[i].active && nodes_[i].IsOf(target.Get()) && WillPlay(i)) result.push_back(i);
        return result;
    }
    // Gives a sequence once, however many of its parts belong to the target, and goes by the pause
    // of the root.
    std::vector<Tween> RootsOf(TweenTarget target, bool paused) {
        std::vector<Tween> result;
        for (std::uint32_t i : Of(target)) {
            Tween root = HandleOf(RootOf(i));
            if (nodes_[RootOf(i)].paused == paused && std::ranges::find(result, root) == result.end())
                result.push_back(root);
        }
        return result;
    }

    void KillBelow(const SceneObject& root) {
        for (std::uint32_t i = 1; i < nodes_.size(); ++i) {
            const Node& node = nodes_[i];
            // A tween that was given an owner, itself or through its outermost sequence, is left
            // to that owner.
            if (!node.active || !node.moved || node.hasOwner || nodes_[RootOf(i)].hasOwner) continue;
            const auto* component = dynamic_cast<const Component*>(node.moved.Get());
            const auto* object =
                component ? &component->Object() : dynamic_cast<const SceneObject*>(node.moved.Get());
            if (object && object->IsBelow(root)) Kill(i);
        }
    }

    void KillAll() {
        for (std::uint32_t i = 1; i < nodes_.size(); ++i)
            if (!nodes_[i].parent) Kill(i);
    }

    std::vector<const Managed*> Targets() const {
        std::vector<const Managed*> targets;
        for (const Node& node : nodes_)
            if (node.active && !node.paused && !node.parent)
                targets.push_back(node.owner ? node.owner.Get() : node.moved.Get());
        return targets;
    }

private:
    // The node with index 0 is no tween and never active: empty handles point to it.
    TweenTable() : nodes_(1) {
        Frame::On(Phase::Tweens, [this] { Update(); });
        Reset::Also([this] {
            for (std::uint32_t i = 1; i < nodes_.size(); ++i) End(i, Moment::Silent);
            TakeApart();
        });
    }

    void Update() {
        const double game = Clock::Delta(), unscaled = Clock::UnscaledDelta();
        const std::uint64_t frame = Clock::Frame();
        // What callbacks add begins in the next frame.
        for (std::size_t i = 0, count = playing_.size(); i < count; ++i) {
            // Copied, as callbacks may add to playing_ and move its memory; the node itself stays
            // put.
            const std::uint32_t index = playing_[i];
            Node& node = nodes_[index];
            if (!node.active || node.paused || node.parent) continue;
            // In its first frame a tween is sought at 0, so the frame's step, which began before
            // it existed, isn't counted.
            if (node.bornIn != frame) node.elapsed += node.unscaled ? unscaled : game;
            Seek(index, node.elapsed);
            Tell(node, Moment::Update);
            // A callback may have put it into a sequence, which ends it from then on.
            if (node.active && !node.parent && node.elapsed + Tolerance >= node.Total())
                End(index, Moment::Complete);
        }
        TakeApart();
    }

    // Ends it, with its parts, and runs its callbacks for that moment.
    void End(std::uint32_t index, Moment moment) {
        Node& node = nodes_[index];
        if (!node.active) return;
        node.active = false;
        ++node.life;
        ended_.push_back(index);
        changed_ = true;
        // Parts end before the sequence's own callbacks run. If it is killed, those that hadn't
        // reached their end run their kill callbacks; if it completes, they end silently, since
        // PlayPart has told their completion.
        if (node.line)
            for (std::size_t i = 0; i < node.line->items.size(); ++i)
                if (const std::uint32_t part = node.line->items[i].part)
                    End(part, moment == Moment::Kill && !nodes_[part].over ? Moment::Kill : Moment::Silent);
        for (auto& callback : node.callbacks)
            if (callback.moment == moment) Guarded("tween callback", callback.call);
    }

    void TakeApart() {
        if (!std::exchange(changed_, false)) return;
        std::erase_if(playing_, [this](std::uint32_t i) { return !nodes_[i].active || nodes_[i].parent; });
        // What callbacks hold may end further tweens when it goes: those are for the next time.
        taken_.swap(ended_);
        // What the node held is destroyed from the local copy at the end of the pass, when the
        // slot is already blank and carries just its life on.
        for (const std::uint32_t index : taken_) {
            Node rest = std::exchange(nodes_[index], Node());
            nodes_[index].life = rest.life;
            free_.push_back(index);
        }
        taken_.clear();
    }

    // Whether a part is still to be played, maybe because a sequence around it is played again.
    bool WillPlay(std::uint32_t index) {
        if (!nodes_[index].over) return true;
        while ((index = nodes_[index].parent))
            if (nodes_[index].loops != 1) return true;
        return false;
    }

    // Runs callbacks where they stand: they may add others, and may end the tween.
    void Tell(Node& node, Moment moment) {
        if (!node.started) return;
        for (std::size_t i = 0; i < node.callbacks.size() && node.active; ++i) {
            if (node.callbacks[i].moment != moment) continue;
            auto call = std::move(node.callbacks[i].call);
            Guarded("tween callback", call);
            node.callbacks[i].call = std::move(call);
        }
    }

    // Brings all that it moves to where it is at this time, which counts from before its delay.
    void Seek(std::uint32_t index, double time) {
        Node& node = nodes_[index];
        // A lost target ends a part alone; its sequence goes on as long as it has others.
        if (!node.HasLiveTarget()) return Kill(index, Moment::Silent);
        if (!node.started && (time + Tolerance < node.delay || !Begin(index))) return;
        double place = std::max(time - node.delay, 0.0);
        int loop = 0;
        // The end is set outright, as rounding could otherwise open one loop too many or stop just
        // short of the goal.
        if (time + Tolerance >= node.Total()) {
            loop = node.loops - 1;
            place = node.duration;
        } else if (node.duration > 0) {
            // With 2 seconds a loop, place 5 is loop 2 at 1 second. Place 3.999995 counts as 4 by
            // the tolerance, and max lifts the small negative rest to 0.
            loop = static_cast<int>((place + Tolerance) / node.duration);
            place = std::max(place - loop * node.duration, 0.0);
        }
        float way = node.duration > 0 ? static_cast<float>(place / node.duration) : 1.0f;
        // Mirrored before the ease, so the way back runs through the same curve in reverse.
        if (IsBackward(node, loop)) way = 1 - way;
        if (!Reach(index, [&] { way = node.ease(way); })) return;
        // For a sequence the ease bends the time of the whole line, so its parts may run faster or
        // slower than their own seconds.
        if (node.line)
            SeekLine(node, loop, way * node.duration);
        else
            Move(index, way);
    }

    static bool IsBackward(const Node& node, int loop) {
        return node.loopKind == Loops::BackAndForth && loop % 2 == 1;
    }

    // The start value is read here and not when the tween is made, so it is where the target
    // stands after the delay and the start callbacks. Later loops keep it, as a node begins once.
    bool Begin(std::uint32_t index) {
        Node& node = nodes_[index];
        node.started = true;
        Tell(node, Moment::Start);
        if (!node.active || node.line) return node.active;
        return Reach(index, [&] {
            node.from = node.property ? node.property->get(*node.moved) : node.functions.get();
            if (node.relative) node.to += node.from;
        });
    }

    void Move(std::uint32_t index, float way) {
        Node& node = nodes_[index];
        Reach(index, [&] {
            // At 1 the goal itself is set, so no rounding is left at the end.
            const Vector4 value = way == 1 ? node.to : node.from + (node.to - node.from) * way;
            if (!node.property) return node.functions.set(value);
            if (!node.property->isRotation || way == 1) return node.property->set(*node.moved, value);
            // The Vector4 holds a rotation as x, y, z, w, while the constructor takes w first.
            // slerp goes the shorter way round.
            const Quaternion from(node.from.w, node.from.x, node.from.y, node.from.z);
            const Quaternion to(node.to.w, node.to.x, node.to.y, node.to.z);
            const Quaternion turned = glm::slerp(from, to, way);
            node.property->set(*node.moved, {turned.x, turned.y, turned.z, turned.w});
        });
    }

    // Runs a getter, a setter or an ease. One that meets a destroyed object ends the tween silently; anything
    // else that it throws is logged first.
    template <class Work>
    bool Reach(std::uint32_t index, Work&& work) {
        try {
            work();
        } catch (const DeadReference&) {
            Kill(index, Moment::Silent);
        } catch (...) {
            LogCurrentException("a tween ended");
            Kill(index, Moment::Silent);
        }
        // The work may also have ended the tween itself, so Seek asks this before it goes on.
        return nodes_[index].active;
    }

    void SeekLine(Node& node, int loop, double place) {
        Line& line = *node.line;
        // Loops that a long step passes over are played to their end, so their callbacks aren't
        // missed. With Restart and 2 seconds a loop, going from loop 0 to 0.5 seconds into loop 2
        // means: play to 2, rewind, play to 2, rewind, play to 0.5.
        while (node.active && line.loop < loop) {
            PlayLine(node, IsBackward(node, line.loop) ? 0 : node.duration);
            if (node.loopKind == Loops::Restart) Rewind(line);
            ++line.loop;
        }
        line.loop = loop;
        if (node.active) PlayLine(node, std::clamp(place, 0.0, node.duration));
    }

    // Plays what lies between the place reached and this one, in either direction.
    void PlayLine(Node& node, double to) {
        Line& line = *node.line;
        const double from = line.reached;
        const bool forward = to >= from;
        const auto size = [&] { return static_cast<int>(line.items.size()); };
        for (line.cursor = forward ? 0 : size() - 1; line.cursor >= 0 && line.cursor < size();
             line.cursor += forward ? 1 : -1) {
            // Not to be used after the calls below: a callback that adds an item may move the
            // list.
            const Item& item = line.items[line.cursor];
            // Forward, the items from here on are still to come. Backward, this one lies beyond
            // the place being left and wasn't reached, but earlier ones may have been.
            if (item.at > (forward ? to : from) + Tolerance) {
                if (forward) break;
                continue;
            }
            // Parts are brought to their own time, while a callback runs when it is crossed. One
            // at 1 runs on the way from 0.5 to 1 and not again from 1 to 1.5; going back, it runs
            // from 1 to 0.5.
            if (item.part)
                PlayPart(item.part, to - item.at);
            else if (forward ? item.at > from + Tolerance || from == Line::Unbegun : item.at > to + Tolerance)
                CallItem(line);
            if (!node.active) return;
        }
        // Shows PutItem that no walk is under way.
        line.cursor = -1;
        line.reached = to;
    }

    void PlayPart(std::uint32_t index, double time) {
        Node& part = nodes_[index];
        const bool atEnd = time + Tolerance >= part.Total();
        // A finished part is left alone while the line plays on, so its completion is told once.
        // When the line comes back to before its end, over is cleared and it can complete again.
        if (atEnd && part.over) return;
        Seek(index, time);
        Tell(part, Moment::Update);
        part.over = atEnd;
        if (atEnd) Tell(part, Moment::Complete);
    }

    void CallItem(Line& line) {
        auto call = std::move(line.items[line.cursor].call);
        if (!call) return;  // a part stood here that was taken out
        Guarded("tween callback", call);
        // The cursor is read again, since the callback may have inserted an item before this one.
        line.items[line.cursor].call = std::move(call);
    }

    // Everything back to its start, the last first, without callbacks.
    void Rewind(Line& line) {
        line.reached = Line::Unbegun;
        // Where several parts move the same property, the earliest is put back last and its start
        // value stands.
        for (std::size_t i = line.items.size(); i-- > 0;) {
            const std::uint32_t index = line.items[i].part;
            // For a callback this is node 0, which has no line and isn't started, so nothing is
            // moved.
            Node& part = nodes_[index];
            part.over = false;
            if (part.line) {
                part.line->loop = 0;
                Rewind(*part.line);
            } else if (part.started && part.HasLiveTarget()) {
                Move(index, 0);
            }
        }
    }

    // A deque leaves its elements in place when it grows at the end, and the Node references held
    // across callbacks rely on that.
    std::deque<Node> nodes_;
    std::vector<std::uint32_t> playing_, free_, ended_, taken_;
    bool changed_ = false;  // something in playing_ no longer plays by itself
};

// The property is kept by address, so it has to outlive the tween.
Tween Tween::Start(const detail::TweenProperty& property, Managed& target, Vector4 to, double seconds) {
    Tween tween = TweenTable::The().Add(seconds);
    Node& node = *TweenTable::The().Find(tween);
    node.property = &property;
    node.moved = &target;
    node.to = to;
    return tween;
}

Tween Tween::Start(detail::TweenFunctions functions, Vector4 to, double seconds) {
    Tween tween = TweenTable::The().Add(seconds);
    Node& node = *TweenTable::The().Find(tween);
    node.functions = std::move(functions);
    node.to = to;
    return tween;
}

Tween Tween::MoveAnchored(Transform& target, Vector2 to, double seconds) {
    return Start(Property<[](Transform& t) { return t.AnchoredPosition(); },
                          [](Transform& t, const Vector4& v) { t.SetAnchoredPosition(Vector2(v)); }>,
                 target.Object(), detail::Pack(to), seconds);
}
// Reads the other axis anew at each step, so a second tween can move that one meanwhile.
Tween Tween::MoveAnchoredX(Transform& target, float to, double seconds) {
    return Start(Property<[](Transform& t) { return t.AnchoredPosition().x; },
                          [](Transform& t, const Vector4& v) {
                              t.SetAnchoredPosition({v.x, t.AnchoredPosition().y});
                          }>,
                 target.Object(), detail::Pack(to), seconds);
}
Tween Tween::MoveAnchoredY(Transform& target, float to, double seconds) {
    return Start(Property<[](Transform& t) { return t.AnchoredPosition().y; },
                          [](Transform& t, const Vector4& v) {
                              t.SetAnchoredPosition({t.AnchoredPosition().x, v.x});
                          }>,
                 target.Object(), detail::Pack(to), seconds);
}
Tween Tween::Resize(Transform& target, Vector2 to, double seconds) {
    return Start(Property<[](Transform& t) { return t.SizeDelta(); },
                          [](Transform& t, const Vector4& v) { t.SetSizeDelta(Vector2(v)); }>,
                 target.Object(), detail::Pack(to), seconds);
}
Tween Tween::MoveLocal(Transform& target, Vector3 to, double seconds) {
    return Start(Property<[](Transform& t) { return t.LocalPosition(); },
                          [](Transform& t, const Vector4& v) { t.SetLocalPosition(Vector3(v)); }>,
                 target.Object(), detail::Pack(to), seconds);
}
Tween Tween::Move(Transform& target, Vector3 to, double seconds) {
    return Start(Property<[](Transform& t) { return t.Position(); },
                          [](Transform& t, const Vector4& v) { t.SetPosition(Vector3(v)); }>,
                 target.Object(), detail::Pack(to), seconds);
}
Tween Tween::Scale(Transform& target, Vector3 to, double seconds) {
    return Start(Property<[](Transform& t) { return t.LocalScale(); },
                          [](Transform& t, const Vector4& v) { t.SetLocalScale(Vector3(v)); }>,
                 target.Object(), detail::Pack(to), seconds);
}
Tween Tween::Scale(Transform& target, float to, double seconds) {
    return Scale(target, Vector3(to), seconds);
}
Tween Tween::Rotate(Transform& target, Quaternion to, double seconds) {
    static constexpr detail::TweenProperty rotation{
        [](Managed& target) {
            const Quaternion q = static_cast<SceneObject&>(target).GetTransform().LocalRotation();
            return Vector4(q.x, q.y, q.z, q.w);
        },
        [](Managed& target, const Vector4& v) {
            static_cast<SceneObject&>(target).GetTransform().SetLocalRotation(Quaternion(v.w, v.x, v.y, v.z));
        },
        true};
    return Start(rotation, target.Object(), {to.x, to.y, to.z, to.w}, seconds);
}
// Turns about z. 90 degrees give a half angle of 45 and the quaternion (0.707, 0, 0, 0.707), w
// first.
Tween Tween::Rotate(Transform& target, float angle, double seconds) {
    const float half = glm::radians(angle) / 2;
    return Rotate(target, Quaternion(std::cos(half), 0, 0, std::sin(half)), seconds);
}
// Runs over the plain angle and adds to it, so from 30 a turn of 360 goes up to 390, where Rotate
// would take the shorter way.
Tween Tween::Turn(Transform& target, float degrees, double seconds) {
    return Start(Property<[](Transform& t) { return t.LocalAngle(); },
                          [](Transform& t, const Vector4& v) { t.SetLocalAngle(v.x); }>,
                 target.Object(), detail::Pack(degrees), seconds)
        .SetRelative();
}

Tween Tween::SetEase(Ease ease) const {
    if (Node* node = TweenTable::The().Find(*this)) node->ease = std::move(ease);
    return *this;
}
Tween Tween::SetLoops(int count, Loops kind) const {
    if (Node* node = TweenTable::The().Find(*this)) {
        node->loops = count < 0 ? -1 : std::max(count, 1);
        node->loopKind = kind;
    }
    return *this;
}
Tween Tween::SetDelay(double seconds) const {
    if (Node* node = TweenTable::The().Find(*this)) node->delay = std::max(seconds, 0.0);
    return *this;
}
Tween Tween::SetUnscaled(bool unscaled) const {
    if (Node* node = TweenTable::The().Find(*this)) node->unscaled = unscaled;
    return *this;
}
// Has to be called before the tween begins, since Begin adds the start value to the goal once.
Tween Tween::SetRelative() const {
    if (Node* node = TweenTable::The().Find(*this)) node->relative = true;
    return *this;
}
Tween Tween::SetTarget(TweenTarget target) const {
    if (Node* node = TweenTable::The().Find(*this)) {
        node->owner = const_cast<Managed*>(target.Get());
        node->hasOwner = true;
    }
    return *this;
}

Tween Tween::OnStart(std::function<void()> callback) const {
    if (Node* node = TweenTable::The().Find(*this))
        node->callbacks.push_back({Moment::Start, std::move(callback)});
    return *this;
}
Tween Tween::OnUpdate(std::function<void()> callback) const {
    if (Node* node = TweenTable::The().Find(*this))
        node->callbacks.push_back({Moment::Update, std::move(callback)});
    return *this;
}
Tween Tween::OnComplete(std::function<void()> callback) const {
    if (Node* node = TweenTable::The().Find(*this))
        node->callbacks.push_back({Moment::Complete, std::move(callback)});
    return *this;
}
// Not run when the tween completes, loses its target or is dropped by a reset.
Tween Tween::OnKill(std::function<void()> callback) const {
    if (Node* node = TweenTable::The().Find(*this))
        node->callbacks.push_back({Moment::Kill, std::move(callback)});
    return *this;
}

void Tween::Kill() const {
    if (TweenTable::The().Find(*this)) TweenTable::The().Kill(index_);
}
Tween Tween::Pause() const {
    // A part can't be paused by itself: Update and IsPlaying go by the root.
    if (Node* node = TweenTable::The().Find(*this)) node->paused = node->parent == 0;
    return *this;
}
Tween Tween::Resume() const {
    if (Node* node = TweenTable::The().Find(*this)) node->paused = false;
    return *this;
}

bool Tween::IsActive() const {
    return TweenTable::The().Find(*this) != nullptr;
}
bool Tween::IsPlaying() const {
    return IsActive() && !TweenTable::The()[TweenTable::The().RootOf(index_)].paused;
}
Wait Tween::Done() const {
    return Until([tween = *this] { return !tween.IsActive(); });
}
double Tween::Length() const {
    const Node* node = TweenTable::The().Find(*this);
    return node ? node->duration : 0;
}
// Update counts time for roots, so the value of a part stands still while its sequence plays.
double Tween::Elapsed() const {
    const Node* node = TweenTable::The().Find(*this);
    return node ? node->elapsed : 0;
}

bool Tween::AnyOn(TweenTarget target) {
    return !TweenTable::The().Of(target).empty();
}
std::vector<Tween> Tween::PlayingOn(TweenTarget target) {
    return TweenTable::The().RootsOf(target, false);
}
// Gives back just those it paused itself, so the caller can resume them and leave others paused. A
// sequence is paused whole if one of its parts belongs to the target.
std::vector<Tween> Tween::PauseOn(TweenTarget target) {
    std::vector<Tween> playing = PlayingOn(target);
    for (const Tween& tween : playing) tween.Pause();
    return playing;
}
void Tween::KillOn(TweenTarget target) {
    // The indexes hold while callbacks run, as slots aren't reused before TakeApart, and Kill
    // skips those already ended.
    for (std::uint32_t index : TweenTable::The().Of(target)) TweenTable::The().Kill(index);
}
void Tween::KillBelow(const SceneObject& root) {
    TweenTable::The().KillBelow(root);
}
void Tween::KillAll() {
    TweenTable::The().KillAll();
}
std::vector<const Managed*> Tween::Targets() {
    return TweenTable::The().Targets();
}

// The length starts at 0 and grows as things are put in. An empty sequence completes at its first
// update, so it has to be filled before.
Sequence::Sequence() : Tween(TweenTable::The().Add(0)) {
    Node& node = *TweenTable::The().Find(*this);
    node.line = std::make_unique<Line>();
    node.ease = Ease::Linear;
}

Sequence& Sequence::Append(const Tween& tween) {
    TweenTable::The().Put(*this, Length(), tween);
    return *this;
}
// After Append of two tweens of 1 second, lastAppended is 1, and the joined tween starts along
// with the second.
Sequence& Sequence::Join(const Tween& tween) {
    const Node* node = TweenTable::The().Find(*this);
    return Insert(node ? node->line->lastAppended : 0, tween);
}
Sequence& Sequence::Insert(double at, const Tween& tween) {
    TweenTable::The().Put(*this, std::max(at, 0.0), tween);
    return *this;
}
Sequence& Sequence::AppendInterval(double seconds) {
    if (Node* node = TweenTable::The().Find(*this)) {
        // The interval counts as the latest thing appended, so a Join after it starts together
        // with the pause.
        node->line->lastAppended = node->duration;
        node->duration += std::max(seconds, 0.0);
    }
    return *this;
}
Sequence& Sequence::AppendCallback(std::function<void()> callback) {
    return InsertCallback(Length(), std::move(callback));
}
// Leaves lastAppended alone, so a callback put in after a tween doesn't change where Join starts.
Sequence& Sequence::InsertCallback(double at, std::function<void()> callback) {
    if (Node* node = TweenTable::The().Find(*this))
        TweenTable::The().PutItem(*node, {std::max(at, 0.0), 0, std::move(callback)});
    return *this;
}

}  // namespace engine
