// A version of two to four numbers. They are compared in turn; an absent one sorts below 0.
#pragma once
#include <compare>
#include <optional>
#include <string>
#include <string_view>

namespace Zantor {

struct Version {
    int Major = 0, Minor = 0, Build = -1, Revision = -1;

    auto operator<=>(const Version&) const = default;

    // Digits and points alone. Leading zeros pass: compare with ToText where the text has to be exact.
    static std::optional<Version> Parse(std::string_view text);
    std::string ToText() const;
};

inline std::string TextOf(const std::optional<Version>& version) {  // empty for none
    return version ? version->ToText() : "";
}

}  // namespace Zantor
