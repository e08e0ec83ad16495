// The name of an enumeration's value, read from the compiler: logs and stored texts print it.
#pragma once
#include <array>
#include <cstddef>
#include <optional>
#include <string_view>
#include <type_traits>
#include <utility>

namespace engine {
namespace detail {

template <class Enum, Enum Value>
constexpr std::string_view EnumeratorName() {
    constexpr std::string_view text = __PRETTY_FUNCTION__;
    constexpr std::size_t start = text.rfind("Value = ") + 8;
    constexpr std::string_view value = text.substr(start, text.size() - start - 1);
    // An enumerator prints as "space::Type::Name", a number without one as "(space::Type)7".
    constexpr std::string_view name = value.substr(value.find_last_of(":)") + 1);
    if (name[0] == '-' || (name[0] >= '0' && name[0] <= '9')) return {};
    return name;
}

template <class Enum, int First, int... Index>
constexpr auto EnumNames(std::integer_sequence<int, Index...>) {
    return std::array<std::string_view, sizeof...(Index)>{
        EnumeratorName<Enum, static_cast<Enum>(First + Index)>()...};
}

}  // namespace detail

// The values that have names lie between these; an enumeration outside them specialises the template.
template <class Enum>
struct EnumRange {
    static constexpr int First = -1;
    static constexpr int Last = 127;
};

// Empty for a value without a name.
template <class Enum>
    requires std::is_enum_v<Enum>
std::string_view EnumName(Enum value) {
    using Range = EnumRange<Enum>;
    static constexpr auto names = detail::EnumNames<Enum, Range::First>(
        std::make_integer_sequence<int, Range::Last - Range::First + 1>());
    auto number = static_cast<long long>(value);
    if (number < Range::First || number > Range::Last) return {};
    return names[static_cast<std::size_t>(number - Range::First)];
}

// The value with exactly this name.
template <class Enum>
    requires std::is_enum_v<Enum>
std::optional<Enum> EnumFromName(std::string_view name) {
    if (name.empty()) return std::nullopt;
    for (int number = EnumRange<Enum>::First; number <= EnumRange<Enum>::Last; ++number)
        if (EnumName(static_cast<Enum>(number)) == name) return static_cast<Enum>(number);
    return std::nullopt;
}

}  // namespace engine
