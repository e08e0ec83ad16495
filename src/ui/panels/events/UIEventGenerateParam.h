// The event that the current player meets. The panel leads the turn on by itself.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct RandomEvent;

struct UIEventGenerateParam : PanelParam {
    const RandomEvent* randomEvent = nullptr;  // none: the game draws one

    void Complete() override;
};

}  // namespace Zantor
