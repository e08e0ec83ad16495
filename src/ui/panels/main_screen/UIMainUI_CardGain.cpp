// Cards that come.
#include "ui/panels/main_screen/UIMainUI.h"

namespace Zantor {

bool UIMainUI::TryPlayCardGain(const std::shared_ptr<UIAddCardAnimParam>& param, int roleId) {
    return false;
}

}  // namespace Zantor
