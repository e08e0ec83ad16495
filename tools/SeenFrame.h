// Lets a frame between two pictures count as seen. Where a panel comes or goes, what was seen just before
// fades over the screen; without this a picture taken meanwhile would show something that the app never does.
#pragma once
#include "engine/render/Renderer.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/DrawList.h"
#include "engine/ui/Screen.h"
#include "foundation/panels/Arrival.h"

namespace Zantor {

// Comes right after a frame, and is told how soon there is a picture. Nothing fades longer than a panel that
// comes; what begins with that time left shows the frame before, and the picture may be taken one frame late.
//
// The screen's own pixels, which cost most, are left out: nobody looks at them. What the graphics card makes
// for the drawing, such as dice, is made, since it may be gone from the screen when the picture is taken.
inline void SeeFrame(double secondsToPicture = 0) {
    if (secondsToPicture > Arrival::Seconds + 2.0 / 60) return;
    engine::Canvas::UpdateNow();
    const engine::Vector2 size = engine::Screen::App().Size();
    const engine::Surface screen{.width = static_cast<int>(size.x), .height = static_cast<int>(size.y)};
    engine::Renderer::The().Draw(screen, {}, {&engine::DrawList::Of(engine::Scene::App()).Result()}, {});
}

}  // namespace Zantor
