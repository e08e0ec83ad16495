#include "engine/core/Date.h"

#include <chrono>
#include <cstdio>

namespace engine {
namespace {

constexpr std::int64_t TicksPerSecond = 10'000'000;

void AppendPadded(std::string& text, int value, std::size_t width) {
    std::string digits = std::to_string(value);
    if (digits.size() < width) text.append(width - digits.size(), '0');
    text += digits;
}

void AppendOffset(std::string& text, int minutes) {
    text += minutes < 0 ? '-' : '+';
    AppendPadded(text, std::abs(minutes) / 60, 2);
    text += ':';
    AppendPadded(text, std::abs(minutes) % 60, 2);
}

}  // namespace

std::string FormatDate(std::string_view pattern, const Date& date) {
    if (pattern == "O" || pattern == "o") {
        std::string text = FormatDate("yyyy-MM-ddTHH:mm:ss.fffffff", date);
        if (date.offsetMinutes)
            AppendOffset(text, *date.offsetMinutes);
        else
            text += 'Z';
        return text;
    }

    using namespace std::chrono;
    const int offset = date.offsetMinutes.value_or(0);
    const std::int64_t ticks = date.utcTicks + offset * 60 * TicksPerSecond;
    const sys_seconds second{seconds(ticks >= 0 ? ticks / TicksPerSecond : (ticks + 1) / TicksPerSecond - 1)};
    const auto day = floor<days>(second);
    const year_month_day calendar(day);
    const hh_mm_ss time(second - day);

    std::string text;
    for (std::size_t at = 0; at < pattern.size();) {
        const char letter = pattern[at];
        if (letter == '\'') {
            const std::size_t end = std::min(pattern.find('\'', at + 1), pattern.size());
            text += pattern.substr(at + 1, end - at - 1);
            at = end + 1;
            continue;
        }
        const std::size_t end = std::min(pattern.find_first_not_of(letter, at), pattern.size());
        const std::size_t count = end - at;
        at = end;
        switch (letter) {
            case 'y':
                AppendPadded(text, static_cast<int>(calendar.year()), count);
                break;
            case 'M':
                AppendPadded(text, static_cast<int>(static_cast<unsigned>(calendar.month())), count);
                break;
            case 'd':
                AppendPadded(text, static_cast<int>(static_cast<unsigned>(calendar.day())), count);
                break;
            case 'H':
                AppendPadded(text, static_cast<int>(time.hours().count()), count);
                break;
            case 'm':
                AppendPadded(text, static_cast<int>(time.minutes().count()), count);
                break;
            case 's':
                AppendPadded(text, static_cast<int>(time.seconds().count()), count);
                break;
            case 'f': {
                std::string decimals;
                AppendPadded(decimals,
                             static_cast<int>(ticks - second.time_since_epoch().count() * TicksPerSecond), 7);
                text += decimals.substr(0, count);
                break;
            }
            case 'z':
                AppendOffset(text, offset);
                break;
            default:
                text.append(count, letter);
        }
    }
    return text;
}

}  // namespace engine
