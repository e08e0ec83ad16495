// The card shop. Without a callback it ends the turn.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct UICardShopParam : ClosingParam {
    bool enablePriceDiscount = false;

    void Complete() override;
};

}  // namespace Zantor
