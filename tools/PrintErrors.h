// What the tools that draw and play print of the engine's log.
#pragma once
#include <iostream>

#include "engine/core/Log.h"

namespace Zantor {

// Only errors, such as a picture that can't be written.
inline void PrintErrors() {
    engine::Log::SetConsole(false);
    engine::Log::AddListener([](const engine::LogLine& line) {
        if (line.type >= engine::LogType::Error) std::cerr << line.text << '\n';
    });
}

}  // namespace Zantor
