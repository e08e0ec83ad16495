#include "protocol/Messages.h"

#include <google/protobuf/descriptor.h>
#include <google/protobuf/unknown_field_set.h>

#include <algorithm>
#include <array>
#include <cctype>
#include <numeric>
#include <tuple>
#include <vector>

namespace Zantor::Protocol {
namespace {

using google::protobuf::EnumDescriptor;
using google::protobuf::EnumValueDescriptor;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using google::protobuf::Reflection;
using google::protobuf::UnknownField;
using google::protobuf::UnknownFieldSet;

// The schemas declare the texts that devices send as bytes. These are the ones a person can read.
bool IsText(const FieldDescriptor* field) {
    static constexpr std::array names{"name", "model", "mac", "station_name", "normal_name"};
    if (field->type() == FieldDescriptor::TYPE_STRING) return true;
    for (const char* name : names)
        if (field->name() == name) return true;
    return false;
}

// The length of the valid UTF-8 character at the start, or 0.
std::size_t CharacterLength(std::string_view text) {
    auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
    std::size_t length = byte(0) < 0x80   ? 1
                         : byte(0) < 0xC2 ? 0
                         : byte(0) < 0xE0 ? 2
                         : byte(0) < 0xF0 ? 3
                         : byte(0) < 0xF5 ? 4
                                          : 0;
    if (length == 0 || length > text.size()) return 0;
    for (std::size_t i = 1; i < length; ++i)
        if ((byte(i) & 0xC0) != 0x80) return 0;
    bool overlong = (byte(0) == 0xE0 && byte(1) < 0xA0) || (byte(0) == 0xF0 && byte(1) < 0x90);
    bool outside = (byte(0) == 0xED && byte(1) >= 0xA0) || (byte(0) == 0xF4 && byte(1) >= 0x90);
    return overlong || outside ? 0 : length;
}

void WriteText(std::string& out, std::string_view text) {
    static constexpr char hex[] = "0123456789abcdef";
    out += '"';
    while (!text.empty()) {
        std::size_t length = CharacterLength(text);
        char c = text[0];
        if (length == 0) {
            out += "\uFFFD";
            length = 1;
        } else if (c == '"' || c == '\\') {
            out += {'\\', c};
        } else if (static_cast<unsigned char>(c) < 0x20) {
            out += {'\\', 'u', '0', '0', hex[c >> 4], hex[c & 15]};
        } else {
            out += text.substr(0, length);
        }
        text.remove_prefix(length);
    }
    out += '"';
}

void WriteBase64(std::string& out, std::string_view bytes) {
    static constexpr char digits[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    out += '"';
    for (std::size_t i = 0; i < bytes.size(); i += 3) {
        unsigned group = 0;
        for (std::size_t k = 0; k < 3; ++k)
            group = group << 8 | (i + k < bytes.size() ? static_cast<unsigned char>(bytes[i + k]) : 0);
        for (std::size_t k = 0; k < 4; ++k)
            out += i + k <= bytes.size() ? digits[group >> (18 - 6 * k) & 63] : '=';
    }
    out += '"';
}

void WriteMessage(std::string& out, const Message& message);

// One value of a field: the field's own, or the element of a repeated one.
void WriteValue(std::string& out, const Message& message, const FieldDescriptor* field, int index) {
    const Reflection* reflection = message.GetReflection();
    auto read = [&](auto single, auto repeated) {
        return field->is_repeated() ? (reflection->*repeated)(message, field, index)
                                    : (reflection->*single)(message, field);
    };
    switch (field->cpp_type()) {
        case FieldDescriptor::CPPTYPE_INT32:
            out += std::to_string(read(&Reflection::GetInt32, &Reflection::GetRepeatedInt32));
            break;
        case FieldDescriptor::CPPTYPE_UINT32:
            out += std::to_string(read(&Reflection::GetUInt32, &Reflection::GetRepeatedUInt32));
            break;
        case FieldDescriptor::CPPTYPE_BOOL:
            out += read(&Reflection::GetBool, &Reflection::GetRepeatedBool) ? "true" : "false";
            break;
        case FieldDescriptor::CPPTYPE_ENUM: {
            int number = read(&Reflection::GetEnumValue, &Reflection::GetRepeatedEnumValue);
            const EnumValueDescriptor* value = field->enum_type()->FindValueByNumber(number);
            out += value ? '"' + value->name() + '"' : std::to_string(number);
            break;
        }
        case FieldDescriptor::CPPTYPE_STRING: {
            std::string bytes = read(&Reflection::GetString, &Reflection::GetRepeatedString);
            IsText(field) ? WriteText(out, bytes) : WriteBase64(out, bytes);
            break;
        }
        case FieldDescriptor::CPPTYPE_MESSAGE:
            WriteMessage(out, field->is_repeated() ? reflection->GetRepeatedMessage(message, field, index)
                                                   : reflection->GetMessage(message, field));
            break;
        default:
            out += "null";  // no other kind of field occurs in the schemas
    }
}

void WriteMessage(std::string& out, const Message& message) {
    std::vector<const FieldDescriptor*> fields;
    message.GetReflection()->ListFields(message, &fields);
    out += "{ ";
    for (const FieldDescriptor* field : fields) {
        if (field != fields.front()) out += ", ";
        out += '"' + field->json_name() + "\": ";
        if (!field->is_repeated()) {
            WriteValue(out, message, field, -1);
            continue;
        }
        out += "[ ";
        for (int i = 0; i < message.GetReflection()->FieldSize(message, field); ++i) {
            if (i > 0) out += ", ";
            WriteValue(out, message, field, i);
        }
        out += " ]";
    }
    out += fields.empty() ? "}" : " }";
}

void SortByNumber(UnknownFieldSet& fields) {
    std::vector<int> order(static_cast<std::size_t>(fields.field_count()));
    std::iota(order.begin(), order.end(), 0);
    std::ranges::sort(order, {},
                      [&](int i) { return std::tuple(fields.field(i).number(), fields.field(i).type(), i); });
    UnknownFieldSet sorted;
    for (int i : order) {
        sorted.AddField(fields.field(i));
        UnknownField* added = sorted.mutable_field(sorted.field_count() - 1);
        if (added->type() == UnknownField::TYPE_GROUP) SortByNumber(*added->mutable_group());
    }
    fields.Swap(&sorted);
}

// Forgets which optional numbers are present with 0, and in which order unknown fields came.
void Normalise(Message& message) {
    const Reflection* reflection = message.GetReflection();
    SortByNumber(*reflection->MutableUnknownFields(&message));
    std::vector<const FieldDescriptor*> fields;
    reflection->ListFields(message, &fields);
    for (const FieldDescriptor* field : fields) {
        if (field->cpp_type() == FieldDescriptor::CPPTYPE_MESSAGE) {
            if (!field->is_repeated()) Normalise(*reflection->MutableMessage(&message, field));
            for (int i = 0; field->is_repeated() && i < reflection->FieldSize(message, field); ++i)
                Normalise(*reflection->MutableRepeatedMessage(&message, field, i));
        } else if (field->has_optional_keyword()) {
            std::string value;
            WriteValue(value, message, field, -1);
            bool zero = field->cpp_type() == FieldDescriptor::CPPTYPE_ENUM
                            ? reflection->GetEnumValue(message, field) == 0
                            : value == "0";
            if (zero) reflection->ClearField(&message, field);
        }
    }
}

// The same bytes for all messages that say the same.
std::string Substance(const Message& message) {
    const std::unique_ptr<Message> copy(message.New());
    copy->CopyFrom(message);
    Normalise(*copy);
    return copy->SerializeAsString();
}

}  // namespace

std::string ToText(const Message& message) {
    std::string out;
    WriteMessage(out, message);
    return out;
}

bool Equal(const Message& a, const Message& b) {
    return a.GetDescriptor() == b.GetDescriptor() && Substance(a) == Substance(b);
}

std::size_t Hash(const Message& message) {
    return std::hash<std::string>()(Substance(message));
}

std::string detail::ValueName(const EnumDescriptor* type, int number) {
    const EnumValueDescriptor* value = type->FindValueByNumber(number);
    if (!value) return std::to_string(number);

    // The type's name goes when the value's begins with it: LED_INDICATION_FIND of LedIndication.
    std::string_view name = value->name();
    std::size_t at = 0, matched = 0;
    while (at < name.size() && matched < type->name().size()) {
        if (name[at] == '_') {
            ++at;
            continue;
        }
        if (std::tolower(name[at]) != std::tolower(type->name()[matched])) break;
        ++at, ++matched;
    }
    while (at < name.size() && name[at] == '_') ++at;
    if (matched == type->name().size() && at < name.size()) name.remove_prefix(at);

    std::string out;
    bool wordBegins = true;
    for (char c : name) {
        if (c != '_') out += static_cast<char>(wordBegins ? std::toupper(c) : std::tolower(c));
        wordBegins = !std::isalpha(c);
    }
    return out;
}

}  // namespace Zantor::Protocol
