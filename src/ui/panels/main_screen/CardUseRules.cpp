#include "ui/panels/main_screen/CardUseRules.h"

#include "board_link/MessageProcessor.h"
#include "cards/PlayerCardService.h"
#include "engine/core/Log.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"

namespace Zantor {
namespace {

int uses = 0;  // only the latest one is waited for

}  // namespace

bool CardUseRules::TakeFromHand(int cardId) {
    auto& control = *GameControlMgr::Instance();
    const auto player = control.CurPlayerData();
    const PlayGameProcedure state = control.GetCurrentState();
    if (!player ||
        (state != PlayGameProcedure::WaitUsePropOrThrowDice && state != PlayGameProcedure::PickUpDices))
        return false;
    if (!player->FinanceService().HasCard(cardId) || !player->CardService().CheckCardCanUse(cardId))
        return false;
    GameSaveMgr::Instance()->BeginHalfTurn();  // before the hand changes: nobody loses a card by a restart
    player->FinanceService().ConsumeCardForUse(cardId, 1);
    engine::LogInfo("[Card] Used. roleId={0}, cardId={1}", player->roleId, cardId);
    MessageProcessor::Instance()->CancelDiceForMainCardUse();
    ++uses;
    control.ChangeGameState(PlayGameProcedure::UseCardDone);
    return true;
}

void CardUseRules::TakeEffect(int cardId, const Action& onDone) {
    auto& control = *GameControlMgr::Instance();
    const auto player = control.CurPlayerData();
    if (!player || control.GetCurrentState() != PlayGameProcedure::UseCardDone) return;
    player->CardService().UseCardFromMainUI(ConfigMgr::Instance()->GetCardItem(cardId), [onDone, use = uses] {
        if (use != uses) return;
        if (onDone) onDone();
        auto& control = *GameControlMgr::Instance();
        if (control.GetCurrentState() == PlayGameProcedure::UseCardDone)
            control.ChangeGameState(PlayGameProcedure::WaitUsePropOrThrowDice);
    });
}

}  // namespace Zantor
