// A player is asked to swipe the card of his role.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UISwipeCardTipsParam : ClosingParam {  // the callback means: not confirmed
    std::shared_ptr<PlayerData> playerData;
    std::function<bool()> isValid;  // whether the card is still being used
    Action onConfirmed;

    void Complete() override { Run(!isValid || isValid() ? onConfirmed : onClose); }
};

}  // namespace Zantor
