#include "ui/panels/cards/PresentationSound.h"

#include <algorithm>

#include "engine/media/AudioSource.h"

namespace Zantor {

void PresentationSound::GiveBack(const Source& source) {
    if (source) source->Stop();
    if (source && SoundMgr::haveInstance()) SoundMgr::Instance()->RecycleAudioSource(source);
}

void PresentationSound::Play(const std::string& path, std::function<double()> elapsed) {
    Stop();
    source_ = std::make_shared<Source>();
    SoundMgr::Instance()->PlaySoundEx(
        path, 1, [waiting = std::weak_ptr(source_), elapsed = std::move(elapsed)](const Source& started) {
            const auto kept = waiting.lock();
            if (!kept) return GiveBack(started);
            *kept = started;
            const double passed = std::max(elapsed(), 0.0);
            if (started->Clip() && passed < started->Clip()->Length())
                started->SetPosition(passed);
            else
                started->Stop();
        });
}

void PresentationSound::Stop() {
    if (const auto last = std::exchange(source_, nullptr)) GiveBack(*last);
}

bool PresentationSound::IsPlaying() const {
    return source_ && *source_ && (*source_)->IsPlaying();
}

}  // namespace Zantor
