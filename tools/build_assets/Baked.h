// Voices and music are baked: tools/bake makes them from their texts and notes, with programs and recordings
// that nobody needs who only plays or builds. They are checked in below assets/Sounds/baked/ and served as
// they lie.
//
// Each carries the mark of what it was made from, so one that is out of date can be told.
#pragma once
#include <filesystem>
#include <string>

#include "Recipe.h"

struct BakedSound {
    std::string address;  // below Assets/Sounds/
    std::string mark;     // the same only when text and voice, or notes and instruments, are the same

    // Where it lies, seen from the folder of its source.
    std::filesystem::path Place() const;
};

// The mark that this file carries, empty when there is none.
std::string ReadMark(const std::filesystem::path& file);

// What isn't baked yet is left out: the app goes on without it.
template <class Sound>
std::vector<Job> ServeBaked(const std::vector<Sound>& sounds, const std::filesystem::path& folder) {
    std::vector<Job> jobs;
    for (const BakedSound& sound : sounds)
        if (const auto file = folder / sound.Place(); std::filesystem::exists(file))
            jobs.push_back({.entry = {.address = "Assets/Sounds/" + sound.address,
                                      .kind = engine::AssetKind::Sound,
                                      .file = file.string()}});
    return jobs;
}
