// Random numbers: one shared generator that a seed makes repeatable, and private ones for whoever must not
// disturb it or be disturbed. Main thread only, apart from NewGuid.
#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "engine/core/Vectors.h"

namespace engine {

class RandomGenerator {
public:
    explicit RandomGenerator(std::uint64_t seed) { Seed(seed); }
    void Seed(std::uint64_t seed);

    int Range(int from, int to);  // to is never drawn; an empty range gives from
    float Range(float from, float to);
    float Value() { return Range(0.0f, 1.0f); }
    double Fraction();  // 1 is never drawn
    Vector2 InsideUnitCircle();

    // The list must not be empty.
    template <class T>
    const T& AnyOf(const std::vector<T>& list) {
        return list[static_cast<std::size_t>(Range(0, static_cast<int>(list.size())))];
    }
    template <class T>
    void Shuffle(std::vector<T>& list) {
        const int size = static_cast<int>(list.size());
        for (int i = 0; i < size; ++i) std::swap(list[i], list[Range(i, size)]);
    }

    // The whole state as JSON, and back: the same numbers follow. Throws JsonError for any other text.
    std::string State() const;
    void SetState(const std::string& json);

private:
    std::uint32_t Next();

    std::array<std::uint32_t, 4> state_;
};

// The shared generator. It starts with a seed of the moment.
class Random {
public:
    static RandomGenerator& Shared();

    static void Seed(std::uint64_t seed) { Shared().Seed(seed); }
    static int Range(int from, int to) { return Shared().Range(from, to); }
    static float Range(float from, float to) { return Shared().Range(from, to); }
    static float Value() { return Shared().Value(); }
    static Vector2 InsideUnitCircle() { return Shared().InsideUnitCircle(); }
    template <class T>
    static const T& AnyOf(const std::vector<T>& list) {
        return Shared().AnyOf(list);
    }
    template <class T>
    static void Shuffle(std::vector<T>& list) {
        Shared().Shuffle(list);
    }
    static std::string State() { return Shared().State(); }
    static void SetState(const std::string& json) { Shared().SetState(json); }
};

// 32 hexadecimal digits that nobody else has. Takes nothing from the shared generator.
std::string NewGuid();

}  // namespace engine
