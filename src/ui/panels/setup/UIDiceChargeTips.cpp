#include "ui/panels/setup/UIDiceChargeTips.h"

namespace Zantor {

ZANTOR_CLASS(UIDiceChargeTips, "UIDiceChargeTips");

}  // namespace Zantor
