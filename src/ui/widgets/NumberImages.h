// A row of pictures that spells numbers.
#pragma once
#include <memory>
#include <vector>

#include "engine/scene/Binder.h"

namespace engine {
class Image;
class Sprite;
}  // namespace engine

namespace Zantor {

class NumberImages {
public:
    static constexpr int First = 2;  // the number of the first sprite: no two dice throw less

    // As many as there are pictures; those without a sprite are left out.
    void Show(const std::vector<int>& numbers);

    void Bind(engine::Binder& bind);

private:
    std::vector<engine::Ref<engine::Image>> numImage;
    std::vector<std::shared_ptr<engine::Sprite>> numSprite;
};

}  // namespace Zantor
