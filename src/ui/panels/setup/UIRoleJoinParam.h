// A role joins the game.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct RoleItem;

struct UIRoleJoinParam : PanelParam {
    const RoleItem* role = nullptr;
};

}  // namespace Zantor
