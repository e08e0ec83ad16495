#include "ui/panels/events/UIPlayAgain.h"

#include "engine/animation/SkeletonGraphic.h"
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
    ShowFaces();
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
    prompt_.PlayWhole("Assets/Sounds/guide/guide_100.mp3");
}

// They hold on to the box. Only one of them is sure of the answer.
void UIPlayAgain::ShowFaces() {
    for (auto& figure : figures)
        if (figure->Initialize()) figure->Tracks().Set(1, "arms_hold", true);
    for (auto& figure : pleading) {
        if (!figure->Initialize()) continue;
        figure->Tracks().Set(2, "eyes_plead", true);
        figure->Tracks().Set(3, "mouth_wave", true);
    }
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
    if (choice == Choice::Quit) QuitGame();
    if (choice != Choice::Again) return;
    last.onPlayAgain ? last.onPlayAgain() : GameControlMgr::Instance()->StartNextGame();
}

void UIPlayAgain::QuitGame() {
    GameControlMgr::Instance()->ReturnToGameSelection();
}

void UIPlayAgain::Bind(engine::Binder& bind) {
    bind("parts", parts);
    bind("figures", figures);
    bind("pleading", pleading);
    bind.Method("SelectOption", [this](const std::string& answer) { SelectOption(answer == "again"); });
}

}  // namespace Zantor
