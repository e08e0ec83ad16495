// What nothing in the game calls, in the order of the header. Those that share their steps with a living one
// stand beside it.
#include <algorithm>

#include "cards/PlayerCardService.h"
#include "engine/core/Lists.h"
#include "foundation/CoroutineCaller.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

PlayerCardService::Players PlayerCardService::GetForcedMoveCardTargets(bool includeSelf) const {
    Players players = GetSelectablePlayers(includeSelf);
    std::erase_if(players, [&](auto& player) { return !CanReceiveForcedMoveCard(player); });
    return players;
}

// For the player himself only his own move-card block counts, for anybody else only the
// forced-move buff. Who counts as himself is decided by roleId, not by the pointer. A null target
// is refused before either question.
bool PlayerCardService::CanReceiveForcedMoveCard(const PlayerPtr& target) const {
    if (!target) return false;
    return target->roleId == _player->roleId ? !_player->IsMoveCardBlocked() : !HasForcedMoveCardBuff(target);
}

int PlayerCardService::GetDevilCardFullCost() {
    return GetDevilTransferCost(GameControlMgr::Instance()->CurPlayerData());
}

// --- Lights for the time in which something is chosen

engine::Routine PlayerCardService::PlayChuanSongUseThenSelect(int startSquare, Squares candidates,
                                                              std::function<int()> getSelectedTarget) {
    // The target is asked for only after the use effect has ended, so a choice that changed while
    // the lights were playing is the one shown.
    co_await LedSequenceRunner::ChuanSongUseCard(startSquare, candidates);
    LedSequenceRunner::ChuanSongSelectTarget(candidates, getSelectedTarget());
}

void PlayerCardService::StartForwardRoleOpeningEffect(Routine opening, Routine selection) {
    StopForwardRoleEffects();
    _forwardRoleOpeningLedCoroutine =
        CoroutineCaller::Instance()->Call(PlayForwardRoleOpening(std::move(opening), std::move(selection)));
}

// The routines are taken by value because this coroutine outlives the call that starts it. The
// selection is started as a coroutine of its own rather than awaited, so from then on it hangs on
// the selection handle and not on the opening one.
engine::Routine PlayerCardService::PlayForwardRoleOpening(Routine opening, Routine selection) {
    co_await std::move(opening);
    _forwardRoleSelectionLedCoroutine = CoroutineCaller::Instance()->Call(std::move(selection));
}

void PlayerCardService::StartForwardRoleSelectionEffect(Routine effect) {
    StopForwardRoleEffects();
    _forwardRoleSelectionLedCoroutine = CoroutineCaller::Instance()->Call(std::move(effect));
}

void PlayerCardService::StopForwardRoleEffectsAndRestore(const Plots& forwardPlots,
                                                         const Players& candidates) {
    // Stopped first, so that no running effect draws over the state restored next.
    StopForwardRoleEffects();
    LedSequenceRunner::RestoreForwardRoleTargetState(_player->curPos, forwardPlots, candidates);
}

void PlayerCardService::StartForwardPlotOpeningEffect(Routine effect) {
    // Lowered before the start and raised only at the end of PlayForwardPlotOpening: a routine
    // stopped halfway leaves it false.
    _isForwardPlotOpeningEffectReady = false;
    _forwardPlotOpeningLedCoroutine =
        CoroutineCaller::Instance()->Call(PlayForwardPlotOpening(std::move(effect)));
}

engine::Routine PlayerCardService::PlayForwardPlotOpening(Routine effect) {
    co_await std::move(effect);
    _forwardPlotOpeningLedCoroutine = {};
    _isForwardPlotOpeningEffectReady = true;
}

// --- Traps, ultimate cards

engine::Routine PlayerCardService::SettleTimeBombOnHolderTransfer() {
    return SettleAttachedTimeBombCountdown("持有者移动后转移");
}

// The best and the nearest of the player's own squares.
PlayerCardService::Plots PlayerCardService::GetOwnedSkillTeleportPlots() const {
    Plots plots = _player->PlotDatas();
    std::erase_if(plots, [this](auto& plot) { return !plot || plot->id == _player->curPos; });
    // Pairs compare by their first part, then the second. The negated level puts high levels in
    // front: level 3 at 2 steps gives (-3, 2), which comes before (-3, 5) and (-1, 1).
    const auto rank = [this](const Plot& plot) {
        return std::pair(-plot->level, GetCurrentDirectionStepToPlot(plot->id));
    };
    std::sort(plots.begin(), plots.end(), [&](auto& a, auto& b) { return rank(a) < rank(b); });
    // The minimum keeps resize from filling a shorter list up with empty entries.
    plots.resize(std::min<std::size_t>(6, plots.size()));
    // Only now, after the cut to six, may the order change: sorted by direction earlier, the list
    // would lose its best squares instead of its worst.
    SortSelectPlotsByMoveDirection(plots);
    return plots;
}

// Players come in the order of the plots they stand on. One whose BaoHuZhaoRound is 1 or more is
// left out.
PlayerCardService::Players PlayerCardService::GetYunShiDamageablePlayers(const Plots& plots) {
    Players players;
    for (auto& plot : plots)
        for (auto& player : GameControlMgr::Instance()->PlayerMgr().GetPlayerListByPos(plot->id))
            if (player->BaoHuZhaoRound < 1) engine::AddOnce(players, player);
    return players;
}

}  // namespace Zantor
