#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <filesystem>

#include "engine/core/FileSystem.h"

namespace engine {
namespace {

[[noreturn]] void Fail(const std::string& path, int error = errno) {
    throw FileError(path + ": " + std::strerror(error));
}

// An open file that closes itself.
class Descriptor {
public:
    Descriptor(const std::string& path, int flags)
        : path_(path), number_(open(path.c_str(), flags | O_CLOEXEC, 0644)) {
        if (number_ < 0) Fail(path);
    }
    ~Descriptor() { close(number_); }
    Descriptor(const Descriptor&) = delete;
    Descriptor& operator=(const Descriptor&) = delete;

    void Write(std::string_view text) {
        while (!text.empty()) {
            const ssize_t written = write(number_, text.data(), text.size());
            if (written < 0 && errno != EINTR) Fail(path_);
            if (written > 0) text.remove_prefix(static_cast<std::size_t>(written));
        }
    }
    std::string Read() {
        struct stat status;
        if (fstat(number_, &status) != 0) Fail(path_);
        // Who reads it may keep it, so it takes no more than it needs. The byte too many shows the end; a
        // pipe has no size, and a log may grow.
        std::string text(static_cast<std::size_t>(status.st_size) + 1, '\0');
        std::size_t size = 0;
        while (const ssize_t got = read(number_, &text[size], text.size() - size)) {
            if (got < 0 && errno != EINTR) Fail(path_);
            if (got > 0) size += static_cast<std::size_t>(got);
            if (size == text.size()) text.resize(size * 2);
        }
        text.resize(size);
        return text;
    }
    void Sync() {
        if (fsync(number_) != 0) Fail(path_);
    }

private:
    std::string path_;
    int number_;
};

std::string FolderOf(const std::string& path) {
    const std::string folder = std::filesystem::path(path).parent_path().string();
    return folder.empty() ? "." : folder;
}

}  // namespace

bool DiskFileSystem::Exists(const std::string& path) {
    std::error_code error;
    return std::filesystem::is_regular_file(path, error);
}

std::string DiskFileSystem::Read(const std::string& path) {
    return Descriptor(path, O_RDONLY).Read();
}

Date DiskFileSystem::LastWriteTime(const std::string& path) {
    struct stat status;
    if (stat(path.c_str(), &status) != 0) Fail(path);
    return {status.st_mtim.tv_sec * 10'000'000 + status.st_mtim.tv_nsec / 100, std::nullopt};
}

void DiskFileSystem::Write(const std::string& path, std::string_view text, bool append) {
    CreateFolder(FolderOf(path));
    Descriptor(path, O_WRONLY | O_CREAT | (append ? O_APPEND : O_TRUNC)).Write(text);
}

bool DiskFileSystem::Delete(const std::string& path) {
    if (unlink(path.c_str()) == 0) return true;
    if (errno != ENOENT) Fail(path);
    return false;
}

void DiskFileSystem::Rename(const std::string& from, const std::string& to) {
    if (rename(from.c_str(), to.c_str()) != 0) Fail(from);
}

void DiskFileSystem::Replace(const std::string& newFile, const std::string& target,
                             const std::string& backup) {
    Descriptor(newFile, O_RDONLY).Sync();
    if (!backup.empty() && Exists(target)) {
        // The old content gets a second name first, so that neither target nor backup is ever missing.
        const std::string second = backup + ".new";
        Delete(second);
        if (link(target.c_str(), second.c_str()) != 0) {
            Write(second, Read(target), false);  // this disk has no second names
            Descriptor(second, O_RDONLY).Sync();
        }
        // The folder is synced once, below: whichever of the two moves a crash undoes, both files are whole.
        Rename(second, backup);
    }
    Rename(newFile, target);
    // A name is safe only once its folder is.
    Descriptor(FolderOf(target), O_RDONLY | O_DIRECTORY).Sync();
}

bool DiskFileSystem::FolderExists(const std::string& path) {
    std::error_code error;
    return std::filesystem::is_directory(path, error);
}

void DiskFileSystem::CreateFolder(const std::string& path) {
    std::error_code error;
    std::filesystem::create_directories(path, error);
    if (error) Fail(path, error.value());
}

std::vector<std::string> DiskFileSystem::List(const std::string& folder) {
    std::vector<std::string> names;
    std::error_code error;
    for (std::filesystem::directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error))
        if (Exists(entry->path().string())) names.push_back(entry->path().filename().string());
    if (error) Fail(folder, error.value());
    std::sort(names.begin(), names.end());
    return names;
}

}  // namespace engine
