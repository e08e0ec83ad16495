#include "ui/panels/setup/UIMenu.h"

#include "board_link/MessageProcessor.h"
#include "game/flow/GameControlMgr.h"

namespace Zantor {

ZANTOR_CLASS(UIMenu, "UIMenu");

namespace {

// What people do on the table belongs to the game again, or no longer.
void ResetBoardInput() {
    if (GameControlMgr::Instance()->MainProcedure() == GameMainProcedure::PlayGame)
        MessageProcessor::Instance()->ResetGameplayInputForMenu();
}

}  // namespace

void UIMenu::OnShow(std::shared_ptr<PanelParam> uiParams) {
    ThinPanel::OnShow(std::move(uiParams));
    ResetBoardInput();
}

void UIMenu::OnClose() {
    ResetBoardInput();
    ThinPanel::OnClose();
}

}  // namespace Zantor
