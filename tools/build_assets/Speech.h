// What is spoken, and by whom, as a .speech source says it; the source's head tells how it is written.
#pragma once
#include <map>

#include "Baked.h"

struct Voice {
    std::string name;
    // What makes the recorded speaker of each language another one: factors, and the pitch in Hz.
    struct {
        double throat = 1, pitch = 1, melody = 1, pace = 1, flutter = 0;
    } english;
    struct {
        double pitch = 150, throat = 1, melody = 1, length = 1;
        std::vector<std::string> colour;  // what sox does to it
    } chinese;
};

struct SpokenClip : BakedSound {
    Voice voice;
    bool english = false;
    std::string text;  // "First. @1.7 Second.": the second begins there, in seconds
    std::map<std::string, std::string> readings;  // of words in it that would be read another way
};

std::vector<SpokenClip> ReadSpeech(const std::filesystem::path& file);
