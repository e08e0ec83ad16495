#include "ui/widgets/ShoppingPlazaItem.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Text.h"

namespace Zantor {

ZANTOR_CLASS(ShoppingPlazaItem, "ShoppingPlazaItem");

void ShoppingPlazaItem::Init(int itemPrice, const std::vector<int>& shown) {
    Object().SetActive(true);
    price = itemPrice;
    priceTxt->SetText(std::to_string(price));
    numbers.Show(shown);
}

void ShoppingPlazaItem::UpdateItem(int currentPrice) {
    Object().SetActive(currentPrice == price);
}

void ShoppingPlazaItem::Bind(engine::Binder& bind) {
    bind("priceTxt", priceTxt);
    numbers.Bind(bind);
}

}  // namespace Zantor
