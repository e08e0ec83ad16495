// Where built things are kept, by the key of what they were made from: outside the tree, so that a fresh
// clone and other work trees find them made. What nobody used for a month is removed.
//
// Any number of builds may use it at once, and each may end at any moment: a file that has its name is whole.
#pragma once
#include <filesystem>
#include <functional>
#include <string>

class Store {
public:
    Store();
    ~Store();
    Store(const Store&) = delete;

    std::filesystem::path PathOf(const std::string& name) const { return folder_ / name; }

    // Whether it is there; then it counts as used.
    bool Has(const std::string& name) const;
    // The file is made in a folder of its own, which goes with all else that is left there.
    void Make(const std::string& name, const std::function<void(const std::filesystem::path&)>& make) const;
    void RemoveUnused() const;

private:
    std::filesystem::path folder_;
    int lock_;  // shared by all builds that use the store
};

// Gives a file its name once it is on the disk: not even a power cut leaves one that is empty or cut short.
void Finish(const std::filesystem::path& unfinished, const std::filesystem::path& file);
