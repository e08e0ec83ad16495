// The classes, "#things" and transforms of a drawing. rsvg-convert says nothing of those that it doesn't
// know: a shape of a misspelt class is black, and a misspelt "#thing" isn't there. Elements and attributes
// aren't looked at: drawing programs write many of their own.
#pragma once
#include <filesystem>
#include <map>
#include <set>
#include <string>

class Spelling {
public:
    // The text of the drawing, for which the file has no name, or of one that it includes.
    void Read(const std::string& text, const std::filesystem::path& file);
    // Throws, and names each of them that means nothing.
    void Check() const;

private:
    std::set<std::string> known_;                         // "#tree", "class white"
    std::map<std::string, std::filesystem::path> named_;  // and in which file
};
