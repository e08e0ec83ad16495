// The players take their roles by putting their pieces on the charger.
#pragma once
#include "ui/panels/ThinPanel.h"

namespace Zantor {

class UIBindRole : public ThinPanel {
public:
    bool IsRevealing() const { return false; }  // a role's card is being turned over
};

}  // namespace Zantor
