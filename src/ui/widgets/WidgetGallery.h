// The page Examples/Widgets, which leafs through all others that show widgets.
#pragma once
#include <string>
#include <vector>

#include "foundation/panels/UIPanelBase.h"

namespace Zantor {

class WidgetGallery : public UIPanelBase {
public:
    void Bind(engine::Binder& bind) override;
    void OnStarted() override { Turn(0); }

private:
    static constexpr double SecondsPerPage = 4;

    void Turn(int by);
    engine::Routine TurnLater();

    std::vector<std::string> pages;  // in the folder of this one
    engine::Ref<engine::SceneObject> page, shown_;
    int number_ = 0;
    engine::RoutineHandle later_;
};

}  // namespace Zantor
