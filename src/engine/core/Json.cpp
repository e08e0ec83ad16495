#include "engine/core/Json.h"

#include <charconv>
#include <cmath>
#include <nlohmann/json.hpp>

namespace engine {
namespace {

// Deeper nesting is no honest file, and would end the process on its stack.
constexpr std::size_t DeepestLevel = 500;

const char* const TypeNames[] = {"null",   "a bool", "an integer", "a real number",
                                 "a text", "a list", "an object"};

// Builds the tree while the library reads. The last of the open containers takes the next value; a container
// is the last element of its parent as long as it is open, so its address holds.
class TreeBuilder : public nlohmann::json_sax<nlohmann::json> {
public:
    Json root;

    bool null() override { return Add(Json()); }
    bool boolean(bool value) override { return Add(value); }
    bool number_integer(std::int64_t value) override { return Add(value); }
    bool number_unsigned(std::uint64_t value) override {
        return std::in_range<std::int64_t>(value) ? Add(value) : Add(static_cast<double>(value));
    }
    bool number_float(double value, const std::string&) override { return Add(value); }
    bool string(std::string& value) override { return Add(std::move(value)); }
    bool binary(nlohmann::json::binary_t&) override { return false; }
    bool start_object(std::size_t) override { return Open(Json::Object()); }
    bool start_array(std::size_t) override { return Open(Json::Array()); }
    bool end_object() override { return Close(); }
    bool end_array() override { return Close(); }
    bool key(std::string& name) override {
        slot_ = &open_.back()->AsObject()[name];
        return true;
    }
    bool parse_error(std::size_t position, const std::string&,
                     const nlohmann::detail::exception& error) override {
        throw JsonError(error.what());
    }

private:
    Json& Place(Json value) {
        if (open_.empty()) return root = std::move(value);
        if (open_.back()->Is(Json::Type::Object)) return *slot_ = std::move(value);
        return open_.back()->AsArray().emplace_back(std::move(value));
    }
    bool Add(Json value) {
        Place(std::move(value));
        return true;
    }
    bool Open(Json container) {
        if (open_.size() == DeepestLevel) throw JsonError("nested too deeply");
        open_.push_back(&Place(std::move(container)));
        return true;
    }
    bool Close() {
        open_.pop_back();
        return true;
    }

    std::vector<Json*> open_;
    Json* slot_ = nullptr;  // the member whose name was read last
};

class Writer {
public:
    explicit Writer(bool indented) : indented_(indented) {}
    std::string text;

    void Write(const Json& json) {
        switch (json.GetType()) {
            case Json::Type::Null:
                text += "null";
                break;
            case Json::Type::Bool:
                text += json.AsBool() ? "true" : "false";
                break;
            case Json::Type::Integer:
                text += std::to_string(json.AsInteger());
                break;
            case Json::Type::Real:
                WriteReal(json.AsReal());
                break;
            case Json::Type::Text:
                WriteText(json.AsText());
                break;
            case Json::Type::Array:
                WriteList('[', json.AsArray(), ']', [this](const Json& item) { Write(item); });
                break;
            case Json::Type::Object:
                WriteList('{', json.AsObject(), '}', [this](const Json::Object::value_type& member) {
                    WriteText(member.first);
                    text += indented_ ? ": " : ":";
                    Write(member.second);
                });
                break;
        }
    }

private:
    void WriteReal(double value) {
        if (!std::isfinite(value)) throw JsonError("a number that is infinite or none cannot be written");
        char digits[32];
        const std::string_view written(digits,
                                       std::to_chars(digits, digits + sizeof digits, value).ptr - digits);
        text += written;
        if (written.find_first_of(".e") == written.npos) text += ".0";
    }

    void WriteText(const std::string& value) {
        const bool plain = std::all_of(value.begin(), value.end(),
                                       [](char c) { return c >= ' ' && c < 127 && c != '"' && c != '\\'; });
        if (plain) {
            text += '"';
            text += value;
            text += '"';
        } else {
            // Device names may hold broken UTF-8, which no reader would take.
            text += nlohmann::json(value).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
        }
    }

    template <class List, class WriteItem>
    void WriteList(char open, const List& list, char close, WriteItem writeItem) {
        text += open;
        ++level_;
        bool first = true;
        for (const auto& item : list) {
            if (!first) text += ',';
            first = false;
            BreakLine();
            writeItem(item);
        }
        --level_;
        if (!first) BreakLine();
        text += close;
    }

    void BreakLine() {
        if (indented_) text.append(1, '\n').append(2 * level_, ' ');
    }

    bool indented_;
    std::size_t level_ = 0;
};

template <class Wanted, class Value>
auto& Get(Value& value, Json::Type wanted) {
    if (auto* found = std::get_if<Wanted>(&value)) return *found;
    throw JsonError(std::string("expected ") + TypeNames[static_cast<int>(wanted)] + ", found " +
                    TypeNames[value.index()]);
}

}  // namespace

JsonError::JsonError(std::string what, std::string place)
    : std::runtime_error(place.empty() ? what : place + ": " + what),
      what_(std::move(what)),
      place_(std::move(place)) {}

JsonError JsonError::Inside(std::string_view member) const {
    const bool point = !place_.empty() && place_[0] != '[';
    return JsonError(what_, std::string(member) + (point ? "." : "") + place_);
}

Json Json::Parse(std::string_view text) {
    TreeBuilder builder;
    nlohmann::json::sax_parse(text.begin(), text.end(), &builder);
    return std::move(builder.root);
}

std::string Json::Write(bool indented) const {
    Writer writer(indented);
    writer.Write(*this);
    return std::move(writer.text);
}

Json::Json(float value) : value_(static_cast<double>(value)) {
    if (!std::isfinite(value)) return;
    char digits[32];
    const char* end = std::to_chars(digits, digits + sizeof digits, value).ptr;
    std::from_chars(digits, end, std::get<double>(value_));
}

bool Json::AsBool() const {
    return Get<bool>(value_, Type::Bool);
}
std::int64_t Json::AsInteger() const {
    return Get<std::int64_t>(value_, Type::Integer);
}
double Json::AsReal() const {
    return Is(Type::Integer) ? static_cast<double>(AsInteger()) : Get<double>(value_, Type::Real);
}
const std::string& Json::AsText() const {
    return Get<std::string>(value_, Type::Text);
}
const Json::Array& Json::AsArray() const {
    return Get<Array>(value_, Type::Array);
}
Json::Array& Json::AsArray() {
    return Get<Array>(value_, Type::Array);
}
const Json::Object& Json::AsObject() const {
    return Get<Object>(value_, Type::Object);
}
Json::Object& Json::AsObject() {
    return Get<Object>(value_, Type::Object);
}

const Json* Json::Find(std::string_view key) const {
    return Is(Type::Object) ? AsObject().Find(key) : nullptr;
}
const Json& Json::operator[](std::string_view key) const {
    if (const Json* member = AsObject().Find(key)) return *member;
    throw JsonError("missing", std::string(key));
}
Json& Json::operator[](std::string_view key) {
    if (IsNull()) value_ = Object();
    return AsObject()[key];
}

}  // namespace engine
