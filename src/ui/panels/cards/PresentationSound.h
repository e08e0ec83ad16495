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

    // How many seconds of the picture have passed, and how fast it runs. The picture may also begin now.
    void Play(const std::string& path, std::function<double()> elapsed, float speed = 1);
    void Play(const std::string& path);
    // From its beginning, whenever that is: also after somebody else has spoken.
    void PlayWhole(const std::string& path);
    // The music steps back for as long as it is heard. The panel runs this.
    engine::Routine PlayAboveMusic(std::string path);
    // The picture runs faster or slower from here on.
    void SetSpeed(float speed);
    void Stop();
    bool IsPlaying() const;
    Source Playing() const { return sound_ ? sound_->source : Source(); }  // none until it has begun

    static void GiveBack(const Source& source);

private:
    struct Sound {
        std::function<double()> elapsed;  // none when it keeps no step
        float speed;
        Source source;

        void KeepStep() const;
    };
    std::shared_ptr<Sound> sound_;  // a new one for each
};

}  // namespace Zantor
