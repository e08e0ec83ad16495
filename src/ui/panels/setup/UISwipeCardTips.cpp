#include "ui/panels/setup/UISwipeCardTips.h"

namespace Zantor {

ZANTOR_CLASS(UISwipeCardTips, "UISwipeCardTips");

}  // namespace Zantor
