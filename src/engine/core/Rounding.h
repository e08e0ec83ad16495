// Rounding to whole numbers, halves to the even neighbour: 0.5 gives 0, 1.5 and 2.5 give 2. A float is
// rounded in single precision.
#pragma once
#include <cmath>
#include <concepts>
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

}  // namespace engine
