#include "engine/ui/examples/BuyExample.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

namespace engine {

void BuyExample::Bind(Binder& bind) {
    bind("price", price);
    bind("cash", cash);
    bind("stars", stars);
    bind("ownedStar", ownedStar);
    bind("cost", cost);
    bind("money", money);
    bind.Method("OnClickBtn1", [this] { OnClickBtn1(); });
    bind.Method("OnClickBtn3", [this] { OnClickBtn3(); });
}

void BuyExample::Show() {
    price->SetText(std::to_string(cost));
    cash->SetText(std::to_string(money));
}

void BuyExample::OnClickBtn1() {
    if (money < cost) return;
    money -= cost;
    stars[0]->SetSprite(ownedStar);
    Show();
}

void BuyExample::OnClickBtn3() {
    Object().SetActive(false);
}

ZANTOR_CLASS(BuyExample, "BuyExample");

}  // namespace engine
