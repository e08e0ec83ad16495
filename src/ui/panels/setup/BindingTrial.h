// For developers: pieces that charge without a board, each in its turn. Both panels that bind pieces have it;
// its methods are called by their names, see tools/ScreenCommands.h.
#pragma once
#include "engine/scene/Binder.h"
#include "engine/scene/SceneObject.h"
#include "foundation/TimerManager.h"
#include "game/flow/MessageCenterMgr.h"

namespace Zantor {

class BindingTrial {
public:
    static constexpr int PlacedPower = 50;

    void Bind(engine::Binder& bind, engine::Component& panel) {
        bind.Method("StartCharge", [this, &panel] {
            MessageCenterMgr::Instance()->OnPiecePlacedCharge(uid, deviceId, PlacedPower);
            TimerManager::Instance()->AddTimerCounter(1, [this](auto&) { Complete(); }, &panel.Object());
        });
        bind.Method("OnPlaceChargeDone", [this] { Complete(); });
    }

private:
    void Complete() {
        MessageCenterMgr::Instance()->OnPieceChargeDone(deviceId);
        ++uid;
        ++deviceId;
    }

    int uid = 0, deviceId = 0;
};

}  // namespace Zantor
