// Short lists that serve as sets.
#pragma once
#include <algorithm>
#include <vector>

namespace engine {

template <class T>
bool Contains(const std::vector<T>& list, const T& item) {
    return std::find(list.begin(), list.end(), item) != list.end();
}

// Adds the item unless it is there.
template <class T>
void AddOnce(std::vector<T>& list, const T& item) {
    if (!Contains(list, item)) list.push_back(item);
}

}  // namespace engine
