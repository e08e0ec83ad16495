// Sound on its way from the tools that make it to the file that the app plays: one channel, as loud as
// others of its kind, compressed.
#pragma once
#include <filesystem>
#include <string>
#include <vector>

struct Samples {
    int rate = 0;
    std::vector<float> values;

    // All throw std::runtime_error.
    static Samples Load(const std::filesystem::path& file);
    void Save(const std::filesystem::path& file) const;      // compressed
    void SaveWave(const std::filesystem::path& file) const;  // for other tools
    // No encoder tells when the disk is full.
    void CheckSaved(const std::filesystem::path& file) const;

    // Leave so many seconds of silence before and behind what can be heard.
    void TrimStart(double before);
    void TrimEnd(double behind);
    float Peak() const;
    double Loudness() const;  // of the loud parts, in decibels below full scale
    // The highest peak becomes 1.
    void Normalize();
    // Brings the loudness to this, and the peaks below what clips when
    // another sound is heard with it.
    void Level(double decibels);
};

// A file beside the given one, gone when this ends.
class Scratch {
public:
    explicit Scratch(const std::filesystem::path& file, const std::string& ending)
        : path(file.string() + ending) {}
    ~Scratch() {
        std::error_code error;
        std::filesystem::remove(path, error);
    }
    Scratch(const Scratch&) = delete;

    const std::string path;
};

std::vector<std::string> SplitWords(const std::string& text);
std::vector<std::string> SplitLines(const std::string& text);  // without notes (#) and blank ones
std::string Strip(const std::string& text);
