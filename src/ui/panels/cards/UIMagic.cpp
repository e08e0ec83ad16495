/*
 * Sets up a CardAlert with the animation, sound and warning of the magic card; the base class does
 * the rest.
 */
#include "ui/panels/cards/CardAlert.h"
#include "ui/panels/cards/UIMagicParam.h"

namespace Zantor {

class UIMagic : public CardAlert<UIMagicParam> {
public:
    UIMagic() : CardAlert({"magic", "Assets/Sounds/short/magic.wav", 3.6, "[UIMagic] 缺少 magic 动画。"}) {}
};
ZANTOR_CLASS(UIMagic, "UIMagic");

}  // namespace Zantor
