#include "ui/panels/setup/UIPieceChargeTips.h"

namespace Zantor {

ZANTOR_CLASS(UIPieceChargeTips, "UIPieceChargeTips");

}  // namespace Zantor
