// A player's figure behind his cash: the pieces Payer, whose money lies on a purse, and Payee, on a till.
//
//     payer->Show(player, RoleSpineAnimation::Sad);
//     payer->cash->CountTo(player->cash);
#pragma once
#include <memory>

#include "engine/scene/Component.h"
#include "ui/widgets/RoleSpineAnimation.h"

namespace Zantor {

class MoneyCounter;
struct PlayerData;
class RoleSpinePlayer;

class PlayerWithCash : public engine::Component {
public:
    engine::Ref<RoleSpinePlayer> role;
    engine::Ref<MoneyCounter> cash;

    void Show(const std::shared_ptr<PlayerData>& player, RoleSpineAnimation mood = RoleSpineAnimation::Idle);

    void Bind(engine::Binder& bind) override;
};

}  // namespace Zantor
