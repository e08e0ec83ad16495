#include "engine/core/Files.h"

#include "engine/core/MemoryFileSystem.h"
#include "engine/core/Reset.h"

namespace engine {
namespace {

MemoryFileSystem& Memory() {
    static MemoryFileSystem memory;
    return memory;
}

FileSystem& Holding(const std::string& path) {
    static DiskFileSystem disk;
    if (path.starts_with("memory:")) return Memory();
    return disk;
}

const bool clearedAtReset = Reset::Also(Files::ClearMemory);

}  // namespace

bool Files::Exists(const std::string& path) {
    return Holding(path).Exists(path);
}
std::string Files::Read(const std::string& path) {
    return Holding(path).Read(path);
}
Date Files::LastWriteTime(const std::string& path) {
    return Holding(path).LastWriteTime(path);
}
void Files::Write(const std::string& path, std::string_view text) {
    Holding(path).Write(path, text, false);
}
void Files::Append(const std::string& path, std::string_view text) {
    Holding(path).Write(path, text, true);
}
bool Files::Delete(const std::string& path) {
    return Holding(path).Delete(path);
}
void Files::Rename(const std::string& from, const std::string& to) {
    Holding(from).Rename(from, to);
}

void Files::WriteWhole(const std::string& path, std::string_view text) {
    const std::string temporary = path + ".tmp";
    Write(temporary, text);
    Rename(temporary, path);
}

void Files::WriteDurably(const std::string& path, std::string_view text, const std::string& backup) {
    const std::string temporary = path + ".tmp";
    Write(temporary, text);
    Holding(path).Replace(temporary, path, backup);
}

bool Files::FolderExists(const std::string& path) {
    return Holding(path).FolderExists(path);
}
void Files::CreateFolder(const std::string& path) {
    Holding(path).CreateFolder(path);
}
std::vector<std::string> Files::List(const std::string& folder) {
    return Holding(folder).List(folder);
}

void Files::SetMemoryFull(bool full) {
    Memory().SetFull(full);
}
void Files::ClearMemory() {
    Memory().Clear();
}

std::string JoinPath(std::string_view folder, std::string_view name) {
    std::string path(folder);
    if (!path.empty() && path.back() != '/') path += '/';
    return path += name;
}

}  // namespace engine
