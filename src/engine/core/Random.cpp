#include "engine/core/Random.h"

#include <bit>
#include <random>

#include "engine/core/Format.h"
#include "engine/core/Json.h"

namespace engine {

// xoshiro128++, its state filled by splitmix64 so that neighbouring seeds have nothing in common.
void RandomGenerator::Seed(std::uint64_t seed) {
    for (std::size_t i = 0; i < state_.size(); i += 2) {
        std::uint64_t mixed = seed += 0x9E3779B97F4A7C15;
        mixed = (mixed ^ (mixed >> 30)) * 0xBF58476D1CE4E5B9;
        mixed = (mixed ^ (mixed >> 27)) * 0x94D049BB133111EB;
        mixed ^= mixed >> 31;
        state_[i] = static_cast<std::uint32_t>(mixed);
        state_[i + 1] = static_cast<std::uint32_t>(mixed >> 32);
    }
}

std::uint32_t RandomGenerator::Next() {
    auto& s = state_;
    const std::uint32_t result = std::rotl(s[0] + s[3], 7) + s[0];
    const std::uint32_t shifted = s[1] << 9;
    s[2] ^= s[0];
    s[3] ^= s[1];
    s[1] ^= s[2];
    s[0] ^= s[3];
    s[2] ^= shifted;
    s[3] = std::rotl(s[3], 11);
    return result;
}

int RandomGenerator::Range(int from, int to) {
    if (to <= from) return from;
    const auto size = static_cast<std::uint64_t>(std::int64_t{to} - from);
    return static_cast<int>(from + static_cast<std::int64_t>((Next() * size) >> 32));
}

float RandomGenerator::Range(float from, float to) {
    constexpr std::uint32_t Steps = (1 << 24) - 1;
    return std::lerp(from, to, static_cast<float>(Next() >> 8) / static_cast<float>(Steps));
}

double RandomGenerator::Fraction() {
    const std::uint64_t high = Next() >> 5, low = Next() >> 6;
    return static_cast<double>((high << 26) | low) / static_cast<double>(std::uint64_t{1} << 53);
}

Vector2 RandomGenerator::InsideUnitCircle() {
    while (true) {
        const float x = Range(-1.0f, 1.0f), y = Range(-1.0f, 1.0f);
        if (x * x + y * y <= 1) return {x, y};
    }
}

std::string RandomGenerator::State() const {
    Json state;
    for (std::size_t i = 0; i < state_.size(); ++i) state[Format("s{0}", i)] = state_[i];
    return state.Write();
}

void RandomGenerator::SetState(const std::string& json) {
    const Json state = Json::Parse(json);
    std::array<std::uint32_t, 4> numbers;
    for (std::size_t i = 0; i < numbers.size(); ++i)
        numbers[i] = state[Format("s{0}", i)].AsInteger<std::uint32_t>();
    if (numbers == std::array<std::uint32_t, 4>{}) throw JsonError("a generator cannot start from all zeros");
    state_ = numbers;
}

RandomGenerator& Random::Shared() {
    static RandomGenerator shared((std::uint64_t{std::random_device()()} << 32) | std::random_device()());
    return shared;
}

std::string NewGuid() {
    std::random_device device;
    std::string digits;
    for (int i = 0; i < 4; ++i) digits += Format("{0:x8}", device());
    digits[12] = '4';                     // made at random,
    digits[16] = "89ab"[digits[16] & 3];  // in the common layout
    return digits;
}

}  // namespace engine
