// The steps of binding dice and pieces. The charger's part in them is MessageCenterMgr's.
#include "engine/core/Log.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerMgr.h"
#include "led/engine/LedMgr.h"

namespace Zantor {

using engine::LogInfo;

void GameControlMgr::SwitchBindDiceProcedure(Zantor::BindDiceProcedure procedure) {
    LogInfo("切换绑定骰子流程：{0}->{1}", bindDiceProcedure_, procedure);
    bindDiceProcedure_ = procedure;
}

void GameControlMgr::SwitchBindPieceProcedure(Zantor::BindPieceProcedure procedure) {
    using enum Zantor::BindPieceProcedure;
    if (procedure == bindPieceProcedure_) return;
    if (procedure == WaitPlaceStart || procedure == StartGame) {
        // A game needs two players; bots may still take empty seats.
        const int bound = playerMgr_->PlayerCount();
        int seatsToFill = 0;
        if (procedure == WaitPlaceStart) {
            const auto& players = playerMgr_->PlayerDatas();
            const auto bots = std::count_if(players.begin(), players.end(), [](auto& player) {
                return player->isBot && player->roleId != 0;
            });
            seatsToFill =
                std::max(0, std::clamp(GameControlData()->robotCount, 0, 3) - static_cast<int>(bots));
        }
        if (bound < 1 || bound + seatsToFill < 2) {
            engine::LogWarning("[BindPiece] 至少需要两名玩家才能开始游戏。已绑定={0}，待补位AI={1}", bound,
                               seatsToFill);
            return;
        }
    }
    LogInfo("切换绑定棋子流程：{0}->{1}", bindPieceProcedure_, procedure);
    bindPieceProcedure_ = procedure;
    OnBindPieceProcedureChanged(procedure);
}

void GameControlMgr::OnBindPieceProcedureChanged(Zantor::BindPieceProcedure procedure) {
    using enum Zantor::BindPieceProcedure;
    const auto data = GameControlData();
    if (procedure == WaitPlaceStart) {
        PrepareStartingPlayers();
        PlacedStartCount = 0;
        GameUIMgr::Instance()->ShowPanel("UIPlaceStart");
    } else if (procedure == StartGame) {
        auto& lights = LedMgr::Instance()->BoardLedController();
        lights.StopGlobalAnimation();
        lights.StopPlotAnim(0);
        data->startPlayerCount = playerMgr_->PlayerCount();
        if (data->IsAllBotMatch()) {
            data->curPlayerIndex = 0;
            data->curRound = 1;
            data->seatTurnStage = SeatTurnStage::Due;
        } else {
            NextPlayer();  // from the last seat of round 0 to the first of round 1
        }
        SwitchMainProcedure(GameMainProcedure::PlayGame);
    } else if (procedure == SelectRobot) {
        GameUIMgr::Instance()->ShowPanel("UISelectRobot");
    }
}

engine::Routine GameControlMgr::WaitAddPlayer() {
    co_await engine::Seconds(1);
    // First, so that a piece that lies on the charger already is bound as soon as the seat is there.
    SwitchBindPieceProcedure(Zantor::BindPieceProcedure::WaitPiecePlacedCharge);
    playerMgr_->AddPlayer();
}

}  // namespace Zantor
