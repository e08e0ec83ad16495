// Where built things are kept, by the key of what they were made from: outside the tree, so that a fresh
// clone and other work trees find them made. What nobody used for a month is removed.
#pragma once
#include <filesystem>
#include <string>

class Store {
public:
    Store();

    std::filesystem::path PathOf(const std::string& name) const { return folder_ / name; }

    // Whether it is there; then it counts as used.
    bool Has(const std::string& name) const;
    // The file is made under another name, so that half a file is never taken for a whole one.
    template <class Maker>
    void Make(const std::string& name, Maker make) const {
        const std::filesystem::path unfinished = Unfinished(name);
        make(unfinished);
        std::filesystem::rename(unfinished, PathOf(name));
    }
    void RemoveUnused() const;

private:
    std::filesystem::path Unfinished(const std::string& name) const;

    std::filesystem::path folder_;
};
