// A video, from a clip or from an address.
#pragma once
#include <string>

#include "foundation/panels/PanelParam.h"

namespace engine {
class VideoClip;
}

namespace Zantor {

struct UIPlayVideoParam : ClosingParam {
    std::shared_ptr<engine::VideoClip> videoClip;
    std::string videoUrl;  // an asset, a file or a URL
    bool manualSkillIntroduction = false;
    std::string audioPath;  // a voice in place of the video's own sound
    bool muteBackgroundMusic = false;
    bool loop = false;
    bool closeOnFinished = true;
    Action onReadyToShow;  // the first frame is on the screen
    std::function<bool()> canPlay, canCloseByBack;

    void Complete() override {
        Run(onReadyToShow);
        Run(onClose);
    }
};

}  // namespace Zantor
