#include "ui/panels/setup/UIGameLauncher.h"

namespace Zantor {

ZANTOR_CLASS(UIGameLauncher, "UIGameLauncher");

}  // namespace Zantor
