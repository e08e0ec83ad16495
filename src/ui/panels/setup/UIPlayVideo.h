// Shows a film.
#pragma once
#include "ui/panels/ThinPanel.h"

namespace engine {
class VideoClip;
}

namespace Zantor {

class UIPlayVideo : public ThinPanel {
public:
    using Clip = std::shared_ptr<engine::VideoClip>;

    // Loads a film that will be shown soon, then calls back with it, or with none.
    static void PreloadVideoClip(const std::string& videoAddress,
                                 const std::function<void(Clip)>& onLoaded = nullptr) {
        if (onLoaded) onLoaded(nullptr);
    }
};

}  // namespace Zantor
