// A step of the tutorial.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct GuideItem;

struct UIGuideParam : ClosingParam {
    const GuideItem* config = nullptr;
};

}  // namespace Zantor
