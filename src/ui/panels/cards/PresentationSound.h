// The sound of a presentation, in step with its picture: it begins where the picture is when the clip has
// been loaded, and not at all when the picture is further than that. It belongs to its panel; one that comes
// after Stop goes back to the sound manager at once.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "foundation/sound/SoundMgr.h"

namespace Zantor {

class PresentationSound {
public:
    using Source = SoundMgr::Source;

    PresentationSound() = default;
    PresentationSound(const PresentationSound&) = delete;
    ~PresentationSound() { Stop(); }

    // How many seconds of the picture have passed.
    void Play(const std::string& path, std::function<double()> elapsed);
    void Stop();
    bool IsPlaying() const;
    Source Playing() const { return source_ ? *source_ : Source(); }  // none until it has begun

    static void GiveBack(const Source& source);

private:
    std::shared_ptr<Source> source_;  // a new one for each sound
};

}  // namespace Zantor
