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

#include "engine/core/EnumName.h"

namespace engine {

// A text that is no valid format for its arguments: a bad placeholder, or an index beyond them.
struct FormatError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// One value to be formatted. Nothing (std::monostate) prints as an empty text.
class FormatArgument {
public:
    using Value = std::variant<std::monostate, bool, std::int64_t, std::uint64_t, float, double, std::string>;

    FormatArgument() = default;
    FormatArgument(std::nullptr_t) {}
    FormatArgument(const char* text) {
        if (text) value_ = std::string(text);
    }
    FormatArgument(std::string_view text) : value_(std::string(text)) {}
    FormatArgument(std::string text) : value_(std::move(text)) {}
    template <class T>
        requires std::is_arithmetic_v<T> || std::is_enum_v<T>
    FormatArgument(T value) {
        if constexpr (std::is_enum_v<T>) {
            std::string_view name = EnumName(value);
            if (name.empty())
                value_ = static_cast<std::int64_t>(value);
            else
                value_ = std::string(name);
        } else if constexpr (std::same_as<T, bool> || std::same_as<T, float> || std::same_as<T, double>) {
            value_ = value;
        } else if constexpr (std::is_unsigned_v<T>) {
            value_ = static_cast<std::uint64_t>(value);
        } else {
            value_ = static_cast<std::int64_t>(value);
        }
    }

    const Value& Get() const { return value_; }

private:
    Value value_;
};

// Throws FormatError. Formats in use: F0 to F3, D2, X6, X8, N0, P0, P2, 0, 0.0, 0.00, 0.#, 0.##, 0.###.
std::string FormatList(std::string_view format, const FormatArgument* arguments, std::size_t count);

template <class... Arguments>
std::string Format(std::string_view format, const Arguments&... arguments) {
    const FormatArgument list[] = {FormatArgument(arguments)..., FormatArgument()};
    return FormatList(format, list, sizeof...(Arguments));
}

}  // namespace engine
