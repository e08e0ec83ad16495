// The end of a turn, the next player, and what a new round brings.
#include "cards/PlayerCardService.h"
#include "engine/core/Log.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/config/SettingText.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlotMgr.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/main_screen/UIMainUI.h"
#include "ui/panels/property/UUIPriceUpParam.h"

namespace Zantor {

using engine::LogInfo;

void GameControlMgr::MarkSeatPlayed() {
    if (const auto data = GameControlData()) data->seatTurnStage = SeatTurnStage::Played;
}

void GameControlMgr::NextPlayer() {
    const bool playing = mainProcedure_ == GameMainProcedure::PlayGame;
    if (!HasTurns() || TryEndGameWithoutHumanPlayers() || resumeChargePending_ || IsChargeWaiting() ||
        settlingTimeBombTurnEnd_)
        return;

    LedSequenceRunner::ForceStopTurnStartBreath();
    LedSequenceRunner::StopActiveArriveDestinationBreath(false);
    const Player player = CurPlayerData();
    if (!player) return;
    if (playing) {
        PlayerMovementService& movement = player->MovementService();
        if (movement.TryShowPassStartRewardAfterDestination()) return;
        const bool carries = player->SuperSkipRemainRound < 1 &&
                             (player->DingShiZhaDanRemainStep > 0 || player->misfortuneRemainRound > 0);
        if (movement.HasPendingMisfortuneTransferAfterDestination() || carries) {
            settlingTimeBombTurnEnd_ = true;
            ChangeGameState(PlayGameProcedure::ZhaDanActive);
            if (auto* main = GameUIMgr::Instance()->GetPanel<UIMainUI>()) main->Refresh();
            StartRoutine(SettleTimeBombAndFinishTurn(player, ++timeBombTurnEndVersion_));
            return;
        }
    }
    if (player->SuperSkipRemainRound < 1)
        FinishCurrentPlayerTurn();
    else
        ChangeGameState(PlayGameProcedure::SuperSkip);
}

engine::Routine GameControlMgr::SettleTimeBombAndFinishTurn(Player endingPlayer, int version) {
    const auto isCurrent = [this, endingPlayer, version] {
        return version == timeBombTurnEndVersion_ && mainProcedure_ == GameMainProcedure::PlayGame &&
               CurPlayerData() == endingPlayer;
    };
    engine::Finally done([control = engine::Ref<GameControlMgr>(this), version] {
        if (control && control->timeBombTurnEndVersion_ == version) control->settlingTimeBombTurnEnd_ = false;
    });
    co_await endingPlayer->MovementService().SettleMisfortuneAfterDestination();
    if (!isCurrent()) co_return;
    if (endingPlayer->SuperSkipRemainRound >= 1) {
        done.Run();
        ChangeGameState(PlayGameProcedure::SuperSkip);
        co_return;
    }
    endingPlayer->TickMisfortuneOnTurnEnd();
    GameSaveMgr::TrySaveGameData();
    GameEventMgr::BroadcastNow(PlayerBuffChangedEvent(0));
    co_await endingPlayer->CardService().SettleTimeBombOnTurnEnd();
    if (!isCurrent()) co_return;
    done.Run();
    FinishCurrentPlayerTurn();
}

void GameControlMgr::SaveWholeTurn() {
    GameSaveMgr::Instance()->EndHalfTurn();
    GameSaveMgr::TrySaveGameData();
}

void GameControlMgr::FinishCurrentPlayerTurn() {
    const Player player = CurPlayerData();
    if (player->isExtraRound) {
        player->isExtraRound = false;
        GameControlData()->seatTurnStage = SeatTurnStage::Due;
        SaveWholeTurn();
        return ChangeGameState(PlayGameProcedure::EnterRound);
    }
    player->extraRound = 0;
    player->isSameDiceCashReward = false;
    player->sameDiceCashRewardAmount = 0;
    MarkSeatPlayed();
    AdvanceToNextPlayer();
}

void GameControlMgr::AdvanceToNextPlayer() {
    const auto data = GameControlData();
    const bool endsRound = data->curPlayerIndex + 1 >= static_cast<int>(playerMgr_->PlayerDatas().size());
    // The saved seat is the one whose turn ended: a resumed game goes on behind it. But it settles no round's
    // end, which is therefore saved together with the last seat's turn, once it is settled.
    if (!endsRound) SaveWholeTurn();
    data->seatTurnStage = SeatTurnStage::Due;
    data->curPlayerIndex = endsRound ? 0 : data->curPlayerIndex + 1;
    endsRound ? SetCurRound(data->curRound + 1) : EnterNewRound();
}

void GameControlMgr::EnterNewRound() {
    if (mainProcedure_ != GameMainProcedure::PlayGame || TryEndGameWithoutHumanPlayers()) return;
    const Player player = CurPlayerData();
    LogInfo("切换玩家，回合:{0}，玩家:{1}", GameControlData()->curRound, player ? player->LogName() : "");
    ChangeGameState(PlayGameProcedure::EnterRound);
}

void GameControlMgr::SetCurRound(int round) {
    const auto data = GameControlData();
    data->curRound = round;
    plotMgr_->PassRound();
    if (data->housePriceBubbleRound > 0) --data->housePriceBubbleRound;
    GameEventMgr::BroadcastNow(UpdateRoundEvent());
    HandleSettlement();
}

// --- What happens between two rounds.

void GameControlMgr::HandleSettlement() {
    int percent = 0;
    if (!TryGetRoundPriceIndexUpPercent(GameControlData()->curRound, percent)) {
        SaveWholeTurn();
        return EnterNewRound();
    }
    // A game that is just beginning enters its first turn by itself.
    const bool playing = mainProcedure_ == GameMainProcedure::PlayGame;
    ChangeGameState(PlayGameProcedure::InvestSettlement);
    ShowPriceIndexSettlement(percent, [this, playing] {
        if (playing) EnterNewRound();
    });
}

bool GameControlMgr::TryGetRoundPriceIndexUpPercent(int round, int& priceIndexUpPercent) const {
    priceIndexUpPercent = 0;
    if (round <= 0) return false;
    const auto setting = ConfigMgr::Instance()->GetMisconfigStrValue(RoundPriceIndexUpConfigKey);
    if (!setting) return false;
    for (const auto entry : Split(*setting, ";；")) {
        const auto parts = Split(entry, ",，");
        if (parts.size() < 2) continue;
        const auto entryRound = ParseInt(parts[0]), percent = ParseInt(parts[1]);
        if (!entryRound || !percent || *percent <= 0 || *entryRound != round) continue;
        priceIndexUpPercent = *percent;
        return true;
    }
    return false;
}

void GameControlMgr::ShowPriceIndexSettlement(int percent, Action onComplete) {
    const auto data = GameControlData();
    LogInfo("物价指数上涨{0}%！当前回合:{1}", percent, data->curRound);
    const std::int64_t product = static_cast<std::int64_t>(data->priceIndex) * (100 + percent);
    data->priceIndex = static_cast<int>(std::min<std::int64_t>((product + 99) / 100, INT32_MAX));
    SaveWholeTurn();
    SoundMgr::Instance()->PlaySystemVoice(SystemVoice::PriceRateUp);
    auto param = std::make_shared<UUIPriceUpParam>();
    param->upValue = percent;
    param->onClose = std::move(onComplete);
    GameUIMgr::Instance()->ShowPanel("UIPriceUp", param);
}

}  // namespace Zantor
