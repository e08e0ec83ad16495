// Who is shown after an explosion, and what is said about them. "UIBaoZha"
#pragma once
#include <string>

#include "ui/panels/cards/UIBaoZhaParam.h"

namespace Zantor {

struct BaoZhaOutcome {
    std::vector<std::shared_ptr<PlayerData>> damaged, shielded;  // each player once, and in one of them
    std::string text;
};

BaoZhaOutcome GetBaoZhaOutcome(const UIBaoZhaParam& param);

}  // namespace Zantor
