// For tests of sound: clips of a known length, and what was heard of them.
#pragma once
#include <string>
#include <vector>

#include "engine/assets/Catalogue.h"
#include "engine/media/AudioClip.h"
#include "engine/media/Loudspeaker.h"
#include "foundation/sound/SoundMgr.h"
#include "support/ModelTest.h"

namespace Zantor {

// A WAV file of 1000 samples a second, all alike: silent ones if nothing else is said.
inline std::string Wav(double seconds, char sample = '\x80') {
    const auto samples = static_cast<std::uint32_t>(seconds * 1000);
    std::string file;
    const auto add = [&](std::uint32_t number, int bytes) {
        for (int i = 0; i < bytes; ++i) file += static_cast<char>(number >> (8 * i));
    };
    file += "RIFF", add(36 + samples, 4), file += "WAVEfmt ";
    add(16, 4), add(1, 2), add(1, 2), add(1000, 4), add(1000, 4), add(1, 2), add(8, 2);
    file += "data", add(samples, 4), file.append(samples, sample);
    return file;
}

class SoundTest : public ModelTest {
protected:
    // The address is served by a clip of this length, whatever the asset build made.
    static std::shared_ptr<engine::AudioClip> Clip(const std::string& address, double seconds) {
        auto clip = std::make_shared<engine::AudioClip>(address, Wav(seconds));
        engine::Catalogue::Add(address, clip);
        return clip;
    }

    // The last parts of the addresses that were played, in order, those that were stopped early with a "!".
    static std::vector<std::string> Heard() {
        std::vector<std::string> names;
        for (auto& sound : engine::Loudspeaker::Played())
            names.push_back(sound.address.substr(sound.address.rfind('/') + 1) + (sound.cut ? "!" : ""));
        return names;
    }

    std::function<void()> Note(const std::string& text) {
        return [this, text] { notes.push_back(text); };
    }

    std::vector<std::string> notes;  // which callbacks ran
    SoundMgr& sound = *SoundMgr::Instance();
};

}  // namespace Zantor
