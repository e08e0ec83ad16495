// A price of the shopping plaza, and the throws that bring it. No panel has such rows now.
#pragma once
#include "engine/scene/Component.h"
#include "ui/widgets/NumberImages.h"

namespace engine {
class Text;
}

namespace Zantor {

class ShoppingPlazaItem : public engine::Component {
public:
    void Init(int itemPrice, const std::vector<int>& numbers);
    void UpdateItem(int currentPrice);  // seen only at its own price

    void Bind(engine::Binder& bind) override;

private:
    NumberImages numbers;
    engine::Ref<engine::Text> priceTxt;
    int price = 0;
};

}  // namespace Zantor
