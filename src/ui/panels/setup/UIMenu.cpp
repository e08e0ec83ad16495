#include "ui/panels/setup/UIMenu.h"

namespace Zantor {

ZANTOR_CLASS(UIMenu, "UIMenu");

}  // namespace Zantor
