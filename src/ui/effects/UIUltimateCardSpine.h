// Lets the picture of a role's great card live.
#pragma once

namespace engine {
class Image;
}

namespace Zantor {

class UIUltimateCardSpine {
public:
    // To be called after a card's picture was set; any other picture is left alone.
    static void Sync(engine::Image* image) {}
};

}  // namespace Zantor
