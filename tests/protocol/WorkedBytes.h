// A message beside the bytes it must become, and must be read from.
#pragma once
#include <google/protobuf/message.h>

#include <memory>
#include <string>

#include "protocol/Messages.h"

// Turns bytes into spaced hex and back, and pairs a message with the hex that it must become, so
// that tables of such pairs can feed one parameterized test. FromHex steps three characters at a
// time, two digits and a separator; an empty text gives no bytes.
inline std::string FromHex(std::string_view hex) {
    std::string bytes;
    for (std::size_t i = 0; i + 1 < hex.size(); i += 3)
        bytes += static_cast<char>(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16));
    return bytes;
}

inline std::string ToHex(std::string_view bytes) {
    static constexpr char digits[] = "0123456789ABCDEF";
    std::string hex;
    // Unsigned, or a byte such as E4 would be negative and index outside the digits.
    for (unsigned char byte : bytes) {
        if (!hex.empty()) hex += ' ';
        hex += {digits[byte >> 4], digits[byte & 15]};
    }
    return hex;
}

template <class M>
M Parse(std::string_view hex) {
    M message;
    EXPECT_TRUE(message.ParseFromString(FromHex(hex))) << hex;
    return message;
}

template <class M>
M Make(void (*fill)(M&)) {
    M message;
    fill(message);
    return message;
}

struct WorkedBytes {
    template <class M>
    WorkedBytes(const char* what, const M& message, const char* hex)
        : what(what), message(std::make_shared<M>(message)), hex(hex) {}

    const char* what;
    // Held by its base class, so that one table can mix message types; copies of a row share it.
    std::shared_ptr<google::protobuf::Message> message;
    const char* hex;

    friend void PrintTo(const WorkedBytes& worked, std::ostream* out) {
        *out << worked.what << ' ' << Zantor::Protocol::ToText(*worked.message);
    }
};

inline std::string WorkedBytesName(const testing::TestParamInfo<WorkedBytes>& info) {
    // Test names allow no spaces: "id 0 is not written" becomes Id0IsNotWritten.
    std::string name;
    bool upper = true;
    for (const char* c = info.param.what; *c; ++c) {
        if (std::isalnum(static_cast<unsigned char>(*c)))
            name += static_cast<char>(upper ? std::toupper(*c) : *c);
        upper = !std::isalnum(static_cast<unsigned char>(*c));
    }
    return name;
}

class WorkedBytesTest : public testing::TestWithParam<WorkedBytes> {};
