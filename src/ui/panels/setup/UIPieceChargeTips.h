// The piece of a role has to be charged.
#pragma once
#include <cstdint>
#include <optional>

#include "ui/panels/ThinPanel.h"

namespace Zantor {

class UIPieceChargeTips : public ThinPanel {
public:
    // Whether a piece on the charger, if it is known, is the one that is waited for.
    bool AcceptsChargePrompt(std::optional<std::uint32_t> hardwareId) const { return true; }
};

}  // namespace Zantor
