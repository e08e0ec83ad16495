#include "ui/panels/setup/UIBindRole.h"

namespace Zantor {

ZANTOR_CLASS(UIBindRole, "UIBindRole");

}  // namespace Zantor
