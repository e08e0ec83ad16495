#include <algorithm>

#include "engine/assets/Catalogue.h"
#include "engine/render/Sprite.h"
#include "Findings.h"

using namespace engine;

// A square's picture fills the screen behind every panel. With a hole in it all that lies below would be
// drawn in each frame, too, although nobody sees more than a line of it.
void CheckGrounds(Findings& findings) {
    for (const std::string& address : Catalogue::Addresses()) {
        if (!address.starts_with("Assets/Arts/UI/plotBg") || address.find("/bg_") == std::string::npos)
            continue;
        const auto sprite = Catalogue::Load<Sprite>(address).Result();
        if (!sprite) continue;
        const int width = static_cast<int>(sprite->Size().x), height = static_cast<int>(sprite->Size().y);
        int holes = 0, x = 0, y = 0;
        for (int i = 0; i < width * height; ++i) {
            if (sprite->PixelAt(i % width, i / width).a == 255) continue;
            if (holes++ == 0) x = i % width, y = height - 1 - i / width;
        }
        findings.Check(holes == 0, "{0} has {1} pixels that can be seen through, one at {2} {3}", address,
                       holes, x, y);
        sprite->GetTexture()->LetGo();
    }
}
