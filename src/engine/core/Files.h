// Files, read and written whole. Paths below MemoryFolder live in memory, which tests and long matches use;
// all others are on disk. What fails throws FileError. Any thread may call.
#pragma once
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Date.h"

namespace engine {

struct FileError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class Files {
public:
    static constexpr const char* MemoryFolder = "memory:/files";

    static bool Exists(const std::string& path);  // a file, not a folder
    static std::string Read(const std::string& path);
    static Date LastWriteTime(const std::string& path);

    // Folders that are missing are made.
    static void Write(const std::string& path, std::string_view text);
    static void Append(const std::string& path, std::string_view text);

    static bool Delete(const std::string& path);                         // false when there was none
    static void Rename(const std::string& from, const std::string& to);  // replaces what is there

    // Writes by way of a temporary file (path + ".tmp"): whoever reads finds the old content or the new one.
    static void WriteWhole(const std::string& path, std::string_view text);

    // The same, and it waits for the disk: after a power cut, too, the path holds the old content or the new
    // one. The old one becomes the backup, or is dropped without a backup path.
    static void WriteDurably(const std::string& path, std::string_view text, const std::string& backup = {});

    static bool FolderExists(const std::string& path);
    static void CreateFolder(const std::string& path);
    static std::vector<std::string> List(const std::string& folder);  // names of its files, sorted

    // For tests: the memory behaves as a full disk, on which a write leaves half a file and throws.
    static void SetMemoryFull(bool full);
    static void ClearMemory();
};

// The folder and the name, with one slash between them.
std::string JoinPath(std::string_view folder, std::string_view name);

}  // namespace engine
