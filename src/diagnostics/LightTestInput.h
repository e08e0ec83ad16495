// What is typed into the light test.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/Vectors.h"

namespace Zantor {

struct LightTestInput {
    static int Number(const std::string& text, const std::string& name);  // throws for what isn't whole

    // Blanks around it and leading # don't count; of exactly so many digits.
    static std::optional<std::uint32_t> Hex(std::string_view text, std::size_t digits);
    // Three or six digits, or four or eight with the opacity last.
    static std::optional<engine::Color> ParseColor(std::string_view text);
};

}  // namespace Zantor
