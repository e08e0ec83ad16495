// What is added to a rent before it is paid, and payments from cash and investment.
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlotData.h"
#include "ui/panels/property/UISpecialExpenseParam.h"

namespace Zantor {

int PlayerMovementService::ApplyRentIncrease(int count, int percent) {
    if (count <= 0 || percent < 1) return count;
    return engine::ClampToInt((std::int64_t{count} * (100 + std::int64_t{percent}) + 99) / 100);
}

void PlayerMovementService::ApplyNextRentIncrease(PassExpenseData& passData) {
    if (!passData.GetRole || passData.GetRole->nextRentIncreasePercent <= 0) return;
    for (int& count : passData.Count)
        count = ApplyRentIncrease(count, passData.GetRole->nextRentIncreasePercent);
    ConsumeNextRentIncrease(passData.GetRole);
}

void PlayerMovementService::ApplyNextRentIncrease(std::vector<SpecialExpenseReceiver>& receivers) {
    for (auto& receiver : receivers) {
        if (!receiver.GetRole || receiver.GetRole->nextRentIncreasePercent < 1) continue;
        receiver.Count = ApplyRentIncrease(receiver.Count, receiver.GetRole->nextRentIncreasePercent);
        ConsumeNextRentIncrease(receiver.GetRole);
    }
}

void PlayerMovementService::ConsumeNextRentIncrease(const std::shared_ptr<PlayerData>& owner) {
    engine::LogInfo("[催租卡] {0} 收租提高{1}%", owner->LogName(), owner->nextRentIncreasePercent);
    owner->nextRentIncreasePercent = 0;
    NotifyPlayerBuffChanged(owner);
    GameSaveMgr::TrySaveGameData();
}

int PlayerMovementService::ApplyMisfortuneToSettlementToll(int amount,
                                                           const std::shared_ptr<PlayerData>& owner,
                                                           const std::string& settlement) const {
    const int raised = _player->ApplyMisfortuneToToll(amount);
    if (raised > amount)
        engine::LogInfo(
            "[霉运附身][过路费] {0}，落点={1}，付款角色={2}，收款角色={3}，加成前={4}，霉运增加=+{5}，"
            "加成后应付={6}",
            settlement, _player->curPos, _player->roleId, owner ? std::to_string(owner->roleId) : "", amount,
            raised - amount, raised);
    return raised;
}

// The flag of a saved game goes with the next rent, at no charge.
void PlayerMovementService::AttachRoleSkillRentAllPlayersIfNeeded(const PassExpenseData& passData) {
    if (!passData.GetRole || !std::exchange(passData.GetRole->roleSkillNextRentAllPlayers, false)) return;
    NotifyPlayerBuffChanged(passData.GetRole);
    GameSaveMgr::TrySaveGameData();
}

void PlayerMovementService::AttachRoleSkillSpecialRentAllPlayersIfNeeded(const UISpecialExpenseParam& param) {
    bool cleared = false;
    for (auto& receiver : param.Receivers) {
        if (!receiver.GetRole || !std::exchange(receiver.GetRole->roleSkillNextRentAllPlayers, false))
            continue;
        NotifyPlayerBuffChanged(receiver.GetRole);
        cleared = true;
    }
    if (cleared) GameSaveMgr::TrySaveGameData();
}

int PlayerMovementService::TransferAvailableCashAndInvest(const std::shared_ptr<PlayerData>& from,
                                                          const std::shared_ptr<PlayerData>& to, int amount) {
    if (!from || !to || amount <= 0) return 0;
    const std::int64_t cash = std::max(0, from->cash), invest = std::max(0, from->invest);
    const int paid = static_cast<int>(std::min<std::int64_t>(amount, cash + invest));
    if (paid <= 0) return 0;
    const int fromCash = std::min(from->cash, paid);
    if (paid > fromCash) from->FinanceService().UpdateInvest(fromCash - paid);
    from->FinanceService().SubCash(fromCash);
    to->FinanceService().AddCash(paid);
    return paid;
}

}  // namespace Zantor
