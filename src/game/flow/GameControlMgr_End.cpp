// Players who can't pay leave the game; one who is left wins it.
#include "board_link/MessageProcessor.h"
#include "cards/CardUseAfterEffect.h"
#include "engine/core/Log.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotMgr.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/events/UIPlayAgainParam.h"
#include "ui/panels/events/UIWinParam.h"
#include "ui/panels/property/UIGoBrokeParam.h"

namespace Zantor {

using engine::LogInfo;

namespace {

bool Contains(const GameControlMgr::Players& players, const GameControlMgr::Player& player) {
    return std::find(players.begin(), players.end(), player) != players.end();
}

bool HasOnlyBotPlayers(const GameControlMgr::Players& players) {
    bool bots = false;
    for (auto& player : players) {
        if (!player || player->roleId < 1) continue;
        if (!player->isBot) return false;
        bots = true;
    }
    return bots;
}

bool HasRole(const GameControlMgr::Players& players, int roleId) {
    return std::any_of(players.begin(), players.end(),
                       [&](auto& player) { return player->roleId == roleId; });
}

}  // namespace

void GameControlMgr::BeginBankruptcy(const Player& player) {
    const auto& players = playerMgr_->PlayerDatas();
    if (isReturningToGameSelection_ || !player || mainProcedure_ != GameMainProcedure::PlayGame ||
        !Contains(players, player))
        return;
    GameUIMgr::Instance()->ClosePanel("UIPassiveActive");  // it would stand over all that follows
    if (players.size() <= 2) return GoBroke(player);
    auto param = std::make_shared<UIGoBrokeParam>();
    param->playerData = player;
    GameUIMgr::Instance()->ShowPanel("UIGoBroke", param);
}

void GameControlMgr::GoBroke(Player player) {
    const auto save = GameSave();
    if (!player || mainProcedure_ == GameMainProcedure::GameEnded ||
        !Contains(playerMgr_->PlayerDatas(), player))
        return;
    const auto data = save->gameControlData;
    const Player current = CurPlayerData();
    if (player->roleId >= 1 && !HasRole(data->goBrokePlayers, player->roleId))
        data->goBrokePlayers.push_back(player);

    if (player->roleId > 0) {
        LedSequenceRunner::StopChaFengBreath(*player);
        std::vector<std::shared_ptr<PlotData>> cleared;
        for (auto& plot : plotMgr_->PlotDatas()) {
            bool changed = false;
            for (int* owner : {&plot->bombDuckDileiOwnerRoleId, &plot->bombDuckZhaYaoBaoOwnerRoleId})
                if (*owner == player->roleId) {
                    *owner = 0;
                    changed = true;
                }
            if (!changed) continue;
            GameEventMgr::BroadcastNow(PlotInfoChange(plot->id));
            cleared.push_back(plot);
        }
        if (!cleared.empty()) {
            LedSequenceRunner::RefreshPlotAndPropertyStates(cleared);
            LogInfo("[蛋蛋鸭陷阱] 角色出局，清除特殊炸弹：roleId={0}，地块数={1}", player->roleId,
                    cleared.size());
        }
        for (auto& plot : plotMgr_->PlotDatas())
            if (plot->owner == player->roleId) plotMgr_->RecoverPlot(plot->id);
    }
    if (const auto plot = plotMgr_->GetPlotData(player->curPos)) plot->LeavePlot(player->roleId);
    // Whoever walks backwards has coloured his square.
    if (player->FanZhuanRound > 0) LedSequenceRunner::RestorePathSquare(player->curPos);
    playerMgr_->RemovePlayer(player->index);

    const auto& players = playerMgr_->PlayerDatas();
    Fallen fallen = player == current ? Fallen::Current : Fallen::Another;
    if (fallen == Fallen::Another && current) {
        data->curPlayerIndex = current->index;  // whose turn it is stays
    } else if (data->curPlayerIndex < static_cast<int>(players.size())) {
        data->seatTurnStage = SeatTurnStage::Due;  // the follower has moved up into the seat
    } else {
        data->curPlayerIndex = std::max(0, static_cast<int>(players.size()) - 1);
        data->seatTurnStage = SeatTurnStage::Played;
        fallen = Fallen::CurrentOnLastSeat;
    }
    // His turn has ended with him. On the last seat the round ends, too: until its end is settled the file
    // keeps the turn from before.
    if (fallen == Fallen::CurrentOnLastSeat) GameSaveMgr::Instance()->BeginHalfTurn();
    if (fallen == Fallen::Current) GameSaveMgr::Instance()->EndHalfTurn();

    if (players.size() < 2) return ShowGameEndMessage(player);
    if (TryEndGameWithoutHumanPlayers()) return;
    const auto goOn = [this, fallen] { ContinueAfterGoBroke(fallen); };
    if (data->startPlayerCount == 4) {
        const RoleItem* role = player->RoleConfig();
        return ShowGoBrokeAllPlotUp(role ? role->LocalizedName() : "", goOn);
    }
    GameSaveMgr::TrySaveGameData();
    goOn();
}

void GameControlMgr::ContinueAfterGoBroke(Fallen fallen) {
    if (mainProcedure_ != GameMainProcedure::PlayGame || TryEndGameWithoutHumanPlayers()) return;
    if (fallen == Fallen::CurrentOnLastSeat) {
        AdvanceToNextPlayer();
    } else if (fallen == Fallen::Current) {
        EnterNewRound();  // of the follower, who sits in the seat now
    } else if (GameControlData()->seatTurnStage == SeatTurnStage::Played) {
        NextPlayer();
    } else {
        ChangeGameState(PlayGameProcedure::WaitUsePropOrThrowDice);
    }
}

void GameControlMgr::ShowGoBrokeAllPlotUp(const std::string& roleName, Action onComplete) {
    LogInfo("玩家破产，所有地块升一级");
    std::vector<std::shared_ptr<PlotData>> raised;
    for (auto& plot : plotMgr_->PlotDatas()) {
        if (plot->owner < 1 || !plot->CanUpOrDownType() || plot->level >= PlotData::MaxLevel) continue;
        ++plot->level;
        raised.push_back(plot);
    }
    if (!raised.empty()) LedSequenceRunner::RefreshPlotAndPropertyStates(raised);
    GameSaveMgr::TrySaveGameData();
    UIPanelMgr::ShowAllBadTipsPanel(Localization::GetText("GameControlMgr.text02", roleName),
                                    std::move(onComplete), false);
}

bool GameControlMgr::TryEndGameWithoutHumanPlayers() {
    if (mainProcedure_ != GameMainProcedure::PlayGame || isReturningToGameSelection_) return false;
    const auto save = GameSave();
    if (!save || save->gameControlData->IsAllBotMatch() || !HasOnlyBotPlayers(save->playerDatas))
        return false;
    if (!BeginGameEnd()) return true;
    auto param = std::make_shared<UIPlayAgainParam>();
    param->onPlayAgain = [this] { StartNextGame(); };
    GameUIMgr::Instance()->ShowPanel("UIPlayAgain", param);
    return true;
}

bool GameControlMgr::BeginGameEnd() {
    if (mainProcedure_ == GameMainProcedure::GameEnded) return false;
    mainProcedure_ = GameMainProcedure::GameEnded;
    ++botStateVersion_;
    DropWaits();
    if (const auto save = GameSave()) {
        const int last = static_cast<int>(save->playerDatas.size()) - 1;
        save->gameControlData->curPlayerIndex =
            std::clamp(save->gameControlData->curPlayerIndex, 0, std::max(last, 0));
    }
    ReplaceStateMachine();
    StopAllRoutines();
    CardUseAfterEffect::StopAll();
    MessageProcessor::Instance()->StopPieceMovement();
    LedSequenceRunner::ForceStopTurnStartBreath();
    LedSequenceRunner::StopActiveArriveDestinationBreath(false);
    RemoveSavedGame();
    return true;
}

void GameControlMgr::ShowGameEndMessage(const Player& brokePlayer) {
    if (!BeginGameEnd()) return;
    LogInfo("[游戏结束] 设备最近一次上报的有效电量：\n{0}",
            MessageProcessor::Instance()->GetLatestDeviceBatterySummary());
    const auto& players = playerMgr_->PlayerDatas();
    auto param = std::make_shared<UIWinParam>();
    if (!players.empty()) param->winPlayer = players.front();
    param->losePlayers = GameControlData()->goBrokePlayers;
    if (brokePlayer && !HasRole(param->losePlayers, brokePlayer->roleId))
        param->losePlayers.push_back(brokePlayer);
    param->onClose = [this] { StartNextGame(); };
    UIPanelMgr::ShowWinPanel(param);
}

GameControlMgr::Player GameControlMgr::GetPlayerDataByRoleIdIncludingGoBroke(int roleId) const {
    if (roleId < 1) return nullptr;
    if (auto player = playerMgr_->GetPlayerDataByRoleId(roleId)) return player;
    if (const auto data = GameControlData())
        for (auto& player : data->goBrokePlayers)
            if (player->roleId == roleId) return player;
    return nullptr;
}

bool GameControlMgr::IsAfterTwoPlayersEliminated() const {
    const auto data = GameControlData();
    if (!data) return false;
    if (data->goBrokePlayers.size() >= 2) return true;
    const int left = playerMgr_->PlayerCount();
    // A save without the list of the eliminated still tells how many began.
    return data->startPlayerCount < 1 ? left == 1 || left == 2 : data->startPlayerCount - left >= 2;
}

}  // namespace Zantor
