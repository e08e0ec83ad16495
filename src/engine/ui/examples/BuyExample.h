// The panel that README.md explains: asks whether to buy a square, and takes the money. Its template is
// Assets/Prefabs/Examples/BuyExample.prefab.
#pragma once
#include <vector>

#include "engine/scene/Component.h"

namespace engine {

class Image;
class Sprite;
class Text;

class BuyExample : public Component {
public:
    void Bind(Binder& bind) override;
    void OnCreated() override { Show(); }

    int Cash() const { return money; }

private:
    void OnClickBtn1();  // the left button buys
    void OnClickBtn3();  // the right one does not
    void Show();

    Ref<Text> price, cash;
    std::vector<Ref<Image>> stars;
    std::shared_ptr<Sprite> ownedStar;
    int cost = 0, money = 0;
};

}  // namespace engine
