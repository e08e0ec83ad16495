#include "ui/panels/setup/UISetting.h"

namespace Zantor {

ZANTOR_CLASS(UISetting, "UISetting");

}  // namespace Zantor
