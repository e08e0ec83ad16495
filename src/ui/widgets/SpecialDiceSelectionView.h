// Asks the players to find the two smart dice that the app has connected to by itself, and to confirm them.
// It shows what SpecialDiceMgr reports; that one chooses the dice and says when it may go on.
//
// It needs no panel's template: it can be laid over any.
#pragma once
#include "engine/scene/Component.h"

namespace engine {
class Button;
class Text;
}  // namespace engine

namespace Zantor {

class SpecialDiceSelectionView : public engine::Component {
public:
    // Its texts have the font of the source.
    static SpecialDiceSelectionView& Create(engine::SceneObject& parent, const engine::Text* fontSource);

    // Begins a selection, on top of its siblings. Hiding the view ends it.
    void Show();

    void Bind(engine::Binder& bind) override;
    void OnUpdate() override;
    void OnDisabled() override;

private:
    static constexpr double RefreshInterval = 0.25;

    void Continue();
    void Refresh();
    static std::string DescribeDice();

    engine::Ref<engine::Text> _title, _devices, _hint, _buttonLabel;
    engine::Ref<engine::Button> _continue;
    double _nextRefresh = 0;  // unscaled
    bool _clicked = false;
};

}  // namespace Zantor
