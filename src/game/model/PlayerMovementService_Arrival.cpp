// The piece is put down: the move is carried out, and the square is reached.
#include "engine/core/Lists.h"
#include "engine/core/Log.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/GuideUtil.h"
#include "game/model/PetBarrierService.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlayerServices.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "game/model/RoleChargeUtil.h"
#include "game/model/RolePassiveUtil.h"
#include "game/model/TreasureCardService.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/UICardSpinePresentation.h"
#include "ui/panels/main_screen/UIMainUI.h"

namespace Zantor {

// The board reports a piece as often as it is put down; a destination is settled at the first time. Without
// steps there is something to settle only in prison, or when a card asks for the square once more.
void PlayerMovementService::PutdownPiece() {
    auto& panels = *GameUIMgr::Instance();
    if (destinationSettled || panels.IsActive("UICardShop") || panels.IsActive("UIBuyCard")) return;
    if (_player->nextPos == _player->curPos && _player->curPos != Ring::Prison && !_player->IsPassedStart &&
        !_player->IsPassedCardShop && !_player->ForceCurrentPlotSettlement)
        return;
    destinationSettled = true;

    auto& sounds = *SoundMgr::Instance();
    if (_player == GameControlMgr::Instance()->CurPlayerData()) {
        sounds.CancelGotoVoice();
        GuideUtil::TryCompleteCurrentGuide(3);
    }
    sounds.PlayShortSound(ShortSound::PiecePutDown);
    _player->ForceCurrentPlotSettlement = false;
    destinationLights.Stop();
    arrivalLightRoutine = CoroutineCaller::Instance()->Call(LedSequenceRunner::ArriveDestination(
        _player->curPos, _player->nextPos, !ledFanZhuan, _player->curMoveStep));

    auto& cards = _player->CardService();
    auto goOn = [this] { ContinuePassPlotTriggers(); };
    if (cards.ConsumePendingZhaYaoBaoAfterPutdown())
        cards.ShowBaoZha(goOn, _player->nextPos);
    else if (cards.ConsumePendingBanDaoAfterPutdown())
        cards.ShowBanDao(goOn);
    else
        goOn();
}

void PlayerMovementService::MovePiece() {
    const int oldPos = _player->curPos;
    LedSequenceRunner::LogMovementState(
        "MovePiece.Commit",
        engine::Format("roleId={0}, from={1}, target={2}", _player->roleId, oldPos, _player->nextPos));
    engine::LogInfo("{0} 从{1}移动到 {2}", _player->LogName(), oldPos, _player->nextPos);
    CheckMisfortuneTransfer(MoveStepInTravelDirection());

    const auto newPlot = GameControlMgr::Instance()->PlotMgr().MovePlayer(*_player, _player->nextPos);
    const bool petGone = PetBarrierService::ConsumeAt(_player, _player->curPos);
    RolePassiveUtil::TryPlaceBombDuckDilei(_player, newPlot);
    if (oldPos != _player->curPos) LedSequenceRunner::RefreshWuGuiActor(*_player);
    PlaceRoleSkillMinesOnPassedPlots(oldPos);
    RoleChargeUtil::AddMoveCharge(_player, _player->curMoveStep, !ledFanZhuan);
    ++petFollowVersion;
    if (_player->hasPetBarrier)
        CoroutineCaller::Instance()->Call(FollowPetThenResolve(oldPos, _player->curMoveStep, !ledFanZhuan));
    GameEventMgr::BroadcastNow(PlayerMoveEvent(_player->curPos));

    if (petGone)
        UICardSpinePresentation::Show(CardType::Pet, [this] { ContinueAfterMove(); });
    else
        ContinueAfterMove();
}

void PlayerMovementService::ContinueAfterMove() {
    if (!pendingMisfortuneTransferAfterDestination && targetPlayerMisfortuneRemainRound > 0)
        pendingMisfortuneTransferAfterDestination = targetPlayer;
    ClearPendingMisfortuneTransfer();
    // One treasure for each stop: where two lie, the other stays for another time.
    const auto goOn = [this] { CheckReachDestination(); };
    if (!TreasureCardService::TryClaim(_player, _player->curPos, goOn)) goOn();
}

// Every trap that has shown what it does comes back here, until none is left on the square.
void PlayerMovementService::CheckReachDestination() {
    const auto newPlot = CurrentPlot();
    if (!CheckDestinationPlot(newPlot)) ReachDestination(newPlot);
}

void PlayerMovementService::ReachDestination(const std::shared_ptr<PlotData>& newPlot) {
    auto& control = *GameControlMgr::Instance();
    _player->CardService().ClearPendingAirDropQiangMaiIfDestinationMismatch(newPlot ? newPlot->id : -1);
    if (IsSpecialStreetPlot(newPlot)) {
        ReachCity();
        return;
    }
    if (TryHandleOwnerCannotCollectRent(newPlot)) return;
    const PlotItem* config = newPlot ? newPlot->Config() : nullptr;
    switch (config ? config->type : PlotType::Bank) {
        case PlotType::Bank:
            control.ChangeGameState(PlayGameProcedure::EnterBank);
            break;
        case PlotType::City:
            ReachCity();
            break;
        case PlotType::RandomEvent:
            control.ChangeGameState(PlayGameProcedure::EnterEventPlot);
            break;
        case PlotType::ShoppingPlaza:
            ReachShoppingPlaza();
            break;
        case PlotType::Prison:
            control.ChangeGameState(PlayGameProcedure::EnterPrisonPlot);
            break;
        case PlotType::Hotel:
            ReachHotel();
            break;
        case PlotType::Lottery:
            control.ChangeGameState(PlayGameProcedure::EnterLuckyWheel);
            break;
        case PlotType::ReturnStation:
            ReachReturnStation();
            break;
        case PlotType::CardShop:
            ReachCardShop();
            break;
        case PlotType::PropFactory:
            ReachPropFactory();
            break;
        default:
            control.NextPlayer();
    }
}

void PlayerMovementService::ReachCardShop() {
    auto& control = *GameControlMgr::Instance();
    _player->passCardShopMoveStep = 0;
    if (std::exchange(cardShopHandledThisMove, false)) {
        control.NextPlayer();
        return;
    }
    _player->IsPassedCardShop = false;
    control.ChangeGameState(PlayGameProcedure::EnterCardShop);
}

engine::Routine PlayerMovementService::SettleMisfortuneAfterDestination() {
    const auto receiver = std::exchange(pendingMisfortuneTransferAfterDestination, nullptr);
    if (!receiver || !engine::Contains(GameControlMgr::Instance()->PlayerMgr().PlayerDatas(), receiver) ||
        !_player->TryTransferMisfortuneTo(receiver))
        co_return;
    engine::LogInfo("[霉运附身] 转移={0}→{1}，剩余回合={2}", _player->roleId, receiver->roleId,
                    receiver->misfortuneRemainRound);
    GameSaveMgr::TrySaveGameData();

    auto shown = std::make_shared<bool>(false);
    auto& panels = *GameUIMgr::Instance();
    auto* screen = panels.GetPanel<UIMainUI>();
    if (screen && panels.IsActive("UIMainUI") &&
        screen->TryPlayMisfortuneTransfer(_player, receiver, [shown] { *shown = true; }))
        co_await engine::Until([shown] { return *shown; });
    NotifyPlayerBuffChanged(_player);
    NotifyPlayerBuffChanged(receiver);
}

void PlayerMovementService::MarkPendingForcedMoveCardTriggerAnim(CardType cardType) {
    ClearPendingMoveCardJumpFrogPassive();
    pendingForcedMoveCardTriggerAnimName = GetForcedMoveCardTriggerAnimName(cardType);
}

std::string PlayerMovementService::GetForcedMoveCardTriggerAnimName(CardType cardType) {
    if (PlayerCardService::ShouldSkipUseCardPresentation(static_cast<int>(cardType))) return {};
    return cardType == CardType::ReturnWall ? "jelly_appear" : "turtle_appear";
}

void PlayerMovementService::PlayPendingForcedMoveCardTriggerAnim(Action onComplete) {
    const std::string name = std::exchange(pendingForcedMoveCardTriggerAnimName, {});
    if (!name.empty())
        UIPanelMgr::ShowUseCardAnimPanel(name, "", std::move(onComplete));
    else if (onComplete)
        onComplete();
}

}  // namespace Zantor
