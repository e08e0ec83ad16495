// A text file of the catalogue, as it was written: tables, maps, plain texts.
#pragma once
#include <string>

namespace engine {

struct TextAsset {
    std::string text;
    std::string name;  // the file's, without its ending
};

}  // namespace engine
