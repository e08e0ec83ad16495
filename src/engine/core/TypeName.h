#pragma once
#include <string>
#include <typeinfo>

namespace engine {

// A class's name as it is written, without its namespace.
std::string TypeName(const std::type_info& type);

}  // namespace engine
