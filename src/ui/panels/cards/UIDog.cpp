/*
 * Hands CardAlert the animation, sound and warning of the pet card, and adds no behaviour of its
 * own.
 */
#include "ui/panels/cards/CardAlert.h"
#include "ui/panels/cards/UIDogParam.h"

namespace Zantor {

class UIDog : public CardAlert<UIDogParam> {
public:
    UIDog()
        : CardAlert({"alert", "Assets/Sounds/short/dog_alert_sfx.wav", 4.081,
                     "[宠物卡] 缺少 alert 动画，保留音效播放并继续结算。"}) {}
};
ZANTOR_CLASS(UIDog, "UIDog");

}  // namespace Zantor
