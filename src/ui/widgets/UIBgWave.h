// Lets the rows of a tiled background, the children of its object, move down without end.
#pragma once
#include <string>
#include <vector>

#include "engine/core/Vectors.h"
#include "engine/scene/Component.h"

namespace engine {
class Image;
}

namespace Zantor {

class UIBgWave : public engine::Component {
public:
    struct WaveItem {
        engine::Ref<engine::SceneObject> Object;
        engine::Ref<engine::Image> Image;
        engine::Vector2 OriginPosition{0, 0};
    };

    float moveSpeed = 20;       // units a second
    int itemCountPerGroup = 4;  // children in a row
    float itemHeight = 186;     // 0: that of the first child

    void ResetItems();
    // Another picture for all: an address, or the name of one of the common pictures.
    void SetWaveSprite(const std::string& spriteName);

    void Bind(engine::Binder& bind) override;
    void OnEnabled() override;
    void OnUpdate() override;

private:
    void CollectItems();
    void RefreshPositions();

    std::vector<WaveItem> waveItems;
    float topY = 0, loopHeight = 0, offsetY = 0;
};

}  // namespace Zantor
