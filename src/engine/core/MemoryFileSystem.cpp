/*
 * Keeps files in a sorted map from full path to text and write time, and answers the file system
 * calls from it. A folder exists if it was created explicitly or if some file's path lies below
 * it. The public methods all take the same recursive mutex, so Replace and List can call other
 * public methods while holding it.
 */
#include "engine/core/MemoryFileSystem.h"

#include "engine/core/Clock.h"

namespace engine {

using Lock = std::lock_guard<std::recursive_mutex>;

// The caller must hold the mutex while it uses the reference.
MemoryFileSystem::File& MemoryFileSystem::Get(const std::string& path) {
    auto found = files_.find(path);
    if (found == files_.end()) throw FileError(path + ": No such file or directory");
    return found->second;
}

bool MemoryFileSystem::Exists(const std::string& path) {
    Lock lock(mutex_);
    return files_.contains(path);
}

std::string MemoryFileSystem::Read(const std::string& path) {
    Lock lock(mutex_);
    return Get(path).text;
}

Date MemoryFileSystem::LastWriteTime(const std::string& path) {
    Lock lock(mutex_);
    return Get(path).written;
}

void MemoryFileSystem::Write(const std::string& path, std::string_view text, bool append) {
    Lock lock(mutex_);
    File& file = files_[path];
    if (!append) file.text.clear();
    // When full, the first half is kept before the throw: of 10 bytes, 5 stay behind, as after a
    // write cut short.
    file.text += full_ ? text.substr(0, text.size() / 2) : text;
    file.written = Clock::UtcNow();
    if (full_) throw FileError(path + ": No space left on device");
}

bool MemoryFileSystem::Delete(const std::string& path) {
    Lock lock(mutex_);
    return files_.erase(path) > 0;
}

void MemoryFileSystem::Rename(const std::string& from, const std::string& to) {
    Lock lock(mutex_);
    // Looked up before anything changes, so a missing source throws and leaves the target as it
    // was.
    File file = Get(from);
    files_.erase(from);
    files_[to] = std::move(file);
}

void MemoryFileSystem::Replace(const std::string& newFile, const std::string& target,
                               const std::string& backup) {
    Lock lock(mutex_);
    // Must come before Rename, which overwrites the target.
    if (!backup.empty() && Exists(target)) files_[backup] = Get(target);
    Rename(newFile, target);
}

bool MemoryFileSystem::FolderExists(const std::string& path) {
    Lock lock(mutex_);
    // Keys are sorted, so if "a/b.txt" exists, the first key from "a/" on starts with "a/"; one
    // look is enough.
    const auto below = files_.lower_bound(path + "/");
    return folders_.contains(path) || (below != files_.end() && below->first.starts_with(path + "/"));
}

void MemoryFileSystem::CreateFolder(const std::string& path) {
    Lock lock(mutex_);
    folders_.insert(path);
}

std::vector<std::string> MemoryFileSystem::List(const std::string& folder) {
    Lock lock(mutex_);
    const std::string start = folder + "/";
    std::vector<std::string> names;
    for (auto at = files_.lower_bound(start); at != files_.end() && at->first.starts_with(start); ++at)
        if (at->first.find('/', start.size()) == std::string::npos)
            names.push_back(at->first.substr(start.size()));
    // A folder that holds just deeper files, such as "a/b/c.txt" for "a", gives an empty list
    // instead of throwing.
    if (names.empty() && !FolderExists(folder)) throw FileError(folder + ": No such file or directory");
    return names;
}

void MemoryFileSystem::SetFull(bool full) {
    Lock lock(mutex_);
    full_ = full;
}

void MemoryFileSystem::Clear() {
    Lock lock(mutex_);
    files_.clear();
    folders_.clear();
    full_ = false;
}

}  // namespace engine
