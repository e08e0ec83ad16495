// What thin panels do by their name.
//
// Those that decide something follow the panel's rules and choose simply: whoever buys, for instance, buys
// whenever he can pay. And what the rest of the game relies on whenever a panel opens or closes happens here,
// too, so that the game's tests, which run on thin panels, see it.
#pragma once
#include <memory>
#include <string>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

// False for a panel without rules, and for a parameter that is not the panel's.
bool AnswerByRules(const std::string& panel, const std::shared_ptr<PanelParam>& param);
// For those that are opened about nothing, and lead the turn on by themselves.
void EndTurnByRules(const std::string& panel);

void OpenForOthers(const std::string& panel);
void CloseForOthers(const std::string& panel, const PanelParam* param);

}  // namespace Zantor
