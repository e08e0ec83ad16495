// A moment as logs and records print it: in UTC, or at a local time's offset from it.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

struct Date {
    std::int64_t utcTicks = 0;         // 100 ns since 1970-01-01 UTC
    std::optional<int> offsetMinutes;  // local time minus UTC; none means UTC
    bool operator==(const Date&) const = default;
};

// "O" gives "2026-01-31T18:05:09.1234567+08:00", with "Z" for UTC. Any other pattern is made of yyyy MM dd HH
// mm ss f (one for each decimal) zzz; text in single quotes and all other characters stand for themselves.
std::string FormatDate(std::string_view pattern, const Date& date);

}  // namespace engine
