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
    using enum engine::TouchPhase;
    if (touch.phase == Began)
        Begin(touch.position);
    else if (touch.phase == Ended || touch.phase == Cancelled)
        End(touch.position);
    else
        Move(touch.position);
}

void SwipeDownMenuGesture::Begin(engine::Vector2 position) {
    const float height = engine::Screen::Of(Object().GetScene()).Size().y;
    _isTracking = position.y >= height - _topZoneHeight;
    _touchStartPosition = position;
}

void SwipeDownMenuGesture::End(engine::Vector2 position) {
    if (std::exchange(_isTracking, false) && position.y - _touchStartPosition.y <= -minSwipeDistance) Open();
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
