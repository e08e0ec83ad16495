#include "ui/panels/setup/UIRoleSkill.h"

namespace Zantor {

ZANTOR_CLASS(UIRoleSkill, "UIRoleSkill");

}  // namespace Zantor
