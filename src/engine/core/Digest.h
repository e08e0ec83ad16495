// Fingerprints of bytes.
#pragma once
#include <string>
#include <string_view>

namespace engine {

std::string Sha256(std::string_view bytes);  // 64 hexadecimal digits in small letters

}  // namespace engine
