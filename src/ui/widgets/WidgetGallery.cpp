/*
 * Shows one prefab from a list at a time and moves to the next after a pause, which each turn
 * starts anew.
 */
#include "ui/widgets/WidgetGallery.h"

#include "engine/assets/Catalogue.h"

namespace Zantor {

ZANTOR_CLASS(WidgetGallery, "WidgetGallery");

void WidgetGallery::Turn(int by) {
    const int count = static_cast<int>(pages.size());
    // Adding count keeps a step back in range: from 0 with five pages, -1 gives (0 - 1 + 5) % 5 =
    // 4.
    number_ = (number_ + by + count) % count;
    if (shown_) shown_->Destroy();
    shown_ =
        engine::Catalogue::Instantiate("Assets/Prefabs/Examples/" + pages[number_] + ".prefab", page.Get());
    later_.Stop();
    later_ = StartRoutine(TurnLater());
}

engine::Routine WidgetGallery::TurnLater() {
    co_await engine::Seconds(SecondsPerPage);
    Turn(1);
}

void WidgetGallery::Bind(engine::Binder& bind) {
    bind("pages", pages);
    bind("page", page);
    bind.Method("Turn", [this](const std::string& by) { Turn(std::stoi(by)); });
}

}  // namespace Zantor
