// The board's lamps: fixed colours, and the ten effects that the board plays by itself.
//
// There is one colour for each address. A running effect paints over the lamps it covers; what it showed last
// stays when it ends or is stopped, until somebody writes those lamps again.
#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "protocol/board/Zantor.pb.h"

namespace simulator {

struct Rgb {
    std::uint8_t r = 0, g = 0, b = 0;
    bool operator==(const Rgb&) const = default;
    Rgb Dimmed(double share) const;  // 0 dark, 1 unchanged
    Rgb Towards(Rgb other, double share) const;
};

// Colours by address: 0 to 35 the squares, 64 to 243 five for each square (level 1, level 2, owner strip,
// level 3, level 4), 250 to 252 the buttons, 254 the card reader.
using LampColors = std::array<Rgb, 256>;

constexpr int SquareCount = 36;
constexpr int PropertyBegin = 64;
constexpr int PropertiesPerSquare = 5;
constexpr int OwnerStrip = 2;  // its place among the five
constexpr int ButtonBegin = 250;
constexpr int CardReader = 254;

// One effect in its slot. Speeds are the time for one square, in milliseconds.
class Effect {
public:
    Effect(const Zantor::Protocol::EffectSpec& spec, double startedAt);

    int Slot() const { return static_cast<int>(spec_.param1() >> 28); }
    double EndsAt() const { return endsAt_; }  // infinite when it goes on until it is stopped
    void Paint(LampColors& lamps, double now) const;
    std::pair<int, int> Ends() const { return {SquareAt(0), SquareAt(count_ - 1)}; }
    const Zantor::Protocol::EffectSpec& Spec() const { return spec_; }
    std::optional<Rgb> FirstColor() const;  // a rainbow has none of its own

private:
    std::uint32_t Word(int index) const { return index < spec_.extra_size() ? spec_.extra(index) : 0; }
    double LapSeconds() const;
    int SquareAt(int index) const;  // of the range, in its direction
    void PaintSquare(LampColors& lamps, int square, Rgb color) const;
    void PaintLap(LampColors& lamps, double time, int lap) const;

    Zantor::Protocol::EffectSpec spec_;
    int start_, count_;
    std::vector<double> steps_;  // when a running light reaches its next square
    double startedAt_, lap_, endsAt_;
};

class Lamps {
public:
    // Colours wait until a write that refreshes.
    void Write(const google::protobuf::RepeatedField<std::uint32_t>& words, bool refresh);

    // False for a slot that doesn't exist or an effect that nobody knows. A running one in the slot is
    // replaced.
    bool Start(const Zantor::Protocol::EffectSpec& spec, double now);
    void Stop(int slot, double now);
    std::vector<int> StopEnded(double now);  // the slots that became free
    void Reset();

    LampColors Colors(double now) const;
    const std::vector<Effect>& Running() const { return effects_; }

    // In words, as "blink 7 33DA00; 0-2 FFFFFF; strip 3 081F00": the effects, and the fixed colours that are
    // not dark. Stars are named by their level.
    std::string Describe() const;

private:
    LampColors colors_{};
    std::vector<std::uint32_t> waiting_;
    std::vector<Effect> effects_;  // the later ones paint over the earlier
};

}  // namespace simulator
