#include "../build_assets/Music.h"
#include "../build_assets/Speech.h"
#include "Findings.h"

namespace {

template <class Sound>
void Compare(Findings& findings, const std::vector<Sound>& sounds) {
    for (const BakedSound& sound : sounds)
        findings.Check(ReadMark("assets/Sounds" / sound.Place()) == sound.mark,
                       "{0} has changed since it was baked: tools/bake makes it anew", sound.address);
}

}  // namespace

void CheckBakedSounds(Findings& findings) {
    Compare(findings, ReadSpeech("assets/Sounds/Spoken.speech"));
    Compare(findings, ReadMusic("assets/Sounds/Tracks.music"));
}
