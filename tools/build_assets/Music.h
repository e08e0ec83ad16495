// The music, as a .music source has it: notes for sampled instruments. Music.md beside the source tells how
// it is written.
#pragma once
#include <map>

#include "Baked.h"

struct Instrument {
    int program = -1;  // General MIDI, from 0; or
    int drum = -1;     // a key of the drum kit
    double reverb = 0.3;
    double soft = 0;  // so many octaves lower is its filter
    double ring = 0;  // a note sounds at least so many seconds
};

struct Track : BakedSound {
    struct Note {
        double start, end;  // seconds
        std::string instrument;
        int key;
        double volume;
    };
    double length = 0;  // seconds: then it begins anew
    double gain = 0;
    std::vector<Note> notes;  // by their start
    std::map<std::string, Instrument> instruments;
};

std::vector<Track> ReadMusic(const std::filesystem::path& file);
