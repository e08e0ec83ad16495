#include "ui/widgets/WidgetGallery.h"

#include "engine/scene/SceneObject.h"
#include "game/model/PlayerData.h"
#include "ui/widgets/MoneyCounter.h"
#include "ui/widgets/PlayerWithCash.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

ZANTOR_CLASS(WidgetGallery, "WidgetGallery");

void WidgetGallery::OnStarted() {
    const auto player = [](int roleId, int cash) {
        auto data = std::make_shared<PlayerData>();
        data->roleId = roleId;
        data->cash = cash;
        return data;
    };
    payer->Show(player(1, 12480));
    payee->Show(player(2, 9850));
    StartRoutine(Pay());
}

engine::Routine WidgetGallery::Pay() {
    for (int amount = 630;; amount = -amount) {
        co_await engine::Seconds(1.5);
        payer->role->Play(amount > 0 ? RoleSpineAnimation::Sad : RoleSpineAnimation::Happy2);
        payee->role->Play(amount > 0 ? RoleSpineAnimation::Happy2 : RoleSpineAnimation::Sad);
        payer->cash->CountTo(payer->cash->Shown() - amount);
        payee->cash->CountTo(payee->cash->Shown() + amount);
    }
}

void WidgetGallery::Bind(engine::Binder& bind) {
    bind("payer", payer);
    bind("payee", payee);
}

}  // namespace Zantor
