#include "simulator/Lamps.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <limits>
#include <numbers>

#include "engine/core/Format.h"

namespace simulator {
namespace {

using Zantor::Protocol::EffectSpec;

enum LampGroup { Squares, Properties, OwnerStrips, LevelLamps };

constexpr int SlotCount = 10;

// The squares that twinkle, fixed in the board.
constexpr int TwinkleSquares[] = {0, 2, 4, 5, 7, 9, 11, 13, 14, 16, 18, 20, 22, 23, 25, 27, 29, 31, 32, 34};

constexpr double SecondsPerLevel = 0.15;

std::uint8_t Channel(double value) {
    return static_cast<std::uint8_t>(std::clamp(std::lround(value), 0L, 255L));
}

Rgb Color(std::uint32_t word) {
    return {static_cast<std::uint8_t>(word >> 16), static_cast<std::uint8_t>(word >> 8),
            static_cast<std::uint8_t>(word)};
}

double Seconds(std::uint32_t milliseconds) {
    return std::max(milliseconds, 20u) / 1000.0;
}
std::uint32_t Low(std::uint32_t word) {
    return word & 0xFFFF;
}
std::uint32_t High(std::uint32_t word) {
    return word >> 16;
}
double TopByte(std::uint32_t word) {
    return (word >> 24) / 255.0;
}

Rgb Rainbow(double turn, double brightness) {
    auto channel = [&](double offset) {
        double place = std::fmod(turn + offset, 1.0) * 6;
        return Channel(255 * brightness * std::clamp(std::abs(place - 3) - 1, 0.0, 1.0));
    };
    return {channel(0), channel(2.0 / 3), channel(1.0 / 3)};
}

// When a running light completes each step. The board counts in ticks of 20 ms, and the step's time changes
// by the acceleration after every step.
std::vector<double> StepTimes(int count, int speed, int acceleration) {
    std::vector<double> times;
    int step = std::clamp(speed <= 0 ? 200 : speed, 20, 5000);
    for (int now = 0, gathered = 0; static_cast<int>(times.size()) < count;) {
        now += 20, gathered += 20;
        if (gathered < step) continue;
        gathered -= step;
        times.push_back(now / 1000.0);
        step = std::clamp(step + acceleration, 20, 5000);
    }
    return times;
}

}  // namespace

Rgb Rgb::Dimmed(double share) const {
    return Rgb{}.Towards(*this, share);
}

Rgb Rgb::Towards(Rgb other, double share) const {
    auto mix = [&](int from, int to) { return Channel(from + (to - from) * std::clamp(share, 0.0, 1.0)); };
    return {mix(r, other.r), mix(g, other.g), mix(b, other.b)};
}

Effect::Effect(const EffectSpec& spec, double startedAt) : spec_(spec), startedAt_(startedAt) {
    start_ = static_cast<int>(spec.param1() & 63) % SquareCount;
    count_ = std::clamp(static_cast<int>(spec.param1() >> 6 & 63), 1, SquareCount);
    if (spec.type() == EffectSpec::MARQUEE)
        steps_ = StepTimes(count_, static_cast<int>(Low(Word(1))), static_cast<std::int16_t>(High(Word(1))));
    lap_ = LapSeconds();
    int repeat = static_cast<int>(spec.param1() >> 22 & 63);
    endsAt_ = repeat == 0 ? std::numeric_limits<double>::infinity() : startedAt + lap_ * repeat;
}

double Effect::LapSeconds() const {
    switch (spec_.type()) {
        case EffectSpec::BREATH:
            return Seconds(Word(1));
        case EffectSpec::RAINBOW:
        case EffectSpec::FILL:
            return Seconds(Low(Word(0)));
        case EffectSpec::MARQUEE:
            return steps_.back();
        case EffectSpec::EXPAND:
            return Seconds(Low(Word(1))) * count_;
        case EffectSpec::BURST:
            return Seconds(Low(Word(1))) * std::max(1u, Word(0) >> 24) + High(Word(1)) / 1000.0;
        case EffectSpec::LEVEL: {
            int from = static_cast<int>(Word(1) & 255), to = static_cast<int>(Word(1) >> 8 & 255);
            return SecondsPerLevel * (std::abs(to - from) + 1);
        }
        case EffectSpec::TWINKLE:
            return Seconds(Word(0));
        default:
            return Seconds(Low(Word(1)));
    }
}

std::optional<Rgb> Effect::FirstColor() const {
    if (spec_.type() == EffectSpec::RAINBOW) return {};
    const bool hasPalette = spec_.type() == EffectSpec::FILL || spec_.type() == EffectSpec::TWINKLE;
    return Color(Word(hasPalette ? 1 : 0));  // a palette follows its period
}

int Effect::SquareAt(int index) const {
    bool clockwise = (spec_.param1() >> 16 & 1) == 0;
    return (start_ + (clockwise ? index : -index) + 2 * SquareCount) % SquareCount;
}

void Effect::PaintSquare(LampColors& lamps, int square, Rgb color) const {
    auto group = spec_.param1() >> 12 & 15;
    if (group == Squares) lamps[square] = color;
    for (int i = 0; i < PropertiesPerSquare; ++i) {
        bool covered = group == Properties || (group == OwnerStrips && i == OwnerStrip) ||
                       (group == LevelLamps && i != OwnerStrip);
        if (covered) lamps[PropertyBegin + PropertiesPerSquare * square + i] = color;
    }
}

void Effect::Paint(LampColors& lamps, double now) const {
    // Just before its end a finished effect shows what stays.
    double time = std::max(0.0, std::min(now, endsAt_ - 1e-6) - startedAt_);
    int lap = static_cast<int>(time / lap_);
    PaintLap(lamps, time - lap * lap_, lap);
}

void Effect::PaintLap(LampColors& lamps, double time, int lap) const {
    double share = time / lap_;
    Rgb color = Color(Word(0));
    double minimum = TopByte(Word(0));
    auto paintAll = [&](auto colorAt) {
        for (int i = 0; i < count_; ++i) PaintSquare(lamps, SquareAt(i), colorAt(i));
    };

    switch (spec_.type()) {
        case EffectSpec::BREATH: {
            double swing = 0.5 - 0.5 * std::cos(2 * std::numbers::pi * share);
            paintAll([&](int) { return color.Dimmed(minimum + (1 - minimum) * swing); });
            break;
        }
        case EffectSpec::RAINBOW:
            paintAll([&](int i) {
                return Rainbow(share + static_cast<double>(i) / count_, minimum > 0 ? minimum : 1);
            });
            break;
        case EffectSpec::MARQUEE: {
            // The tail gets darker. On the whole ring it runs across the start; so it does from lap to lap.
            int head =
                static_cast<int>(std::upper_bound(steps_.begin(), steps_.end(), time) - steps_.begin());
            int width = std::max(1, static_cast<int>(Word(0) >> 24));
            paintAll([&](int i) {
                int behind = head - i;
                if (behind < 0 && lap > 0) behind += count_;
                return behind < 0 || behind >= width ? Rgb{} : color.Dimmed(1 - 0.8 * behind / width);
            });
            break;
        }
        case EffectSpec::EXPAND: {
            int reached = static_cast<int>(share * count_);
            paintAll([&](int i) { return color.Dimmed(i <= reached ? 1 : minimum); });
            break;
        }
        case EffectSpec::BLINK: {
            bool first = share < High(Word(1)) / 100.0;
            paintAll([&](int) { return first ? color : Color(Word(2)); });
            break;
        }
        case EffectSpec::FADE: {
            double level = High(Word(1)) == 0 ? 1 - share : share;
            paintAll([&](int) { return color.Dimmed(minimum + (1 - minimum) * level); });
            break;
        }
        case EffectSpec::BURST: {
            int radius = std::max(1, static_cast<int>(Word(0) >> 24));
            double fade = High(Word(1)) / 1000.0, spreading = lap_ - fade;
            int reached = std::min({radius, SquareCount / 2, static_cast<int>(time / spreading * radius)});
            double level = time < spreading ? 1 : 1 - (time - spreading) / std::max(fade, 1e-3);
            for (int i = -reached; i <= reached; ++i)
                PaintSquare(lamps, SquareAt(i), color.Dimmed(lap_ - time < 1e-3 ? 0 : level));
            break;
        }
        case EffectSpec::LEVEL: {
            int from = static_cast<int>(Word(1) & 255), to = static_cast<int>(Word(1) >> 8 & 255);
            int passed = static_cast<int>(time / SecondsPerLevel);
            int level = from < to ? std::min(to, from + passed) : std::max(to, from - passed);
            for (int i = 0, star = 0; i < PropertiesPerSquare; ++i)
                if (i != OwnerStrip)
                    lamps[PropertyBegin + PropertiesPerSquare * start_ + i] = star++ < level ? color : Rgb{};
            break;
        }
        case EffectSpec::FILL: {
            // Keyframes: the highest byte is the time as a part of the period.
            int frames = spec_.extra_size() - 1;
            if (frames < 1) break;
            bool step = Word(0) >> 16 & 1, uniform = Word(0) >> 17 & 1;
            paintAll([&](int i) {
                double place = std::fmod(share + (uniform ? 0 : static_cast<double>(i) / count_), 1.0) * 256;
                int current = frames;
                for (int k = 1; k <= frames; ++k)
                    if (Word(k) >> 24 <= place) current = k;
                if (step) return Color(Word(current));
                int next = current % frames + 1;
                double from = Word(current) >> 24, to = Word(next) >> 24;
                if (place < from) place += 256;
                if (to <= from) to += 256;
                return Color(Word(current)).Towards(Color(Word(next)), (place - from) / (to - from));
            });
            break;
        }
        case EffectSpec::TWINKLE: {
            int colors = spec_.extra_size() - 1;
            if (colors < 1) break;
            for (int square : TwinkleSquares) {
                auto dice = (static_cast<unsigned>(square) * 7919 + static_cast<unsigned>(lap) * 104729) *
                            2654435761u;
                lamps[square] =
                    Color(Word(1 + static_cast<int>((dice >> 16) % static_cast<std::uint32_t>(colors))));
            }
            break;
        }
        default:
            break;
    }
}

void Lamps::Write(const google::protobuf::RepeatedField<std::uint32_t>& words, bool refresh) {
    waiting_.insert(waiting_.end(), words.begin(), words.end());
    if (!refresh) return;
    for (std::uint32_t word : waiting_) {
        if (word >> 24 == Zantor::Protocol::ALL)
            colors_.fill(Color(word));
        else
            colors_[word >> 24] = Color(word);
    }
    waiting_.clear();
}

bool Lamps::Start(const EffectSpec& spec, double now) {
    if (spec.param1() >> 28 >= SlotCount || !EffectSpec::EffectType_IsValid(spec.type())) return false;
    Stop(static_cast<int>(spec.param1() >> 28), now);
    effects_.emplace_back(spec, now);
    return true;
}

void Lamps::Stop(int slot, double now) {
    for (auto effect = effects_.begin(); effect != effects_.end(); ++effect) {
        if (effect->Slot() != slot) continue;
        effect->Paint(colors_, now);
        effects_.erase(effect);
        return;
    }
}

std::vector<int> Lamps::StopEnded(double now) {
    std::vector<int> ended;
    for (auto& effect : effects_)
        if (effect.EndsAt() <= now) ended.push_back(effect.Slot());
    for (int slot : ended) Stop(slot, now);
    return ended;
}

void Lamps::Reset() {
    *this = {};
}

LampColors Lamps::Colors(double now) const {
    LampColors colors = colors_;
    for (auto& effect : effects_) effect.Paint(colors, now);
    return colors;
}

std::string Lamps::Describe() const {
    static constexpr const char* places[] = {"", "strip ", "star1 ", "star2 ", "star3 ", "star4 "};
    static constexpr int placeOfProperty[] = {2, 3, 1, 4, 5};
    std::string text;
    const auto add = [&](std::string what, int first, int last, const std::string& color) {
        if (!text.empty()) text += "; ";
        text += what + std::to_string(first);
        if (last != first) text += "-" + std::to_string(last);
        text += color;
    };
    const auto hex = [](Rgb color) {
        return engine::Format(" {0:X6}", static_cast<int>(color.r) << 16 | color.g << 8 | color.b);
    };

    for (const Effect& effect : effects_) {
        const auto [first, last] = effect.Ends();
        std::string name = Zantor::Protocol::EffectSpec::EffectType_Name(effect.Spec().type());
        std::transform(name.begin(), name.end(), name.begin(), [](char c) { return std::tolower(c); });
        const auto color = effect.FirstColor();
        add(name + " ", first, last, color ? hex(*color) : "");
    }
    // Neighbours of one colour are named together.
    for (int place = 0; place < static_cast<int>(std::size(places)); ++place) {
        const auto colorOf = [&](int square) {
            if (place == 0) return colors_[static_cast<std::size_t>(square)];
            const auto lamp = std::find(std::begin(placeOfProperty), std::end(placeOfProperty), place);
            return colors_[static_cast<std::size_t>(PropertyBegin + PropertiesPerSquare * square +
                                                    (lamp - std::begin(placeOfProperty)))];
        };
        for (int first = 0; first < SquareCount; ++first) {
            const Rgb color = colorOf(first);
            if (color == Rgb{}) continue;
            int last = first;
            while (last + 1 < SquareCount && colorOf(last + 1) == color) ++last;
            add(places[place], first, last, hex(color));
            first = last;
        }
    }
    return text;
}

}  // namespace simulator
