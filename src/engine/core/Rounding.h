// Rounding to whole numbers, halves to the even neighbour: 0.5 gives 0, 1.5 and 2.5 give 2. A float is
// rounded in single precision.
#pragma once
#include <algorithm>
#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>

namespace engine {

template <std::floating_point Real>
Real Round(Real value) {
    return std::nearbyint(value);
}

// Beyond the range of int the nearest int; 0 for what is no number.
template <std::floating_point Real>
int RoundToInt(Real value) {
    const double rounded = Round(value);
    if (std::isnan(rounded)) return 0;
    if (rounded <= std::numeric_limits<int>::min()) return std::numeric_limits<int>::min();
    if (rounded >= std::numeric_limits<int>::max()) return std::numeric_limits<int>::max();
    return static_cast<int>(rounded);
}

// The nearest int. Sums and products of money are made in 64 bits and brought back with this.
constexpr int ClampToInt(std::int64_t value) {
    using Int = std::numeric_limits<int>;
    return static_cast<int>(std::clamp<std::int64_t>(value, Int::min(), Int::max()));
}

}  // namespace engine
