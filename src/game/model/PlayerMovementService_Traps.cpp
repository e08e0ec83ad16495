// Mines, explosive packs and time bombs where a player stops or begins his turn; the pet that follows him.
#include "engine/core/Lists.h"
#include "engine/core/Log.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/Localization.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/PetBarrierService.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlayerServices.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "led/engine/LedMgr.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/UIBaoZhaParam.h"
#include "ui/panels/cards/UIBombAnimParam.h"

namespace Zantor {
namespace {

constexpr int TimeBombSteps = 4;

struct Explosion {
    CardType card;
    const char* animation;
};
constexpr Explosion Explosions[] = {
    {CardType::DiLei, "mine_idle"},
    {CardType::DingShiZhaDan, "timing_idle"},
    {CardType::ZhaYaoBao, "TNT_idle"},
};

const Explosion* ExplosionOf(CardType card) {
    for (auto& explosion : Explosions)
        if (explosion.card == card) return &explosion;
    return nullptr;
}

}  // namespace

int PlayerMovementService::GetExplosionRestRound(CardType cardType) {
    return ExplosionOf(cardType) ? PlayerCardService::GetExplosionRestRound(cardType) : 1;
}

std::string PlayerMovementService::GetExplosionRestTips(CardType cardType) {
    return Localization::GetText("PlayerMovementService.text02", GetExplosionRestRound(cardType));
}

void PlayerMovementService::ShowBaoZhaAnim(CardType cardType, Action action) {
    const Explosion* explosion = ExplosionOf(cardType);
    if (!explosion) {
        if (action) action();
        return;
    }
    if (cardType == CardType::DiLei)
        CoroutineCaller::Instance()->Call(LedSequenceRunner::DileiTrigger(_player->curPos));
    UIPanelMgr::ShowBombCardAnimPanel(explosion->animation, "explode", std::move(action), false);
}

void PlayerMovementService::ShowBaoZhaPanel(Players damagePlayers, Players baohuzhaoPlayers,
                                            CardType cardType, Action action) {
    UIPanelMgr::ShowBaoZhaPanel(GetExplosionRestTips(cardType), std::move(damagePlayers),
                                std::move(baohuzhaoPlayers), [action] {
                                    GameEventMgr::BroadcastNow(PlayerBuffChangedEvent(0));
                                    if (action) action();
                                });
}

bool PlayerMovementService::IsOwnBombDuckDiLei(const std::shared_ptr<PlotData>& plot) const {
    return plot->bombDuckDileiOwnerRoleId > 0 && plot->bombDuckDileiOwnerRoleId == _player->roleId;
}

void PlayerMovementService::ShowBombDuckDileiReward(const std::shared_ptr<PlotData>& plot, Action action) {
    CoroutineCaller::Instance()->Call(LedSequenceRunner::DileiTrigger(plot->id));
    _player->CardService().ActiveBombDuckDilei(
        plot,
        [action] {
            GameEventMgr::BroadcastNow(PlayerBuffChangedEvent(0));
            if (action) action();
        },
        true);
}

bool PlayerMovementService::SetOffExplosives(const std::shared_ptr<PlotData>& plot, bool arriving,
                                             Action action) {
    Players damaged, shielded, detonationDamaged, detonationShielded;
    auto& cards = _player->CardService();
    CardType card = CardType::DiLei;
    if (plot->isHasDilei) {
        if (arriving)
            cards.ActiveDilei(plot, damaged, shielded, detonationDamaged, detonationShielded);
        else
            cards.ActiveDilei(plot, damaged, shielded);
    } else if (plot->isHasZhaYaoBao) {
        card = CardType::ZhaYaoBao;
        CoroutineCaller::Instance()->Call(
            LedSequenceRunner::TriggerZhaYaoBao(plot->id, -1, -1, true, nullptr));
        if (arriving)
            cards.ActiveZhaYaoBao(plot, damaged, shielded, detonationDamaged, detonationShielded);
        else
            cards.ActiveZhaYaoBao(plot, damaged, shielded);
    } else {
        return false;
    }

    PlayerCardService::MergeDetonation(damaged, shielded, detonationDamaged, detonationShielded);
    ShowBaoZhaAnim(card, [=, this] { ShowBaoZhaPanel(damaged, shielded, card, action); });
    return true;
}

bool PlayerMovementService::HasOthersBombDuckDiLei(const std::shared_ptr<PlotData>& plot) const {
    return plot && plot->IsHasBombDuckDiLei() && !IsOwnBombDuckDiLei(plot);
}

bool PlayerMovementService::CheckDestinationPlot(const std::shared_ptr<PlotData>& newPlot) {
    if (!newPlot) return false;
    const bool stops = newPlot->isHasDilei ||
                       (HasOthersBombDuckDiLei(newPlot) ? !triggerBombDuckDileiWithoutStoppingForCurrentMove
                                                        : newPlot->isHasZhaYaoBao);
    if (stops) ResetSuperSkipRemainRound();
    return SetOffTrap(newPlot, true, [this] { CheckReachDestination(); });
}

bool PlayerMovementService::GoesOff(const std::shared_ptr<PlotData>& plot) const {
    return plot && (plot->isHasDilei || plot->isHasZhaYaoBao || plot->isHasZhaDanMaiRu ||
                    HasOthersBombDuckDiLei(plot));
}

// One thing at a time. A mine and an explosive pack set each other off.
bool PlayerMovementService::SetOffTrap(const std::shared_ptr<PlotData>& plot, bool arriving, Action action) {
    if (!GoesOff(plot)) return false;
    if (!plot->isHasDilei && HasOthersBombDuckDiLei(plot)) {
        ShowBombDuckDileiReward(plot, std::move(action));
        return true;
    }
    return SetOffExplosives(plot, arriving, action) || CheckZhaDanAttach(plot, action);
}

// The player carries the bomb from now on.
bool PlayerMovementService::CheckZhaDanAttach(const std::shared_ptr<PlotData>& newPlot, Action action) {
    if (!std::exchange(newPlot->isHasZhaDanMaiRu, false)) return false;
    LedMgr::Instance()->BoardLedController().SetPlotTrapColor(newPlot);
    _player->DingShiZhaDanRemainStep = TimeBombSteps;
    auto param = std::make_shared<UIBombAnimParam>();
    param->cardType = CardType::DingShiZhaDan;
    param->getPlayer = _player;
    param->onClose = [this, action] {
        UIPanelMgr::ShowBaoZhaPanel(
            Localization::GetText("PlayerMovementService.text03", _player->DingShiZhaDanRemainStep),
            {_player}, {},
            [this, action] {
                NotifyPlayerBuffChanged(_player);
                if (action) action();
            },
            BaoZhaCause::TimeBomb);
    };
    UIPanelMgr::ShowBombTransferAnim(param);
    return true;
}

bool PlayerMovementService::ActiveDileiEnterRound(Action action) {
    if (SetOffTrap(CurrentPlot(), false, action)) return true;
    if (action) action();
    return false;
}

bool PlayerMovementService::ActiveBombDuckDileiEnterRound(Action action) {
    const auto plot = CurrentPlot();
    if (!HasOthersBombDuckDiLei(plot)) return false;
    ShowBombDuckDileiReward(plot, std::move(action));
    return true;
}

// The skill mines every square of its owner's next move.
void PlayerMovementService::PlaceRoleSkillMinesOnPassedPlots(int oldPos) {
    if (!std::exchange(_player->roleSkillNextMoveMine, false)) return;
    auto& plots = GameControlMgr::Instance()->PlotMgr();
    for (int i = 1; i <= _player->curMoveStep; ++i) {
        const auto plot = plots.GetPlotData(Ring::Step(oldPos, i, !ledFanZhuan));
        if (!plot || !plot->CanPlaceTrapOverBombDuckSpecial(CardType::DiLei)) continue;
        plot->ClearBombDuckSpecialTrap();
        plot->bombDuckDileiOwnerRoleId = _player->roleId;
        LedMgr::Instance()->BoardLedController().SetPlotTrapColor(plot);
    }
    NotifyPlayerBuffChanged(_player);
    GameSaveMgr::TrySaveGameData();
}

// The pet stands on its new square at once; only its light waits for the owner's. A newer move makes that
// light stale.
engine::Routine PlayerMovementService::FollowPetThenResolve(int oldPos, int moveSteps, bool clockwise) {
    const int version = petFollowVersion, ownerPos = _player->curPos;
    const bool reversed = !TravelsClockwise();
    const int from = _player->petBarrierPos >= 0 ? _player->petBarrierPos
                                                 : PetBarrierService::GetBehindSquare(oldPos, reversed);
    const int target = PetBarrierService::GetBehindSquare(ownerPos, reversed);
    _player->petBarrierPos = target;
    GameSaveMgr::TrySaveGameData();
    for (int square : {from, target}) LedSequenceRunner::RefreshPetBarrierSquare(square);
    for (int square : {from, target}) GameEventMgr::BroadcastNow(PlotInfoChange(square));
    engine::LogInfo("[宠物跟随] 主人{0}到达{1}，宠物{2}→{3}，结算不等待灯效", _player->roleId, ownerPos, from,
                    target);

    const engine::RoutineHandle arrival = arrivalLightRoutine;
    co_await engine::Until([arrival] { return !arrival.IsRunning(); });
    if (version != petFollowVersion || _player->curPos != ownerPos || !_player->hasPetBarrier ||
        !GameControlMgr::haveInstance())
        co_return;
    auto& control = *GameControlMgr::Instance();
    if (control.CurPlayerData() != _player || !engine::Contains(control.PlayerMgr().PlayerDatas(), _player))
        co_return;
    if (arrivalLightRoutine == arrival) arrivalLightRoutine = {};
    co_await LedSequenceRunner::PetBarrierFollow(from, target, clockwise, moveSteps);
}

void PlayerMovementService::ResetSuperSkipRemainRound() {
    if (_player->SuperSkipRemainRound < 1) return;
    engine::LogInfo("[超级弹跳] {0} 触发陷阱/事件，提前结束 SuperSkipRemainRound={1}->0", _player->LogName(),
                    _player->SuperSkipRemainRound);
    _player->SuperSkipRemainRound = 0;
}

}  // namespace Zantor
