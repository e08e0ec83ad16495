#include "ui/panels/setup/UISetting.h"

#include <cmath>

namespace Zantor {

ZANTOR_CLASS(UISetting, "UISetting");

bool UISetting::IsVisible() const {
    return IsActiveAndEnabled() && std::abs(GetTransform().LocalPosition().y) < 1000;
}

}  // namespace Zantor
