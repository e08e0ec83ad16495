// The components that want to be called every frame, one list for each kind of callback, ordered by
// UpdateOrder and age. Changes made during a walk take effect in the next frame, apart from removals, which
// hold at once.
#pragma once
#include <vector>

namespace engine {

class Component;

class FrameCallbacks {
public:
    enum Kind { Early, Update, Late, Gui, KindCount };

    static void Add(Component& component);     // it became active and enabled
    static void Remove(Component& component);  // it no longer is
    static void Run(Kind kind);
    static void RunStarts();

private:
    struct List;
    static List& ListOf(Kind kind);
    static std::vector<Component*>& Unstarted();
};

}  // namespace engine
