// A card on offer.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct CardItem;

struct UIBuyCardParam : ClosingParam {
    const CardItem* cardItem = nullptr;
};

}  // namespace Zantor
