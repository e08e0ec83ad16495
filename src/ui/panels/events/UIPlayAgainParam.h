// Whether to play another game.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct UIPlayAgainParam : PanelParam {
    Action onPlayAgain;  // none: the game controller's own next game

    void Complete() override { Run(onPlayAgain); }
};

}  // namespace Zantor
