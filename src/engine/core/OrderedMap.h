// A map that is walked in the order in which its keys were first added. Lookups take constant time; removing
// an entry moves those behind it, and adding one may move all, so nobody keeps a reference into it.
#pragma once
#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

namespace engine {

template <class Key, class Value>
class OrderedMap {
    static constexpr bool IsText = std::is_same_v<Key, std::string>;
    using View = std::conditional_t<IsText, std::string_view, Key>;

public:
    using value_type = std::pair<Key, Value>;
    using const_iterator = typename std::vector<value_type>::const_iterator;

    Value* Find(const View& key) {
        auto found = places_.find(key);
        return found == places_.end() ? nullptr : &entries_[found->second].second;
    }
    const Value* Find(const View& key) const { return const_cast<OrderedMap*>(this)->Find(key); }
    bool Contains(const View& key) const { return Find(key) != nullptr; }

    // Throws std::out_of_range for a missing key.
    Value& At(const View& key) {
        if (Value* value = Find(key)) return *value;
        throw std::out_of_range("OrderedMap: no such key");
    }
    const Value& At(const View& key) const { return const_cast<OrderedMap*>(this)->At(key); }

    // A missing key is added at the end.
    Value& operator[](const View& key) {
        if (Value* value = Find(key)) return *value;
        places_.emplace(key, entries_.size());
        return entries_.emplace_back(Key(key), Value()).second;
    }

    bool Remove(const View& key) {
        auto found = places_.find(key);
        if (found == places_.end()) return false;
        const std::size_t place = found->second;
        places_.erase(found);
        entries_.erase(entries_.begin() + static_cast<std::ptrdiff_t>(place));
        for (std::size_t i = place; i < entries_.size(); ++i) places_.find(entries_[i].first)->second = i;
        return true;
    }

    void clear() {
        entries_.clear();
        places_.clear();
    }
    std::size_t size() const { return entries_.size(); }
    bool empty() const { return entries_.empty(); }

    // Entries are (key, value); the keys must not be changed.
    auto begin() { return entries_.begin(); }
    auto end() { return entries_.end(); }
    auto begin() const { return entries_.begin(); }
    auto end() const { return entries_.end(); }

private:
    struct Hash {
        using is_transparent = void;
        std::size_t operator()(const View& key) const { return std::hash<View>()(key); }
    };

    std::vector<value_type> entries_;
    std::unordered_map<Key, std::size_t, Hash, std::equal_to<>> places_;
};

}  // namespace engine
