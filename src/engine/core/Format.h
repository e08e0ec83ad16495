// The one formatter of logs and texts: "{0}", "{0,8}", "{1:F1}", doubled braces for themselves.
// Its output is the same in every locale.
#pragma once
#include <concepts>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>

#include "engine/core/Date.h"
#include "engine/core/EnumName.h"

namespace engine {

// A text that is no valid format for its arguments: a bad placeholder, or an index beyond them.
struct FormatError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// One value to be formatted. Nothing prints as an empty text, an enumeration's value as its name or else its
// number.
class FormatArgument {
public:
    // A 32-bit integer stays one, so that -1 has eight hexadecimal digits.
    using Value = std::variant<std::monostate, bool, std::int32_t, std::int64_t, std::uint64_t, float, double,
                               std::string, Date>;

    FormatArgument() = default;
    FormatArgument(std::nullptr_t) {}
    FormatArgument(const char* text) {
        if (text) value_ = std::string(text);
    }
    FormatArgument(std::string_view text) : value_(std::string(text)) {}
    FormatArgument(std::string text) : value_(std::move(text)) {}
    FormatArgument(const Date& date) : value_(date) {}
    template <class T>
        requires std::is_arithmetic_v<T> || std::is_enum_v<T>
    FormatArgument(T value) {
        if constexpr (std::is_enum_v<T>) {
            std::string_view name = EnumName(value);
            if (name.empty())
                *this = FormatArgument(static_cast<std::underlying_type_t<T>>(value));
            else
                value_ = std::string(name);
        } else if constexpr (std::same_as<T, char>) {
            value_ = std::string(1, value);
        } else if constexpr (std::same_as<T, bool> || std::same_as<T, float> || std::same_as<T, double>) {
            value_ = value;
        } else if constexpr (std::is_unsigned_v<T>) {
            value_ = static_cast<std::uint64_t>(value);
        } else if constexpr (sizeof(T) <= 4) {
            value_ = static_cast<std::int32_t>(value);
        } else {
            value_ = static_cast<std::int64_t>(value);
        }
    }

    const Value& Get() const { return value_; }

private:
    Value value_;
};

// Formats of numbers, with any count of digits: F2 (fixed decimals), N0 ("1,234"), P0 ("50%"), D2 and X8
// (integers with leading zeros), and patterns such as 0.00 and 0.## (decimals that are left out when they are
// zero). Decimals round the number's shortest decimal form, halves away from zero: 1.25 gives 1.3. Dates take
// the patterns of FormatDate; other values ignore a format. Throws FormatError.
std::string FormatList(std::string_view format, const FormatArgument* arguments, std::size_t count);

template <class... Arguments>
std::string Format(std::string_view format, const Arguments&... arguments) {
    const FormatArgument list[] = {FormatArgument(arguments)..., FormatArgument()};
    return FormatList(format, list, sizeof...(Arguments));
}

}  // namespace engine
