// Those who want to hear of something, in the order in which they came. Any of them may add and remove
// listeners while all are told: new ones hear of the next time, removed ones no more. What one throws is
// logged, and the others are still told.
#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "engine/core/Log.h"

namespace engine {

template <class... Arguments>
class Listeners {
public:
    using Listener = std::function<void(Arguments...)>;

    // The number given back removes it again.
    int Add(Listener listener) {
        list_.push_back({++lastNumber_, std::make_shared<Listener>(std::move(listener))});
        return lastNumber_;
    }
    void Remove(int number) {
        std::erase_if(list_, [&](const Entry& entry) { return entry.number == number; });
    }
    void Clear() { list_.clear(); }
    bool IsEmpty() const { return list_.empty(); }

    void Tell(Arguments... arguments) const {
        auto told = list_;
        for (auto& entry : told) {
            bool still = std::any_of(list_.begin(), list_.end(),
                                     [&](const Entry& other) { return other.number == entry.number; });
            if (still) Guarded("listener", [&] { (*entry.listener)(arguments...); });
        }
    }

private:
    struct Entry {
        int number;
        std::shared_ptr<Listener> listener;
    };
    std::vector<Entry> list_;
    int lastNumber_ = 0;
};

}  // namespace engine
