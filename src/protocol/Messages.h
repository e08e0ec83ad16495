// What logs and comparisons need of any message of the two schemas, beyond what the generated classes do.
#pragma once
#include <google/protobuf/generated_enum_reflection.h>
#include <google/protobuf/message.h>

#include <string>

namespace Zantor::Protocol {

// The message on one line as JSON: fields at their default left out, enumeration values by their schema
// names.
std::string ToText(const google::protobuf::Message& message);

// Whether two messages say the same. An absent optional number equals one that is present and 0; an absent
// sub-message equals no present one; fields that the schema doesn't know count too.
bool Equal(const google::protobuf::Message& a, const google::protobuf::Message& b);
std::size_t Hash(const google::protobuf::Message& message);  // the same for equal messages

namespace detail {
std::string ValueName(const google::protobuf::EnumDescriptor* type, int number);
}

// An enumeration's value as logs and messages to the player write it: ERROR_UNSUPPORTED is
// "ErrorUnsupported", LED_INDICATION_FIND "Find". A number without a name gives its digits.
template <class Enum>
    requires google::protobuf::is_proto_enum<Enum>::value
std::string ValueName(Enum value) {
    return detail::ValueName(google::protobuf::GetEnumDescriptor<Enum>(), value);
}

}  // namespace Zantor::Protocol
