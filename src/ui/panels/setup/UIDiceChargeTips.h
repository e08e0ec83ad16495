// The dice have to be charged.
#pragma once
#include <optional>

#include "ui/panels/ThinPanel.h"

namespace Zantor {

class UIDiceChargeTips : public ThinPanel {
public:
    // Whether a die on the charger, if it is known, is one that is waited for.
    bool AcceptsChargePrompt(std::optional<int> index) const { return true; }
};

}  // namespace Zantor
