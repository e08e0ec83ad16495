#include "ui/panels/events/UIPrison.h"

namespace Zantor {

ZANTOR_CLASS(UIPrison, "UIPrison");

}  // namespace Zantor
