// The glow on the picture of the hacker rabbit's card.
#pragma once

namespace engine {
class Image;
}

namespace Zantor {

class UIHackerRabbitCardEffect {
public:
    // To be called after a card's picture was set; any other picture is left alone.
    static void Sync(engine::Image* image) {}
};

}  // namespace Zantor
