// What panels do that are not built yet but decide something: they follow the panel's rules and choose
// simply. Whoever buys, for instance, buys whenever he can pay.
#pragma once
#include <memory>
#include <string>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

// False for a panel without rules, and for a parameter that is not the panel's.
bool AnswerByRules(const std::string& panel, const std::shared_ptr<PanelParam>& param);

}  // namespace Zantor
