// Buttons, cards and the dice on the screen.
#include "bots/BotTurnRunner.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/MessageCenterMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerData.h"
#include "led/engine/LedTransport.h"
#include "ui/panels/events/UIPlayAgain.h"
#include "ui/panels/setup/UIGuide.h"
#include "ui/panels/setup/UIMenu.h"

namespace Zantor {
namespace {

std::string CurrentRoleName() {
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    const RoleItem* role = player ? player->RoleConfig() : nullptr;
    return role ? role->name : "未知";
}

}  // namespace

void MessageCenterMgr::OnDiceResult() {
    if (BotTurnRunner::IsBotTurn()) return;
    const auto face = [](int fixed) { return fixed != 0 ? fixed : engine::Random::Range(1, 7); };
    const int dice1 = face(Dice1), dice2 = face(Dice2);
    GameControlMgr::Instance()->MainProcedureDiceResult(dice1, dice2);
}

// The first rule that fits says who gets the press; nobody else does.
void MessageCenterMgr::OnClickButton(int buttonMask) {
    auto& control = *GameControlMgr::Instance();
    auto ui = GameUIMgr::Instance();
    ClickBoardBtn event;
    event.btnId = buttonMask;
    if (LedTransport::DiagnosticMode || control.IsTurnSwitchButtonBlocked()) return;
    if (ui->IsLoadingOrActive("UIMenu")) {
        auto* menu = ui->GetPanel<UIMenu>();
        if (menu && menu->IsActiveAndEnabled()) menu->OnClickBoardBtn(event);
        return;
    }
    if (control.IsChargingInputBlocked()) return;
    if (ui->IsLoadingOrActive("UIPlayAgain")) {
        auto* playAgain = ui->GetPanel<UIPlayAgain>();
        if (playAgain && playAgain->IsActiveAndEnabled()) playAgain->OnClickBoardButton(event);
        return;
    }
    if (BotTurnRunner::IsBotTurn()) return;
    const auto data = control.GameControlData();
    if (control.MainProcedure() != GameMainProcedure::BleInit && data) {
        const int guide = data->curGuideId;
        if (guide == 1 || TryCompleteActiveGuideBeforeBoardButton(buttonMask) || guide == 2) return;
    }
    BroadcastEvent(event);
}

bool MessageCenterMgr::TryCompleteActiveGuideBeforeBoardButton(int buttonMask) {
    auto* guide = GameUIMgr::Instance()->GetPanel<UIGuide>();
    return guide && guide->IsActiveAndEnabled() && guide->TryCompleteAndConsumeBoardButton(buttonMask);
}

void MessageCenterMgr::OnSwipeRoleCard(int roleId) {
    if (BotTurnRunner::IsBotTurn()) return;
    engine::LogInfo("{0}刷了角色卡", CurrentRoleName());
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    if (player && player->roleId == roleId) SoundMgr::Instance()->PlayShortSound(ShortSound::SwipeCard);
    SwipeRoleCardEvent event;
    event.roleId = roleId;
    BroadcastEvent(event);
}

// --- Nothing in the game calls this.

void MessageCenterMgr::OnSwipePropCard(int cardId) {
    if (BotTurnRunner::IsBotTurn()) return;
    const CardItem* card = ConfigMgr::Instance()->GetCardItem(cardId);
    engine::LogInfo("{0}刷了一张{1}", CurrentRoleName(), card ? card->name : "未知");
    SwipePropCardEvent event;
    event.cardId = cardId;
    BroadcastEvent(event);
}

}  // namespace Zantor
