// Makes a button on the screen the twin of one of the board's three. The piece BoardButton has it:
//
//     <BoardButton side="Left" color="green" icon="check" text="@BoardButton.buy" click="OnClickBtn1"/>
//
// - When that button is pressed on the board, this one is pressed, and does what a touch would do.
// - The lamp on the board is lit in its colour while a press would do something.
// - One that isn't interactable is dark, here and there.
// - When its panel goes, the board's buttons rest for a moment.
// - The words on buttons that stand together have one size: the largest at which all fit.
//
// A press reaches every open panel. So a twin answers only while its panel is the topmost of those that show
// twins; what lies below a question waits for its answer. The lamps change hands in the same way.
//
// A panel whose lamps follow rules of their own has twins with lamp="false", and calls
// BoardButtonLedController. One that hears the board by itself draws its buttons without a side.
#pragma once
#include <memory>
#include <string>

#include "engine/scene/Component.h"

namespace engine {
class Button;
class Image;
class Sprite;
class Text;
}  // namespace engine

namespace Zantor {

struct ClickBoardBtn;
class UIPanelBase;

enum class BoardSide { None, Left, Middle, Right };

class BoardTwin : public engine::Component {
public:
    // For a panel that is handed its presses alone: presses its twin of that button.
    static void Press(const UIPanelBase& panel, const ClickBoardBtn& event);

    BoardSide Side() const { return side; }

    void Bind(engine::Binder& bind) override;
    void OnEnabled() override;
    void OnUpdate() override;
    void OnDisabled() override;

private:
    void OnClickBoardBtn(const ClickBoardBtn& event);
    void PressButton();
    UIPanelBase* Panel() const;
    int Order() const;
    bool IsOnTop() const;
    void ShowDark(bool dark);
    void FitCaption();
    void LightLamp(bool lit);

    BoardSide side = BoardSide::None;
    std::string color = "green";  // or red, white
    bool lamp = true;
    engine::Ref<engine::Button> button_;
    engine::Ref<engine::Image> face;
    engine::Ref<engine::Text> caption;
    std::shared_ptr<engine::Sprite> dark, bright_;           // its pictures
    bool isDark_ = false, isLit_ = false, answers_ = false;  // as of the last frame
    std::string measured_;                                   // the caption for which ...
    float fittingSize_ = 0;                                  // ... this is the largest size
};

}  // namespace Zantor
