// The weather over a square's picture.
#pragma once

namespace engine {
class Image;
}

namespace Zantor {

class UIPlotWeather {
public:
    // Adds it to the picture, or follows the picture that is there now. Nothing happens without an image.
    static void Attach(engine::Image* image) {}
};

}  // namespace Zantor
