// The colours of the look, by name: ink, cream, gold, frog ... Texts, templates and code name them alike.
#pragma once
#include <optional>
#include <string_view>

#include "engine/core/Vectors.h"

namespace engine {

class Palette {
public:
    // None for a name that the look doesn't have.
    static std::optional<Color> Find(std::string_view name);

    // "#FFC835", "#FFC83580" or a name, then perhaps a blank and the opacity: "night 0.62".
    static std::optional<Color> Parse(std::string_view text);
};

}  // namespace engine
