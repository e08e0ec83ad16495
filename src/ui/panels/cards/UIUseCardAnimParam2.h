// The effect of a card on one player, or on none: "UIUseCardAnim2".
#pragma once
#include <string>

#include "engine/core/Vectors.h"
#include "foundation/panels/PanelParam.h"
#include "ui/widgets/RoleSpineAnimation.h"

namespace Zantor {

struct PlayerData;

struct UIUseCardAnimParam2 : ClosingParam {
    std::string animName;
    std::shared_ptr<PlayerData> Player;
    RoleSpineAnimation roleSpineAnim = RoleSpineAnimation::None;
    engine::Vector2 rolePos{0, 0};
};

}  // namespace Zantor
