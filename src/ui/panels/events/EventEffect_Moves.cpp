// Events that send the piece somewhere, which then has to be moved as after the dice, and what stands in its
// way.
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "game/model/PlayerMovementService.h"
#include "led/engine/LedMgr.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/events/EventEffect.h"
#include "ui/panels/events/EventTargets.h"

namespace Zantor {

// The turn waits for a piece only when there is a way to go: nobody could move it by no square. Whoever has
// stood still until now crashes on this move.
void EventEffect::MoveTo(const char* how) {
    player->MovementService().ArmCollisionRest();
    movesPiece = player->curMoveStep > 0;
    const PlotItem* destination = player->NextPosPlotConfig();
    engine::LogInfo("{0} {1} {2}", player->LogName(), how, destination ? destination->LocalizedName() : "");
}

void EventEffect::MoveForward() {
    auto& movement = player->MovementService();
    movement.ResetSuperSkipRemainRound();
    const int direction = player->FanZhuanRound >= 1 ? -1 : 1;
    movement.SetNextPosByCurrentDirection(player->curPos + event.param * direction);
    MoveTo("移动到");
}

void EventEffect::TransmitRandomPlot() {
    player->MovementService().ResetSuperSkipRemainRound();
    const Plots others = PlotsWhere([this](auto& plot) { return plot.id != player->curPos; });
    if (others.empty()) return;
    player->MovementService().SetNextPosByShortestPath(engine::Random::AnyOf(others)->id);
    MoveTo("传送到");
}

void EventEffect::TransmitRandomSpecialPlot() {
    player->MovementService().ResetSuperSkipRemainRound();
    std::vector<int> others;
    for (auto& plot : PlotsWhere(EventTargets::IsSpecialDestination)) {
        targetSquares.push_back(plot->id);
        if (plot->id != player->curPos) others.push_back(plot->id);
    }
    if (others.empty()) return targetSquares.clear();
    const int from = player->curPos;
    player->MovementService().SetNextPosByShortestPath(engine::Random::AnyOf(others));
    engine::LogInfo("[事件][强制消费] 角色={0}，起点={1}，候选={2}，目标={3}", player->roleId, from,
                    LedSequenceRunner::JoinSquares(others, ","), player->nextPos);
    MoveTo("传送到特殊地块");
}

void EventEffect::MoveBackToPreviousPlot() {
    auto& movement = player->MovementService();
    movement.ResetSuperSkipRemainRound();
    if (player->curMoveStep <= 0) return;
    movement.SetNextPosByCurrentDirectionStep(-movement.MoveStepInTravelDirection());
    MoveTo("时光倒流回到");
}

void EventEffect::StopMove(int rounds) {
    player->MovementService().ResetSuperSkipRemainRound();
    Rest(rounds);
}

void EventEffect::PlaceRandomRoadblocks(int count) {
    Plots candidates = PlotsWhere(EventTargets::CanBearRoadblock);
    for (; count > 0 && !candidates.empty(); --count) {
        const Plot plot = engine::Random::AnyOf(candidates);
        std::erase(candidates, plot);
        plot->ClearBombDuckSpecialTrap();
        plot->isHasLuZhang = true;
        LedMgr::Instance()->BoardLedController().SetPlotTrapColor(plot);
        targetSquares.push_back(plot->id);
    }
    engine::LogInfo("[事件][寸步难行] 角色={0}，实际路障地块={1}", player->roleId,
                    LedSequenceRunner::JoinSquares(targetSquares, ","));
}

}  // namespace Zantor
