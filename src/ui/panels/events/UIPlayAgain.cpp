#include "ui/panels/events/UIPlayAgain.h"

#include "engine/core/Clock.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "ui/effects/UISelectGameArtworkFx.h"
#include "ui/widgets/BoardTwin.h"
#include "ui/widgets/PartsEntrance.h"

namespace Zantor {

ZANTOR_CLASS(UIPlayAgain, "UIPlayAgain");

void UIPlayAgain::Show() {
    choice_ = Choice::None;
    _shownFrame = engine::Clock::Frame();
    const PartsEntrance entrance{.between = 0.09,
                                 .grow = 0.28,
                                 .arrive = 0.4,
                                 .tooLarge = 1.06f,
                                 .tooSmall = 0.98f,
                                 .above = 32,
                                 .below = 28};
    UISelectGameArtworkFx::Attach(*parts[entrance.artwork], 0, {0.075f, 0.115f},
                                  {0.928f, 0.365f});  // the box's lower half
    entrance.Play(*this, parts);
    prompt_.Play("Assets/Sounds/guide/guide_100.mp3");
}

void UIPlayAgain::Hide() {
    prompt_.Stop();
}

// The press that ended the celebration is none for this question.
void UIPlayAgain::OnClickBoardButton(const ClickBoardBtn& event) {
    if (IsActiveAndEnabled() && choice_ == Choice::None && engine::Clock::Frame() != _shownFrame)
        BoardTwin::Press(*this, event);
}

void UIPlayAgain::SelectOption(bool playAgain) {
    if (choice_ != Choice::None || !IsActiveAndEnabled() || engine::Clock::Frame() == _shownFrame) return;
    choice_ = playAgain ? Choice::Again : Choice::Quit;
    SoundMgr::Instance()->PlayShortSound(playAgain ? ShortSound::ButtonConfirm : ShortSound::ButtonLeftRight);
    CloseSelf();
}

void UIPlayAgain::Answer(UIPlayAgainParam& last) {
    const Choice choice = std::exchange(choice_, Choice::None);
    const auto control = GameControlMgr::Instance();
    if (choice == Choice::Quit) control->ReturnToGameSelection();
    if (choice != Choice::Again) return;
    last.onPlayAgain ? last.onPlayAgain() : control->StartNextGame();
}

void UIPlayAgain::Bind(engine::Binder& bind) {
    bind("parts", parts);
    bind.Method("SelectOption", [this](const std::string& answer) { SelectOption(answer == "again"); });
}

}  // namespace Zantor
