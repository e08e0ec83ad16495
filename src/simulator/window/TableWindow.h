// The table in a window of its own, on which a person plays with the mouse.
//
//     Simulator simulator;
//     TableWindow table(simulator);
//     while (!table.GetWindow().WantsToClose()) Frame::Run();
#pragma once
#include "engine/platform/Window.h"
#include "engine/scene/Scene.h"

namespace simulator {

class Simulator;
class TableScreen;

class TableWindow {
public:
    explicit TableWindow(Simulator& simulator, bool english = false,
                         engine::Window::Kind kind = engine::Window::Kind::Visible);

    engine::Window& GetWindow() { return window_; }
    engine::Scene& GetScene() { return scene_; }
    void SetEnglish(bool english);

private:
    engine::Scene scene_{"Table"};
    engine::Window window_;
    engine::Ref<TableScreen> screen_;
};

}  // namespace simulator
