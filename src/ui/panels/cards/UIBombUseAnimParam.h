// A bomb's animation, and maybe a second one after it.
#pragma once
#include <string>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct UIBombUseAnimParam : ClosingParam {
    std::string animName, animName2;
    bool anim2Loop = false;
};

}  // namespace Zantor
