// Another game, or back to the menu. The game hands it every press of the board's buttons, also in a bot's
// turn.
#pragma once
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/cards/PresentationSound.h"
#include "ui/panels/events/UIPlayAgainParam.h"

namespace engine {
class SkeletonGraphic;
}

namespace Zantor {

struct ClickBoardBtn;

class UIPlayAgain : public PanelAbout<UIPlayAgainParam> {
public:
    void OnClickBoardButton(const ClickBoardBtn& event);
    void SelectOption(bool playAgain);
    static void QuitGame();

    void OnBack() override {}
    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Hide() override;
    void Answer(UIPlayAgainParam& last) override;
    std::shared_ptr<UIPlayAgainParam> Otherwise() override { return std::make_shared<UIPlayAgainParam>(); }

private:
    enum class Choice { None, Again, Quit };

    void ShowFaces();

    std::vector<engine::Ref<engine::SceneObject>> parts;
    std::vector<engine::Ref<engine::SkeletonGraphic>> figures, pleading;
    Choice choice_ = Choice::None;
    std::uint64_t _shownFrame = 0;
    PresentationSound prompt_;
};

}  // namespace Zantor
