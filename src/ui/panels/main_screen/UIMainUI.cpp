#include "ui/panels/main_screen/UIMainUI.h"

namespace Zantor {

ZANTOR_CLASS(UIMainUI, "UIMainUI");

}  // namespace Zantor
