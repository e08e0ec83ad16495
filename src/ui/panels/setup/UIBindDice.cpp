#include "ui/panels/setup/UIBindDice.h"

namespace Zantor {

ZANTOR_CLASS(UIBindDice, "UIBindDice");

}  // namespace Zantor
