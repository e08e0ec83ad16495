// What nothing in the game calls, in the order of the header.
#include "foundation/GameEventMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerData.h"

namespace Zantor {

using engine::LogInfo;

PlayerFinanceService* GameControlMgr::CurFinanceService() const {
    auto player = CurPlayerData();
    return player ? &player->FinanceService() : nullptr;
}

void GameControlMgr::ShowInvestSettlement(Action onComplete) {
    LogInfo("利息结算！当前回合:{0}", GameControlData()->curRound);
    auto param = std::make_shared<ClosingParam>();
    param->onClose = std::move(onComplete);
    GameUIMgr::Instance()->ShowPanel("UIInvestSettment", param);
}

void GameControlMgr::ShowAssetRankSettlement(Action onComplete) {
    LogInfo("资产排行结算！当前回合:{0}", GameControlData()->curRound);
    auto param = std::make_shared<ClosingParam>();
    param->onClose = std::move(onComplete);
    GameUIMgr::Instance()->ShowPanel("UIAssetRank", param);
}

void GameControlMgr::BindDiceProcedureDiceResult(int dice1, int dice2) const {
    const Player player = CurPlayerData();
    if (mainProcedure_ == GameMainProcedure::BindDice)
        LogInfo("{0}投出骰子：{1}, {2}", player ? player->LogName() : "", dice1, dice2);
}

void GameControlMgr::BroadcastDiceResult(int dice1, int dice2) const {
    ThrowDiceResult result;
    result.dice1 = dice1;
    result.dice2 = dice2;
    GameEventMgr::BroadcastNow(result);
}

}  // namespace Zantor
