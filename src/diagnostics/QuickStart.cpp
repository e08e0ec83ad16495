#include "diagnostics/QuickStart.h"

#include "board_link/MessageProcessor.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/PlayerMgr.h"

namespace Zantor {

void QuickStart(int people, int bots, const std::vector<std::uint32_t>& diceIds) {
    const auto control = GameControlMgr::Instance();
    if (people == 0) return control->NewAllBotGame();
    control->NewGame();
    GameUIMgr::Instance()->ClosePanel("UIBindDice");
    SoundMgr::Instance()->ResetVoiceRuntimeState();           // it has begun to ask for the dice
    control->SetMainProcedure(GameMainProcedure::BindPiece);  // without its screen
    const auto data = control->GameControlData();
    data->robotCount = bots;
    for (int seat = 0; seat < people; ++seat) {
        data->curPlayerIndex = seat;
        control->PlayerMgr().AddPlayer();
        control->CurPlayerData()->roleId = seat + 1;
    }
    data->diceIds = diceIds;
    MessageProcessor::Instance()->LoadDeviceIdsFromSaveData();
    control->PrepareStartingPlayers();
    control->PlayerMgr().GiveDefaultCards();
    control->SwitchBindPieceProcedure(BindPieceProcedure::StartGame);
}

}  // namespace Zantor
