#include "ui/panels/setup/UIGuide.h"

namespace Zantor {

ZANTOR_CLASS(UIGuide, "UIGuide");

}  // namespace Zantor
