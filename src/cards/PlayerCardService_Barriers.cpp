// Roadblock, sweeper, shield, free pass and pet.
#include "cards/PlayerCardService.h"
#include "engine/core/Log.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/GameEventMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/PetBarrierService.h"
#include "game/model/PlayerData.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "game/model/Ring.h"
#include "led/engine/LedMgr.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

// The pointer to member picks the flag, so one body can lay different traps. The old special trap
// is cleared before the new flag is set, and the light is coloured last so that it shows the final
// state.
PlayerCardService::Plot PlayerCardService::LayTrap(bool PlotData::* trap) {
    const Plot plot = GameControlMgr::Instance()->PlotMgr().GetPlotData(_player->curPos);
    plot->ClearBombDuckSpecialTrap();
    (*plot).*trap = true;
    LedMgr::Instance()->BoardLedController().SetPlotTrapColor(plot);
    return plot;
}

void PlayerCardService::LuZhang() {
    LayTrap(&PlotData::isHasLuZhang);
    CoroutineCaller::Instance()->Call(LedSequenceRunner::UseLuZhangCard(_player));
    EndWith(CardType::LuZhang, [this] { UseCardDone(); });
}

// --- The sweeper clears the nearest square ahead. Mines stay.

bool PlayerCardService::IsSaoZhangTarget(const Plot& plot) {
    // isHasDilei and isHasZhaDanMaiRu are not looked at, so a square with nothing but those is
    // passed over. A null plot is no target.
    return plot && (plot->isHasLuZhang || plot->isHasBanDao || plot->isHasZhaYaoBao || plot->HasPetBarrier());
}

// Walks from the next square round to the one before the player, never his own. The target is
// included as the last entry: from 4 clockwise, with a roadblock on 7, the list is 5, 6, 7.
// Without a target it holds all the other squares that exist.
PlayerCardService::Plots PlayerCardService::GetSaoZhangForwardPlots(bool clockwise) const {
    Plots ahead;
    for (int step = 1; step < ConfigMgr::PlotCount; ++step) {
        const int square = Ring::Step(_player->curPos, step, clockwise);
        const Plot plot = GameControlMgr::Instance()->PlotMgr().GetPlotData(square);
        if (plot) ahead.push_back(plot);
        if (IsSaoZhangTarget(plot)) break;
    }
    return ahead;
}

// The owner of the explosives is reset with their flag, so that no later one inherits him. The
// trap colour is set at the end, when flags and pet are already gone; set earlier, it would show
// the old state.
void PlayerCardService::CleanSaoZhangTrap(const Plot& trapPlot) {
    auto& lights = LedMgr::Instance()->BoardLedController();
    lights.SetLightColor(trapPlot->id, {255, 255, 255}, false);
    trapPlot->isHasLuZhang = trapPlot->isHasBanDao = trapPlot->isHasZhaYaoBao = false;
    trapPlot->bombDuckZhaYaoBaoOwnerRoleId = 0;
    PetBarrierService::ClearAt(trapPlot->id);
    lights.SetPlotTrapColor(trapPlot);
}

void PlayerCardService::SaoZhang() {
    const bool clockwise = IsSelectPlotSortClockwise();
    const Plots scanned = GetSaoZhangForwardPlots(clockwise);
    Squares swept;
    // The last square may just be the end of a lap that found nothing, so it is tested again. The
    // test has to come before the cleaning, which makes it false.
    if (!scanned.empty() && IsSaoZhangTarget(scanned.back())) {
        swept.push_back(scanned.back()->id);
        CleanSaoZhangTrap(scanned.back());
    }
    // The board is already clean when the lights start: they get the path and the swept square as
    // lists and need not look for the trap.
    FinishCardUseWithAfterEffect(
        LedSequenceRunner::SaoZhangUseCard(_player->curPos, scanned, clockwise, swept));
}

// --- What protects the player himself.

bool PlayerCardService::TryConsumeBaoHuZhao(const PlayerPtr& player) {
    // Asking uses the shield up: the counter drops to 0 whatever it was, so one shield stops one
    // hit. Call it only where a hit is really due.
    return player && player->BaoHuZhaoRound > 0 && std::exchange(player->BaoHuZhaoRound, 0) > 0;
}

void PlayerCardService::BaoHuZhao() {
    // Set, not added: a second card while the shield is up gives no second one.
    _player->BaoHuZhaoRound = 1;
    EndWith(CardType::BaoHuZhao, [this] { UseCardDone(); });
    CoroutineCaller::Instance()->Call(LedSequenceRunner::UseBaoHuZhaoCard(_player));
}

void PlayerCardService::FreePass() {
    _player->FreePassRound = 1;
    EndWith(CardType::FreePass, [this] { UseCardDone(); });
}

void PlayerCardService::DeployPet() {
    // A player has one pet at most. Playing the card again ends it and leaves the first pet where
    // it stands.
    if (_player->hasPetBarrier) return UseCardDone();
    _player->hasPetBarrier = true;
    _player->petBarrierPos =
        PetBarrierService::GetBehindSquare(_player->curPos, !IsSelectPlotSortClockwise());
    engine::LogInfo("[卡片][宠物] 角色{0}，驻守{1}", _player->roleId, _player->petBarrierPos);
    // Sent after both pet fields are set, so that listeners who redraw the square find the pet
    // there.
    GameEventMgr::BroadcastNow(PlotInfoChange(_player->petBarrierPos));
    // One step back, also for who travels backwards: his pet stands on the same side.
    FinishCardUseWithAfterEffect(
        LedSequenceRunner::PetBarrierFollow(_player->curPos, _player->petBarrierPos, false, 1));
}

}  // namespace Zantor
