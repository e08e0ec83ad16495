// The components of one kind that are active and enabled, advanced once a frame in the order of becoming so.
// One that is advanced may switch off itself and others.
#pragma once
#include <algorithm>
#include <vector>

#include "engine/core/Clock.h"
#include "engine/scene/Frame.h"

namespace engine {

template <class T>
class FrameList {
public:
    static void Add(T& component) { All().push_back(&component); }
    static void Remove(T& component) { std::ranges::replace(All(), &component, static_cast<T*>(nullptr)); }

private:
    static std::vector<T*>& All() {
        static std::vector<T*> all = [] {
            Frame::On(Phase::Animators, Run);
            return std::vector<T*>();
        }();
        return all;
    }
    static void Run() {
        for (std::size_t i = 0; i < All().size(); ++i)
            if (T* component = All()[i])
                component->Advance(component->IsUnscaled() ? Clock::UnscaledDelta() : Clock::Delta());
        std::erase(All(), nullptr);
    }
};

}  // namespace engine
