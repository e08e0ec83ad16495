#include "ui/panels/events/UIPlayAgain.h"

namespace Zantor {

ZANTOR_CLASS(UIPlayAgain, "UIPlayAgain");

}  // namespace Zantor
