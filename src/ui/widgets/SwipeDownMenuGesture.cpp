#include "ui/widgets/SwipeDownMenuGesture.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Input.h"
#include "engine/ui/Screen.h"
#include "foundation/panels/UIPanelMgr.h"
#include "game/flow/GameControlMgr.h"

namespace Zantor {

ZANTOR_CLASS(SwipeDownMenuGesture, "SwipeDownMenuGesture");

void SwipeDownMenuGesture::OnStarted() {
    _topZoneHeight = topZoneRatio * engine::Screen::Of(Object().GetScene()).Size().y;
}

void SwipeDownMenuGesture::OnUpdate() {
    const auto& touches = engine::Input::Of(Object().GetScene()).Touches();
    if (touches.empty()) return;
    const engine::Touch& touch = touches.front();
    if (touch.phase == engine::TouchPhase::Began) {
        const float height = engine::Screen::Of(Object().GetScene()).Size().y;
        _isTracking = touch.position.y >= height - _topZoneHeight;
        _touchStartPosition = touch.position;
    }
    const bool ends =
        touch.phase == engine::TouchPhase::Ended || touch.phase == engine::TouchPhase::Cancelled;
    if (!ends || !std::exchange(_isTracking, false)) return;
    if (touch.position.y - _touchStartPosition.y <= -minSwipeDistance) Open();
}

void SwipeDownMenuGesture::Open() const {
    if (onlyInPlayGame && (!GameControlMgr::haveInstance() ||
                           GameControlMgr::Instance()->MainProcedure() != GameMainProcedure::PlayGame))
        return;
    if (UIPanelMgr::haveInstance()) UIPanelMgr::ShowSettingPanel(true);
}

void SwipeDownMenuGesture::Bind(engine::Binder& bind) {
    bind("minSwipeDistance", minSwipeDistance);
    bind("topZoneRatio", topZoneRatio);
    bind("onlyInPlayGame", onlyInPlayGame);
}

}  // namespace Zantor
