// JSON as a tree that keeps the order of members and tells 1 from 1.0, and records that are read and written
// whole.
//
// A record lists its members once, in the order of the file:
//
//     struct Player {
//         int curPos = 0;
//         std::vector<Card> cards;
//         template <class Visitor> void Members(Visitor& visit) {
//             visit("curPos", curPos);
//             visit("cards", cards);
//         }
//     };
//     std::string text = WriteJson(player);
//     Player player = FromJson<Player>(Json::Parse(text));
//
// Members may be bool, integers, enumerations (kept as numbers), float, double, texts, records, and
// std::optional, std::shared_ptr, std::vector and std::array of these. When reading, a missing key leaves the
// member as it was constructed, null gives an empty text, list, optional or pointer, unknown keys are
// ignored, and a wrong type throws.
#pragma once
#include <array>
#include <concepts>
#include <cstdint>
#include <limits>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

#include "engine/core/OrderedMap.h"

namespace engine {

// Text that is no JSON, or a value of another type than asked for. Names the place: "players[2].curPos: ...".
class JsonError : public std::runtime_error {
public:
    explicit JsonError(std::string what, std::string place = {});
    // The same error, seen from one level further out.
    JsonError Inside(std::string_view member) const;

private:
    std::string what_, place_;
};

class Json {
public:
    enum class Type { Null, Bool, Integer, Real, Text, Array, Object };
    using Array = std::vector<Json>;
    using Object = OrderedMap<std::string, Json>;

    // A byte-order mark at the start is skipped.
    static Json Parse(std::string_view text);

    // On one line, or indented by two blanks a level. Throws for a number that JSON cannot hold.
    std::string Write(bool indented = false) const;

    Json() = default;
    Json(std::nullptr_t) {}
    Json(bool value) : value_(value) {}
    template <std::integral Integer>
        requires(!std::same_as<Integer, bool>)
    Json(Integer value) : value_(static_cast<std::int64_t>(value)) {}
    Json(double value) : value_(value) {}
    Json(float value);  // keeps the float's own shortest form: 0.1f is written 0.1
    Json(std::string value) : value_(std::move(value)) {}
    Json(std::string_view value) : value_(std::string(value)) {}
    Json(const char* value) : value_(std::string(value)) {}
    Json(Array value) : value_(std::move(value)) {}
    Json(Object value) : value_(std::move(value)) {}

    Type GetType() const { return static_cast<Type>(value_.index()); }
    bool Is(Type type) const { return GetType() == type; }
    bool IsNull() const { return Is(Type::Null); }

    // Each throws JsonError when the value is of another type.
    bool AsBool() const;
    std::int64_t AsInteger() const;
    int AsInt() const { return AsInteger<int>(); }  // throws beyond 32 bits, too
    double AsReal() const;                          // takes integers, too
    const std::string& AsText() const;
    const Array& AsArray() const;
    Array& AsArray();
    const Object& AsObject() const;
    Object& AsObject();

    template <std::integral Integer>
    Integer AsInteger() const {
        const std::int64_t value = AsInteger();
        if (!std::in_range<Integer>(value)) throw JsonError("integer out of range: " + std::to_string(value));
        return static_cast<Integer>(value);
    }

    // None when this is no object or has no such member.
    const Json* Find(std::string_view key) const;
    Json* Find(std::string_view key) { return const_cast<Json*>(std::as_const(*this).Find(key)); }

    // A missing member throws when read, and is added when written; null becomes an object then.
    const Json& operator[](std::string_view key) const;
    Json& operator[](std::string_view key);

private:
    std::variant<std::monostate, bool, std::int64_t, double, std::string, Array, Object> value_;
};

template <class T>
Json ToJson(const T& value);

// The text of ToJson(value).Write(), made without the tree.
template <class T>
std::string WriteJson(const T& value);

// Reads into a value that keeps what the JSON doesn't mention.
template <class T>
void FromJson(const Json& json, T& value);

template <class T>
T FromJson(const Json& json) {
    T value{};
    FromJson(json, value);
    return value;
}

namespace detail {

template <class T, template <class...> class Template>
inline constexpr bool IsA = false;
template <template <class...> class Template, class... Arguments>
inline constexpr bool IsA<Template<Arguments...>, Template> = true;
template <class T>
inline constexpr bool IsStdArray = false;
template <class T, std::size_t Size>
inline constexpr bool IsStdArray<std::array<T, Size>> = true;

struct MemberWriter {
    Json::Object object;
    template <class T>
    void operator()(std::string_view name, const T& member) {
        object[name] = ToJson(member);
    }
};

template <class T>
void AppendJson(std::string& text, const T& value);

struct TextWriter {
    std::string& text;
    char before = '{';
    template <class T>
    void operator()(std::string_view name, const T& member) {
        text += std::exchange(before, ',');
        text += '"';
        text += name;  // a member's name needs no escapes
        text += "\":";
        AppendJson(text, member);
    }
};

template <class T>
void AppendJson(std::string& text, const T& value) {
    if constexpr (std::same_as<T, bool>) {
        text += value ? "true" : "false";
    } else if constexpr (std::integral<T>) {
        text += std::to_string(value);
    } else if constexpr (IsA<T, std::shared_ptr> || IsA<T, std::optional>) {
        if (value)
            AppendJson(text, *value);
        else
            text += "null";
    } else if constexpr (IsA<T, std::vector> || IsStdArray<T>) {
        text += '[';
        bool first = true;
        for (const auto& item : value) {
            if (!std::exchange(first, false)) text += ',';
            AppendJson<typename T::value_type>(text, item);
        }
        text += ']';
    } else if constexpr (requires(TextWriter& writer) { const_cast<T&>(value).Members(writer); }) {
        TextWriter writer{text};
        const_cast<T&>(value).Members(writer);  // the writer takes its members as constants
        text += writer.before == '{' ? "{}" : "}";
    } else {
        text += ToJson(value).Write();
    }
}

struct MemberReader {
    const Json& json;
    template <class T>
    void operator()(std::string_view name, T& member) {
        const Json* found = json.Find(name);
        if (!found) return;
        try {
            FromJson(*found, member);
        } catch (const JsonError& error) {
            throw error.Inside(name);
        }
    }
};

template <class T>
void ItemFromJson(const Json::Array& items, std::size_t index, T& value) {
    try {
        FromJson(items[index], value);
    } catch (const JsonError& error) {
        throw error.Inside("[" + std::to_string(index) + "]");
    }
}

}  // namespace detail

template <class T>
Json ToJson(const T& value) {
    using detail::IsA;
    if constexpr (std::is_enum_v<T>) {
        return static_cast<std::underlying_type_t<T>>(value);
    } else if constexpr (std::is_arithmetic_v<T> || std::same_as<T, std::string> || std::same_as<T, Json>) {
        return value;
    } else if constexpr (IsA<T, std::shared_ptr> || IsA<T, std::optional>) {
        return value ? ToJson(*value) : Json();
    } else if constexpr (IsA<T, std::vector> || detail::IsStdArray<T>) {
        Json::Array items;
        items.reserve(value.size());
        for (const auto& item : value) items.push_back(ToJson<typename T::value_type>(item));
        return items;
    } else {
        detail::MemberWriter writer;
        const_cast<T&>(value).Members(writer);  // the writer takes its members as constants
        return std::move(writer.object);
    }
}

template <class T>
std::string WriteJson(const T& value) {
    std::string text;
    detail::AppendJson(text, value);
    return text;
}

template <class T>
void FromJson(const Json& json, T& value) {
    using detail::IsA;
    if constexpr (std::is_enum_v<T>) {
        value = static_cast<T>(json.AsInteger<std::underlying_type_t<T>>());
    } else if constexpr (std::same_as<T, bool>) {
        value = json.AsBool();
    } else if constexpr (std::integral<T>) {
        value = json.AsInteger<T>();
    } else if constexpr (std::floating_point<T>) {
        value = static_cast<T>(json.AsReal());
    } else if constexpr (std::same_as<T, std::string>) {
        value = json.IsNull() ? std::string() : json.AsText();
    } else if constexpr (std::same_as<T, Json>) {
        value = json;
    } else if constexpr (IsA<T, std::shared_ptr>) {
        value = json.IsNull()
                    ? nullptr
                    : std::make_shared<typename T::element_type>(FromJson<typename T::element_type>(json));
    } else if constexpr (IsA<T, std::optional>) {
        value = json.IsNull() ? T() : T(FromJson<typename T::value_type>(json));
    } else if constexpr (IsA<T, std::vector>) {
        value.clear();
        if (json.IsNull()) return;
        const Json::Array& items = json.AsArray();
        value.reserve(items.size());
        for (std::size_t i = 0; i < items.size(); ++i) {
            typename T::value_type item{};
            detail::ItemFromJson(items, i, item);
            value.push_back(std::move(item));
        }
    } else if constexpr (detail::IsStdArray<T>) {
        const Json::Array& items = json.AsArray();
        if (items.size() != value.size())
            throw JsonError("list of another length than " + std::to_string(value.size()));
        for (std::size_t i = 0; i < items.size(); ++i) detail::ItemFromJson(items, i, value[i]);
    } else {
        json.AsObject();
        detail::MemberReader reader{json};
        value.Members(reader);
    }
}

}  // namespace engine
