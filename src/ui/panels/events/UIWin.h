// One has won: he celebrates, the others hold their barrels, and the whole board shines for him until
// somebody presses a button. Then it asks for another game.
#pragma once
#include <array>

#include "foundation/panels/PanelFrame.h"
#include "led/engine/LedEffect.h"
#include "ui/panels/cards/PresentationSound.h"
#include "ui/panels/events/UIWinParam.h"

namespace engine {
class Button;
class Image;
class SkeletonGraphic;
class Text;
}  // namespace engine

namespace Zantor {

struct ClickBoardBtn;
class RoleSpinePlayer;
class UITitleWave;
class UIWinConfetti;

class UIWin : public PanelAbout<UIWinParam> {
public:
    // A rainbow over the properties and the breath of his colour over the squares. -1 for what the board
    // didn't take. A role that doesn't exist is an error.
    static std::array<int, 2> StartWinnerLightCombination(int roleId);

    void OnClickPlayAgain();
    void OnBack() override { OnClickPlayAgain(); }
    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Hide() override;
    void Answer(UIWinParam& last) override;
    std::shared_ptr<UIWinParam> Otherwise() override { return std::make_shared<UIWinParam>(); }

private:
    void OnClickBoardBtn(const ClickBoardBtn& event);
    void ShowWinner();
    void ShowLosers();
    void FallIn(engine::SceneObject& object, double delay);
    void StartWinnerLights();
    void StopWinnerLights();

    engine::Ref<engine::Text> desc;
    engine::Ref<engine::SceneObject> title;
    engine::Ref<UITitleWave> wave;
    engine::Ref<engine::SkeletonGraphic> winner;
    engine::Ref<engine::Image> block;
    std::vector<engine::Ref<engine::SceneObject>> loserPlaces;
    engine::Ref<engine::Button> btnBreath;
    engine::Ref<UIWinConfetti> confetti;

    bool _replayRequested = false;
    bool _ownsWinnerLights = false;
    LedEffect rainbow_, breath_;
    PresentationSound jingle_;
};

}  // namespace Zantor
