// Traps on the way, which stop a move, and time bombs, which go off at the end of their holder's turn.
#include "cards/PlayerCardService.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/GameEventMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/PetBarrierService.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "game/model/Ring.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/UICardSpinePresentation.h"

namespace Zantor {
namespace {

void Play(engine::Routine lights) {
    CoroutineCaller::Instance()->Call(std::move(lights));
}

}  // namespace

// --- The move ends at the trap. What it does to the player waits until his piece stands there.

bool PlayerCardService::ActivePathTrap() {
    const int start = _player->curPos, square = _player->nextPos;
    const bool clockwise = IsSelectPlotSortClockwise();
    if (std::exchange(_player->activeLuZhang, false)) {
        pendingPathTrapGotoVoice_ = true;
        if (!PetBarrierService::GetBlockingOwner(_player, square)) {
            Play(PlayRoadblockTrigger(start, square, clockwise));
            return true;
        }
        Play(LedSequenceRunner::PetBarrierHit(square));
    } else if (std::exchange(_player->activeZhaYaoBao, false)) {
        pendingPathTrapGotoVoice_ = pendingZhaYaoBao_ = true;
        // Where the dice would have led. A card may have moved him without any.
        const int steps = std::max(_player->dice1 + _player->dice2, _player->curMoveStep);
        const int target = Ring::Step(start, steps, clockwise);
        Play(LedSequenceRunner::TriggerZhaYaoBaoPath(square, start, target, clockwise, nullptr));
    } else if (std::exchange(_player->activeBanDao, false)) {
        pendingPathTrapGotoVoice_ = pendingBanDao_ = true;
        Play(LedSequenceRunner::LuZhangTrigger(start, square, clockwise, nullptr));
    } else {
        return false;
    }
    StartMove();
    return true;
}

engine::Routine PlayerCardService::PlayRoadblockTrigger(int startSquare, int targetSquare, bool clockwise) {
    showsRoadblock_ = true;
    engine::Finally shown([this] { showsRoadblock_ = false; });
    // A move that needs no throw begins with the turn, whose banner would lie over it.
    co_await engine::Until([] { return !GameUIMgr::Instance()->IsActive("UIEnterRoundTips"); });
    const auto closed = std::make_shared<bool>(false);
    UICardSpinePresentation::ShowRoadblockTrigger([closed] { *closed = true; });
    co_await LedSequenceRunner::LuZhangTrigger(startSquare, targetSquare, clockwise, nullptr);
    co_await engine::Until([closed] { return *closed; });
    shown.Run();
    StartMove();
}

// --- The piece stands at the trap.

void PlayerCardService::ShowBaoZha(Action onClose, int explosiveSquare) {
    const auto waiting = std::make_shared<Action>([this, onClose = std::move(onClose)] {
        Players damaged, shielded;
        Hit(_player, &PlayerData::restRoundZhaYaoBao, GetExplosionRestRound(CardType::ZhaYaoBao), damaged,
            shielded);
        UIPanelMgr::ShowBaoZhaPanel(
            GetExplosionRestTips(CardType::ZhaYaoBao), damaged, shielded,
            onClose ? onClose : [this] { StartMove(); });
    });
    const Action once = [waiting] {
        if (const Action result = std::exchange(*waiting, nullptr)) result();
    };
    const int square = explosiveSquare < 0 ? _player->nextPos : explosiveSquare;
    Play(CompleteAfterFailure(
        CoroutineCaller::Instance()->Call(LedSequenceRunner::TriggerZhaYaoBaoExplosion(square, once)), once));
}

engine::Routine PlayerCardService::CompleteAfterFailure(engine::RoutineHandle lights, Action onComplete) {
    co_await lights;
    if (lights.State() == engine::RoutineState::Failed) onComplete();
}

void PlayerCardService::ShowBanDao(Action onClose) {
    ShowLoseRandomNormalCard(_player, onClose ? std::move(onClose) : [this] { StartMove(); });
}

// --- A time bomb that the player carries.

bool PlayerCardService::CheckAttachedDingShiZhaDan(const Plot& plot, Players& damaged, Players& shielded,
                                                   Players& detonationDamaged, Players& detonationShielded) {
    int& turns = _player->DingShiZhaDanRemainStep;
    if (turns < 1) return false;
    --turns;
    if (turns > 0) return false;
    ApplyAttachedDingShiZhaDanOnCurrentPlot(plot, damaged, shielded, detonationDamaged, detonationShielded);
    return true;
}

engine::Routine PlayerCardService::SettleAttachedTimeBombCountdown(std::string reason) {
    const int before = _player->DingShiZhaDanRemainStep;
    if (before < 1) co_return;
    Players damaged, shielded, detonationDamaged, detonationShielded;
    const bool exploded =
        CheckAttachedDingShiZhaDan(GameControlMgr::Instance()->PlotMgr().GetPlotData(_player->curPos),
                                   damaged, shielded, detonationDamaged, detonationShielded);
    engine::LogInfo(
        "[定时炸弹] time={0:O}; reason={1}; holderRole={2}; fromCount={3}; remaining={4}; exploded={5}",
        engine::Clock::LocalNow(), reason, _player->roleId, before, _player->DingShiZhaDanRemainStep,
        exploded);
    GameEventMgr::BroadcastNow(PlayerBuffChangedEvent(0));
    GameSaveMgr::TrySaveGameData();
    if (!exploded) co_return;

    MergeDetonation(damaged, shielded, detonationDamaged, detonationShielded);
    const auto closed = std::make_shared<bool>(false);
    UIPanelMgr::ShowBombCardAnimPanel("timing_idle", "explode", [damaged, shielded, closed] {
        UIPanelMgr::ShowBaoZhaPanel(GetExplosionRestTips(CardType::DingShiZhaDan), damaged, shielded,
                                    [closed] { *closed = true; });
    });
    co_await engine::Until([closed] { return *closed; });
}

engine::Routine PlayerCardService::SettleTimeBombOnTurnEnd() {
    return SettleAttachedTimeBombCountdown("持有者回合结束");
}

int PlayerCardService::GetCurrentDirectionStepToPlot(int square) const {
    return _player->MovementService().GetCurrentDirectionStepToPlot(square);
}

}  // namespace Zantor
