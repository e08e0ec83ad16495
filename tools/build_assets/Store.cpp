#include "Store.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <system_error>

#include "Recipe.h"

namespace fs = std::filesystem;

namespace {

constexpr std::string_view Unfinished = "making-";

struct TemporaryFolder {
    explicit TemporaryFolder(std::string pattern) {
        if (!mkdtemp(pattern.data())) throw std::system_error(errno, std::generic_category(), pattern);
        path = pattern;
    }
    ~TemporaryFolder() {
        std::error_code error;
        fs::remove_all(path, error);
    }
    fs::path path;
};

}  // namespace

Store::Store() {
    const auto variable = [](const char* name) {
        const char* value = std::getenv(name);
        return fs::path(value ? value : "");
    };
    if (const fs::path given = variable("ZANTOR_ASSET_CACHE"); !given.empty())
        folder_ = given;
    else if (const fs::path caches = variable("XDG_CACHE_HOME"); !caches.empty())
        folder_ = caches / "zantor-assets";
    else if (const fs::path home = variable("HOME"); !home.empty())
        folder_ = home / ".cache/zantor-assets";
    std::error_code error;
    fs::create_directories(folder_, error);
    if (folder_.empty() || error || access(folder_.c_str(), W_OK) != 0) {
        folder_ = fs::temp_directory_path() / ("zantor-assets-" + std::to_string(getuid()));
        fs::create_directories(folder_);
    }
    lock_ = open(folder_.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    flock(lock_, LOCK_SH);
}

Store::~Store() {
    close(lock_);
}

bool Store::Has(const std::string& name) const {
    const fs::path file = PathOf(name);
    std::error_code error;
    if (fs::file_size(file, error) == 0 || error) return false;  // an empty one was lost in a crash
    fs::last_write_time(file, fs::file_time_type::clock::now(), error);
    return true;
}

void Store::Make(const std::string& name, const std::function<void(const fs::path&)>& make) const {
    const TemporaryFolder place(PathOf(std::string(Unfinished) + "XXXXXX"));
    make(place.path / name);
    Finish(place.path / name, PathOf(name));
}

void Store::RemoveUnused() const {
    // Another build may want what is old, and is still at what is unfinished.
    if (flock(lock_, LOCK_EX | LOCK_NB) != 0) return;
    const auto oldest = fs::file_time_type::clock::now() - std::chrono::days(30);
    std::error_code error;
    for (auto& file : fs::directory_iterator(folder_, error)) {
        const std::string name = file.path().stem();
        // Whoever names a folder for the store may keep other things there, too.
        const bool isBuilt = name.size() == KeyOf({}).size();
        if (name.starts_with(Unfinished))
            fs::remove_all(file, error);
        else if (isBuilt && file.last_write_time(error) < oldest && !error)
            fs::remove(file, error);
    }
}

void Finish(const fs::path& unfinished, const fs::path& file) {
    const int handle = open(unfinished.c_str(), O_RDONLY | O_CLOEXEC);
    const int error = handle < 0 || fsync(handle) != 0 ? errno : 0;
    close(handle);
    if (error) throw std::system_error(error, std::generic_category(), unfinished);
    fs::rename(unfinished, file);
}
