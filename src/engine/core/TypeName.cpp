#include "engine/core/TypeName.h"

#include <cxxabi.h>

#include <cstdlib>

namespace engine {

std::string TypeName(const std::type_info& type) {
    int status = 0;
    char* text = abi::__cxa_demangle(type.name(), nullptr, nullptr, &status);
    std::string name = status == 0 ? text : type.name();
    std::free(text);
    auto space = name.rfind("::");
    return space == std::string::npos ? name : name.substr(space + 2);
}

}  // namespace engine
