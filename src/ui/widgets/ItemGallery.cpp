#include "ui/widgets/ItemGallery.h"

#include "engine/scene/SceneObject.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "ui/widgets/PlotInfoItem.h"

namespace Zantor {

ZANTOR_CLASS(ItemGallery, "ItemGallery");

void ItemGallery::OnStarted() {
    if (!changes.empty()) StartRoutine(ChangeSquares());
}

engine::Routine ItemGallery::ChangeSquares() {
    for (;;) {
        int square = 1;
        for (auto& item : changes) {
            const auto plot = GameControlMgr::Instance()->PlotMgr().GetPlotData(square);
            plot->owner = 1 + square % 4;
            item->Init(plot, {.changeType = square == 1 ? UIPlotChangeType::Down : UIPlotChangeType::Up});
            item->ShowOwnerAvatar();
            square += 2;
        }
        for (auto& item : changes) {
            item->PlayAnim();
            co_await engine::Seconds(0.2);
        }
        co_await engine::Seconds(0.6);
        for (auto& item : changes) item->Refresh();
        co_await engine::Seconds(2);
    }
}

void ItemGallery::Bind(engine::Binder& bind) {
    bind.Optional("changes", changes);
}

}  // namespace Zantor
