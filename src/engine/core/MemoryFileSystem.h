// Files that live as long as the process, with the times of the app's clock.
#pragma once
#include <map>
#include <mutex>
#include <set>

#include "engine/core/FileSystem.h"

namespace engine {

// A FileSystem without a disk, which can also play a full one; its methods may be called from
// several threads.
class MemoryFileSystem : public FileSystem {
public:
    bool Exists(const std::string& path) override;
    std::string Read(const std::string& path) override;
    Date LastWriteTime(const std::string& path) override;
    void Write(const std::string& path, std::string_view text, bool append) override;
    bool Delete(const std::string& path) override;
    void Rename(const std::string& from, const std::string& to) override;
    void Replace(const std::string& newFile, const std::string& target, const std::string& backup) override;
    bool FolderExists(const std::string& path) override;
    void CreateFolder(const std::string& path) override;
    std::vector<std::string> List(const std::string& folder) override;

    // Affects Write alone: renaming and creating folders still work. Stays on until switched off
    // or until Clear.
    void SetFull(bool full);
    void Clear();

private:
    struct File {
        std::string text;
        Date written;
    };
    File& Get(const std::string& path);

    std::recursive_mutex mutex_;
    // Sorted by path, so that the files below one folder stand side by side.
    std::map<std::string, File> files_;
    // Holds what CreateFolder was given; folders implied by file paths are not entered here.
    std::set<std::string> folders_;
    bool full_ = false;
};

}  // namespace engine
