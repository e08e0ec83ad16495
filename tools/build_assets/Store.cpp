#include "Store.h"

#include <unistd.h>

#include <chrono>
#include <cstdlib>

namespace fs = std::filesystem;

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
}

bool Store::Has(const std::string& name) const {
    std::error_code error;
    fs::last_write_time(PathOf(name), fs::file_time_type::clock::now(), error);
    return !error;
}

fs::path Store::Unfinished(const std::string& name) const {
    return folder_ / ("unfinished-" + std::to_string(getpid()) + "-" + name);
}

void Store::RemoveUnused() const {
    const auto oldest = fs::file_time_type::clock::now() - std::chrono::days(30);
    std::error_code error;
    for (auto& file : fs::directory_iterator(folder_, error))
        if (file.last_write_time(error) < oldest && !error) fs::remove(file, error);
}
