// The asset build: turns what lies under assets/ into what the app's catalogue serves, and writes its index.
//
//     build_assets TREE       makes TREE/build/assets from TREE/assets
//
// The CMake target "assets" runs it in every build; README.md in src/engine/assets tells what becomes of
// what.
#include <fcntl.h>
#include <sys/file.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdio>
#include <fstream>
#include <iostream>
#include <map>
#include <mutex>
#include <set>
#include <stdexcept>
#include <thread>

#include "engine/assets/AssetIndex.h"
#include "engine/assets/PictureFile.h"
#include "Pages.h"
#include "Parallel.h"
#include "Recipe.h"
#include "Store.h"

namespace {

namespace fs = std::filesystem;
using engine::AssetEntry;
using engine::AssetKind;

// Which sources a recipe takes, by their ending.
const std::map<std::string, Recipe> recipes = {
    {".json", ServeText},        {".txt", ServeText},      {".xml", ServeTemplate}, {".svg", DrawPicture},
    {".font", BakeFont},         {".speech", ServeSpeech}, {".music", ServeMusic},  {".score", PlayScore},
    {".firmware", MakeFirmware}, {".scene", CutScene},     {".mp4", ServeVideo},
};

// What lies in these folders is only included by drawings; baked sounds belong to their texts and notes;
// other notes are for people. Editors put files of their own beside one that is open: ".till.svg.swp",
// "till.svg~", "#till.svg#".
bool IsSource(const fs::path& file) {
    const std::string name = file.filename();
    if (name.starts_with('.') || name.starts_with('#') || name.ends_with('~')) return false;
    const std::string folder = file.parent_path().filename();
    return folder != "frames" && folder != "parts" && file.extension() != ".ogg" && file.extension() != ".md";
}

std::atomic<bool> failed = false;

// What goes wrong with one asset is told, and the others are made all the same.
template <class Work>
bool Try(const fs::path& what, Work work) {
    try {
        work();
        return true;
    } catch (const std::exception& error) {
        static std::mutex mutex;
        std::lock_guard lock(mutex);
        std::cerr << what.string() << ": " << error.what() << std::endl;
        failed = true;
        return false;
    }
}

std::vector<Source> FindSources(const fs::path& tree) {
    std::vector<Source> sources;
    for (auto& item : fs::recursive_directory_iterator(tree / "assets")) {
        if (!item.is_regular_file() || !IsSource(item.path())) continue;
        const fs::path place = fs::relative(item.path(), tree / "assets");
        sources.push_back(
            {item.path(), "Assets/" + fs::path(place).replace_extension().string(), ReadFile(item)});
    }
    std::sort(sources.begin(), sources.end(), [](auto& a, auto& b) { return a.file < b.file; });
    return sources;
}

// What lies under assets/Resources/ ships with the app at addresses without folder and ending:
// "UIEffects/Glow".
std::string FinalAddress(const std::string& address) {
    static constexpr std::string_view Resources = "Assets/Resources/";
    if (!address.starts_with(Resources)) return address;
    return fs::path(address.substr(Resources.size())).replace_extension();
}

std::vector<Job> PlanJobs(const std::vector<Source>& sources) {
    std::vector<Job> jobs;
    std::set<std::string> addresses;
    for (const Source& source : sources)
        Try(source.file, [&] {
            auto recipe = recipes.find(source.file.extension());
            if (recipe == recipes.end()) throw std::runtime_error("no recipe takes this kind of file");
            for (Job& job : recipe->second(source, sources)) {
                job.entry.address = FinalAddress(job.entry.address);
                if (!addresses.insert(job.entry.address).second)
                    throw std::runtime_error("another source gives " + job.entry.address + ", too");
                jobs.push_back(std::move(job));
            }
        });
    return jobs;
}

// Makes what the store lacks, and names every entry's file. Jobs that fail are left out of the result.
std::vector<AssetEntry> RunJobs(const std::vector<Job>& jobs, const Store& store, int& made) {
    std::map<std::string, const Job*> missing;  // equal sources are made once
    for (const Job& job : jobs)
        if (job.make && !store.Has(job.key + job.ending)) missing.emplace(job.key, &job);
    std::vector<const Job*> list;
    for (auto& [key, job] : missing) list.push_back(job);
    made = static_cast<int>(list.size());
    InParallel(list, [&](const Job* job) {
        Try(job->entry.address, [&] { store.Make(job->key + job->ending, job->make); });
    });

    std::vector<AssetEntry> entries;
    for (const Job& job : jobs) {
        AssetEntry entry = job.entry;
        if (job.make) {
            entry.file = store.PathOf(job.key + job.ending);
            if (!fs::exists(entry.file)) continue;
        }
        entries.push_back(std::move(entry));
    }
    return entries;
}

void PutOnPages(std::vector<AssetEntry>& entries, const Store& store) {
    std::vector<AssetEntry*> small;
    for (AssetEntry& entry : entries) {
        if (entry.kind != AssetKind::Picture) continue;
        const auto picture = engine::PictureFile::Measure(entry.file);
        entry.picture.width = picture.width;
        entry.picture.height = picture.height;
        entry.picture.trimmed = picture.trimmed;
        if (LiesOnPage(entry)) small.push_back(&entry);
    }
    InParallel(LayOutPages(small), [&](const Page& page) {
        const std::string name = page.Key() + ".pix";
        Try("a page", [&] {
            if (!store.Has(name)) store.Make(name, [&](const fs::path& file) { page.Make(file); });
            for (AssetEntry* entry : page.entries) entry->file = store.PathOf(name);
        });
    });
}

void WriteWhole(const fs::path& file, const std::string& text) {
    const fs::path unfinished = file.string() + ".tmp";
    WriteFile(unfinished, text);
    Finish(unfinished, file);
}

// The built files come to lie beside the index: the app does not depend on the store.
void Publish(std::vector<AssetEntry>& entries, const Store& store, const fs::path& folder) {
    const std::string before = fs::exists(folder / "index.txt") ? ReadFile(folder / "index.txt") : "";
    std::set<std::string> names = {"index.txt", "stamp", "lock"};
    for (AssetEntry& entry : entries) {
        const fs::path file = entry.file;
        if (file.parent_path() != store.PathOf("").parent_path()) {
            entry.file = fs::relative(file, folder);
            continue;
        }
        entry.file = file.filename();
        if (!names.insert(entry.file).second) continue;
        const fs::path place = folder / entry.file;
        std::error_code error;
        if (fs::file_size(place, error) == fs::file_size(file)) continue;
        fs::remove(place, error);
        // On another file system, and of somebody else's file, there can only be a copy.
        fs::create_hard_link(file, place, error);
        if (error) WriteWhole(place, ReadFile(file));
    }
    WriteWhole(folder / "index.txt", WriteAssetIndex(entries));
    // An app that is running may still want what the last index named.
    for (auto& file : fs::directory_iterator(folder)) {
        const std::string name = file.path().filename();
        if (!names.contains(name) && before.find(name) == std::string::npos) fs::remove(file);
    }
}

void Build(const fs::path& tree) {
    const auto start = std::chrono::steady_clock::now();
    const fs::path folder = tree / "build/assets";
    fs::create_directories(folder);
    // Builds of several presets share the folder.
    const int lock = open((folder / "lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0644);
    if (lock < 0 || flock(lock, LOCK_EX) != 0) throw std::runtime_error("the folder can't be locked");

    const std::vector<Job> jobs = PlanJobs(FindSources(tree));
    std::string stamp = RECIPE;
    for (const Job& job : jobs) stamp += job.entry.address + "\n" + job.key + "\n";
    stamp = KeyOf({stamp});
    if (!failed && fs::exists(folder / "stamp") && ReadFile(folder / "stamp") == stamp) return;
    // Should this build fail or be killed, the next one works, even when a change is only taken back.
    fs::remove(folder / "stamp");

    const Store store;
    int made = 0;
    std::vector<AssetEntry> entries = RunJobs(jobs, store, made);
    PutOnPages(entries, store);
    Publish(entries, store, folder);
    store.RemoveUnused();
    if (!failed) WriteWhole(folder / "stamp", stamp);

    const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
    std::printf("%d of %zu assets made in %.1f s\n", made, entries.size(), time.count());
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 2) {
        std::cerr << "build_assets TREE\n";
        return 2;
    }
    setenv("RSVG_LOG", "1", 1);  // rsvg-convert tells what it doesn't understand
    Try("The asset build", [&] { Build(fs::canonical(arguments[1])); });
    return failed ? 1 : 0;
}
