// The head of a tool's source says how to use it. People see it when they ask with --help, and when the
// program can't make sense of what they typed.
#pragma once
#include <filesystem>
#include <fstream>
#include <iostream>
#include <string>

// Gives the exit code.
inline int SayHowToUse() {
    const auto program = std::filesystem::read_symlink("/proc/self/exe");  // build/PRESET/NAME
    const std::string name = program.filename();
    std::ifstream source(program.parent_path() / "../../tools" / (name + ".cpp"));
    for (std::string line; std::getline(source, line) && line.starts_with("//");)
        std::cerr << line.substr(line.starts_with("// ") ? 3 : 2) << '\n';
    return 2;
}
