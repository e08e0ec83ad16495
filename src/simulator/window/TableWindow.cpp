/*
 * Builds a scene with a canvas, puts the table prefab on it and connects its TableScreen to the
 * simulator. The size of 1920 by 1080 fits At, which takes 960 and 540 as the middle.
 */
#include "simulator/window/TableWindow.h"

#include "engine/assets/Catalogue.h"
#include "engine/ui/Canvas.h"
#include "simulator/window/TableScreen.h"

namespace simulator {

using namespace engine;

TableWindow::TableWindow(Simulator& simulator, bool english, Window::Kind kind)
    : window_(scene_, {}, 1920, 1080, kind) {
    SceneObject& canvas = scene_.CreateRect("Canvas");
    canvas.Add<Canvas>();
    SceneObject* table = Catalogue::Instantiate("Assets/Prefabs/Table/Table.prefab", &canvas);
    // Without the prefab screen_ stays empty, and SetEnglish changes just the title.
    if (table) {
        screen_ = table->Get<TableScreen>();
        screen_->Open(simulator);
    }
    SetEnglish(english);
}

void TableWindow::SetEnglish(bool english) {
    window_.SetTitle(english ? "Zantor - Table" : "Zantor - 棋盘");
    if (screen_) screen_->SetEnglish(english);
}

}  // namespace simulator
