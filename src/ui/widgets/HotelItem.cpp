#include "ui/widgets/HotelItem.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Text.h"
#include "foundation/Localization.h"

namespace Zantor {

ZANTOR_CLASS(HotelItem, "HotelItem");

void HotelItem::Init(int itemRound, const std::vector<int>& shown) {
    Object().SetActive(true);
    round = itemRound;
    day->SetText(Localization::GetText("HotelItem.text01", round));
    numbers.Show(shown);
}

void HotelItem::UpdateItem(int currentRound) {
    Object().SetActive(currentRound == round);
}

void HotelItem::Bind(engine::Binder& bind) {
    bind("day", day);
    numbers.Bind(bind);
}

}  // namespace Zantor
