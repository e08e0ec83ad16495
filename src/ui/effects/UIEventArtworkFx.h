// Sparkles and a band of light over the picture of an event.
#pragma once
#include "engine/scene/Component.h"

namespace engine {
class Image;
}

namespace Zantor {

class UIEventArtworkFx : public engine::Component {
public:
    static void Play(engine::Image& artwork, double delay) {}
    static void Stop(engine::Image& artwork) {}
};

}  // namespace Zantor
