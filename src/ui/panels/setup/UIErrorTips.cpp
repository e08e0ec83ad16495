#include "ui/panels/setup/UIErrorTips.h"

namespace Zantor {

ZANTOR_CLASS(UIErrorTips, "UIErrorTips");

}  // namespace Zantor
