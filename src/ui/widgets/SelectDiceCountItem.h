// So many steps, and the three squares that the current player would reach with them one after the other. The
// piece of the same name shows the frog measuring them:
//
//     <SelectDiceCountItem steps="2"/>
#pragma once
#include <vector>

#include "engine/scene/Component.h"

namespace engine {
class Text;
}

namespace Zantor {

class SelectDiceCountItem : public engine::Component {
public:
    static constexpr float SelectedScale = 1.3f;

    void Init(int itemIndex, int selectedIndex);  // index 0 is one step
    void Refresh(int selectedIndex);

    void Bind(engine::Binder& bind) override;
    void OnDisabled() override { Select(false); }

private:
    void Select(bool chosen);
    void RefreshPlotNames();
    engine::Routine EnterPlots();
    void ScalePlots(float elapsed);

    engine::Ref<engine::SceneObject> selected, background;
    std::vector<engine::Ref<engine::Text>> plotNames;  // each on a plaque of its own
    std::vector<engine::Ref<engine::SceneObject>> selectedMarks;
    int index = 0;
    bool isSelected = false;
    engine::RoutineHandle plotEntrance;
};

}  // namespace Zantor
