// The shadow that a square's card throws.
#pragma once

namespace engine {
class Image;
}

namespace Zantor {

class UIPlotCardShadow {
public:
    static void Attach(engine::Image* image) {}
};

}  // namespace Zantor
