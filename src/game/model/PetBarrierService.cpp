/*
 * Finds, triggers and removes the pets that block squares, working on hasPetBarrier and
 * petBarrierPos in each owner's PlayerData. ClampMoveSteps only shortens a move and leaves the pet
 * standing; ConsumeAt takes it away for a mover, and ClearAt does so without one. Both removals
 * change the players first and then save, announce and redraw the square once.
 */
#include "game/model/PetBarrierService.h"

#include "engine/core/Log.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/Ring.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {
namespace {

// Both fields change together, because the searches need the flag and the position to agree before
// they count a pet.
void RemovePet(PlayerData& owner) {
    owner.petBarrierPos = -1;
    owner.hasPetBarrier = false;
}

// Call this after the pets are gone, since it saves the game and refreshes the lights from the
// state as it is then.
void SquareChanged(int square) {
    GameSaveMgr::TrySaveGameData();
    GameEventMgr::BroadcastNow(PlotInfoChange(square));
    LedSequenceRunner::RefreshPetBarrierSquare(square);
}

}  // namespace

int PetBarrierService::GetBehindSquare(int position, bool counterClockwise) {
    return Ring::Step(position, 1, false);
}

// Empty seats and players without a role are skipped. If several pets share the square, the first
// owner in list order is returned.
PetBarrierService::Player PetBarrierService::FindOwner(const std::vector<Player>& players, int square,
                                                       const Player& mover) {
    for (auto& player : players)
        if (player && player != mover && player->roleId > 0 && player->hasPetBarrier &&
            player->petBarrierPos == square)
            return player;
    return nullptr;
}

PetBarrierService::Player PetBarrierService::GetBlockingOwner(const Player& mover, int square) {
    if (!GameControlMgr::haveInstance()) return nullptr;
    return FindOwner(GameControlMgr::Instance()->PlayerMgr().PlayerDatas(), square, mover);
}

int PetBarrierService::ClampMoveSteps(const Player& mover, int moveSteps, bool clockwise) {
    if (!mover) return moveSteps;
    // Starts at 1, so a pet on the mover's own square does not hold him. With a pet three squares
    // ahead, 6 steps become 3 and he lands on its square. The search ends after one lap, as the
    // squares repeat from there; zero or negative steps come back unchanged.
    for (int steps = 1; steps <= std::min(moveSteps, ConfigMgr::PlotCount); ++steps)
        if (GetBlockingOwner(mover, Ring::Step(mover->curPos, steps, clockwise))) return steps;
    return moveSteps;
}

bool PetBarrierService::ConsumeAt(const Player& mover, int square) {
    if (!mover || !GameControlMgr::haveInstance()) return false;
    bool removed = false;
    for (auto& owner : GameControlMgr::Instance()->PlayerMgr().PlayerDatas()) {
        // The mover's own pet stays, even on the same square, while those of all other players
        // there go in one pass.
        if (owner == mover || !owner->hasPetBarrier || owner->petBarrierPos != square) continue;
        RemovePet(*owner);
        removed = true;
        engine::LogInfo("[宠物消失] 角色{0}踩中{1}格，主人{2}的宠物已移除", mover->roleId, square,
                        owner->roleId);
    }
    if (removed) SquareChanged(square);
    return removed;
}

bool PetBarrierService::ClearAt(int square) {
    bool removed = false;
    // Ends because RemovePet clears the flag that the search looks for, so each pass finds another
    // owner or none.
    while (auto owner = GetBlockingOwner(nullptr, square)) {
        RemovePet(*owner);
        removed = true;
        engine::LogInfo("[宠物清除] 清障卡清理{0}格，主人{1}的宠物已移除", square, owner->roleId);
    }
    if (removed) SquareChanged(square);
    return removed;
}

}  // namespace Zantor
