// What Files needs of a place that holds files. Files.h says what each call does.
#pragma once
#include "engine/core/Files.h"

namespace engine {

class FileSystem {
public:
    virtual ~FileSystem() = default;
    virtual bool Exists(const std::string& path) = 0;
    virtual std::string Read(const std::string& path) = 0;
    virtual Date LastWriteTime(const std::string& path) = 0;
    virtual void Write(const std::string& path, std::string_view text, bool append) = 0;
    virtual bool Delete(const std::string& path) = 0;
    virtual void Rename(const std::string& from, const std::string& to) = 0;
    // Puts the new file in the target's place in one step, and returns once that outlasts a power cut. The
    // old content, if there is any, becomes the backup, or is dropped without a backup path. At every moment
    // the target is there, either old or new.
    virtual void Replace(const std::string& newFile, const std::string& target,
                         const std::string& backup) = 0;
    virtual bool FolderExists(const std::string& path) = 0;
    virtual void CreateFolder(const std::string& path) = 0;
    virtual std::vector<std::string> List(const std::string& folder) = 0;
};

class DiskFileSystem : public FileSystem {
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
};

}  // namespace engine
