// Who speaks and plays. After Prepare(), Speak() may be called on any thread.
#pragma once
#include <array>
#include <atomic>
#include <filesystem>
#include <map>
#include <mutex>

#include "../build_assets/Music.h"
#include "../build_assets/Samples.h"
#include "../build_assets/Speech.h"
#include "Reading.h"

// festival writes the phones of a sentence, hts_engine the voice's spectrum and pitch, and a vocoder of our
// own makes the sound, with another throat, pitch and pace for each voice.
class EnglishSpeaker {
public:
    explicit EnglishSpeaker(std::filesystem::path scratch) : scratch_(std::move(scratch)) {}

    void Prepare(const std::set<std::string>& sentences);
    Samples Speak(const std::string& sentence, const Voice& voice) const;

private:
    std::filesystem::path FileOf(const std::string& sentence, const std::string& ending) const;

    std::filesystem::path scratch_;
};

// A person's recorded syllables are joined, and one smooth melody is laid over each phrase.
class ChineseSpeaker {
public:
    explicit ChineseSpeaker(std::filesystem::path scratch) : scratch_(std::move(scratch)) {}

    void Prepare();
    Samples Speak(const std::vector<ChineseReader::Phrase>& phrases, const Voice& voice);

private:
    struct Recording {
        std::once_flag cleaned;
        std::vector<float> values;
        std::size_t vowel = 0;  // where it begins
    };

    const Recording& Find(const ChineseReader::Syllable& syllable);
    void Clean(const std::filesystem::path& file, Recording& recording) const;

    std::filesystem::path scratch_;
    std::atomic<int> number_ = 0;  // of the clip, for its files
    std::mutex mutex_;
    std::map<std::string, Recording> recordings_;  // cleaned, by file
};

// fluidsynth plays the notes on a soundfont; what still sounds at the end goes on at the beginning.
Samples PlayTrack(const Track& track, const std::filesystem::path& scratch);
